/*
 * Lets the user choose, replace or remove the picture of an image widget and set how it fits. A
 * chosen file is checked for type and size, read as a data URL and handed to onChange as the new
 * assetId. The widget stays with the parent; only the last error message is kept here.
 */
import Alert from '@mui/material/Alert'
import Button from '@mui/material/Button'
import { type ChangeEvent, useRef, useState } from 'react'
import type { WidgetOf } from '../../../../shared/schemas/layout'
import { ChoiceField } from '../../components/controls/ChoiceField'
import { isInlineImage } from '../../components/layout/widgets/isInlineImage'
import { megabytes, readFileAsDataUrl } from './layoutFile'
import { Row } from './Section'

interface ImageEditorProps {
  widget: WidgetOf<'image'>
  /**
   * Gets only the field that changed, so the receiver has to merge it into the widget.
   */
  onChange: (change: Partial<Pick<WidgetOf<'image'>, 'assetId' | 'fit'>>) => void
}

/**
 * Measured on the file itself, not on the text it is turned into. A file of exactly 1,048,576
 * bytes still passes.
 */
const MAX_IMAGE_BYTES = 1024 * 1024
/**
 * Serves the chooser's filter and the check in refusalOf. The filter is only a hint to the
 * browser, so the check is needed too.
 */
const IMAGE_TYPES = ['image/png', 'image/jpeg', 'image/gif', 'image/webp', 'image/svg+xml']

/** The picture itself goes into the layout, so that it travels with it. */
export function ImageEditor({ widget: { assetId, fit }, onChange }: ImageEditorProps) {
  const chooser = useRef<HTMLInputElement>(null)
  const [error, setError] = useState<string>()

  async function take({ target }: ChangeEvent<HTMLInputElement>) {
    // Must be taken before the input is cleared, as clearing it empties its file list.
    const file = target.files?.[0]
    // The same file can be chosen again.
    target.value = ''
    if (!file) return
    const refusal = refusalOf(file)
    // Sets the new refusal, or clears the message of an earlier attempt when there is none.
    setError(refusal)
    if (refusal) return
    try {
      onChange({ assetId: await readFileAsDataUrl(file) })
    } catch {
      // The widget keeps the picture it had, since onChange is not reached when reading fails.
      setError('Could not read the image file.')
    }
  }

  return (
    <>
      <input ref={chooser} type="file" hidden accept={IMAGE_TYPES.join()} onChange={(event) => void take(event)} />
      <Row>
        <Button
          size="medium"
          variant="outlined"
          onClick={() => chooser.current?.click()}
          sx={{ px: 1, whiteSpace: 'nowrap' }}
        >
          {assetId ? 'Replace image' : 'Choose image'}
        </Button>
        {assetId && (
          <Button size="medium" onClick={() => onChange({ assetId: '' })}>
            Remove
          </Button>
        )}
      </Row>
      {error && (
        <Alert severity="error" variant="outlined">
          {error}
        </Alert>
      )}
      {assetId && !isInlineImage(assetId) && (
        <Alert severity="warning" variant="outlined" sx={{ overflowWrap: 'anywhere' }}>
          Image asset “{assetId.slice(0, 40)}” is not available.
        </Alert>
      )}
      <ChoiceField
        label="Fit"
        value={fit}
        choices={[
          { value: 'contain', label: 'Contain' },
          { value: 'cover', label: 'Cover' },
          { value: 'fill', label: 'Stretch' },
        ]}
        onChange={(next) => onChange({ fit: next })}
      />
    </>
  )
}

/**
 * The type is checked first, so a large file of the wrong type is told about its type. An empty
 * type, which browsers give for files they don't recognise, is refused as well.
 */
function refusalOf({ type, size }: File): string | undefined {
  if (!IMAGE_TYPES.includes(type)) return 'Unsupported file type. Use PNG, JPEG, GIF, WebP or SVG.'
  if (size <= MAX_IMAGE_BYTES) return undefined
  return `Image is ${megabytes(size)} MB; the limit is 1 MB. Please resize or compress it.`
}
