/*
 * Shows which model a strip's section has loaded and loads another one once the user has
 * confirmed. The field takes its value from the console's state, not from the choice made, so
 * declining the dialog writes nothing and needs no undoing.
 */
import { type StripId, stripDefaultLabel } from '../../../../shared/domain/entities'
import { pluginModelName, pluginModels, SECTION_TITLES } from '../../../../shared/fx/plugins'
import type { ProcessorSection } from '../../../../shared/fx/records'
import { consoleService } from '../../services/consoleService'
import { useCanWrite, useChoices, useHasParam } from '../../state/selectors'
import { ChoiceField } from '../controls/ChoiceField'
import { confirm } from '../controls/confirm'
import { modelKey, useProcessorModel } from './processorModel'

/** Chooses the model of a strip's gate, EQ or dynamics. It asks first: the console resets the section with it. */
export function ProcessorModelSelect({ strip, section }: { strip: StripId; section: ProcessorSection }) {
  const key = modelKey(strip, section)
  const model = useProcessorModel(strip, section)
  const exists = useHasParam(key)
  const canWrite = useCanWrite(key)
  const offered = useChoices(key)
  // This return has to stay below the hooks, because React needs the same hooks to run in the same
  // order on every render.
  if (!exists) return null

  // What the console offers comes first; the catalogue's codes for the section stand in while it
  // offers none.
  const codes = offered.length > 0 ? offered : pluginModels(section).map(({ code }) => code)
  const title = SECTION_TITLES[section].toLowerCase()
  const label = stripDefaultLabel(strip)

  const load = async (code: string) => {
    const confirmed = await confirm({
      title: `Change ${title} model?`,
      message: `Load ${pluginModelName(section, code)} into the ${label} ${title}? The console resets the ${title}'s settings to that model's defaults.`,
      confirmLabel: 'Change model',
      onDesk: true,
      about: [key],
      destructive: true,
    })
    if (confirmed) await consoleService.set(key, code)
  }

  // A loaded model that isn't among the codes is put in front, so that the field has an entry for
  // its own value: model X with codes A and B gives X, A, B. An empty model adds no entry.
  return (
    <ChoiceField
      key={key}
      label={`${label} ${title} model`}
      hideLabel
      value={model}
      choices={(model && !codes.includes(model) ? [model, ...codes] : codes).map((code) => ({
        value: code,
        label: pluginModelName(section, code),
        note: <span style={{ fontFamily: 'var(--cv-mono)' }}>{code}</span>,
      }))}
      width={270}
      disabled={!canWrite}
      onChange={(code) => void load(code)}
    />
  )
}
