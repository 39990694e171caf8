/*
 * Offers a list of pages by name and reports the id of the chosen one.
 */
import type { LayoutPage } from '../../../../shared/schemas/layout'
import { ChoiceField } from '../../components/controls/ChoiceField'

/**
 * Just the fields the picker needs, so callers need not have whole pages.
 */
export type PageName = Pick<LayoutPage, 'id' | 'name'>

interface PagePickerProps {
  label?: string | undefined
  pages: readonly PageName[]
  value: string
  onChange: (pageId: string) => void
}

export const PagePicker = ({ label = 'Page', pages, value, onChange }: PagePickerProps) => (
  <ChoiceField
    label={label}
    value={value}
    choices={pages.map(({ id, name }) => ({ value: id, label: name }))}
    onChange={onChange}
  />
)
