/*
 * Shows the 48V state of a strip and switches it on a click. Switching off is sent at once.
 * Switching on goes through a question first, and the description of the source is read before and
 * after it, so the write is dropped when the patch has changed in the meantime.
 */
import { useTheme } from '@mui/material/styles'
import { type StripId, stripDefaultLabel } from '../../../../shared/domain/entities'
import { isOn, P, paramKey } from '../../../../shared/domain/params'
import { confirm } from '../../components/controls/confirm'
import { HintTooltip } from '../../components/controls/HintTooltip'
import { StateButton } from '../../components/controls/StateButton'
import { consoleService } from '../../services/consoleService'
import { notify } from '../../services/notices'
import { getParam, useConsoleStore } from '../../state/consoleStore'
import { useBool, useCanWrite } from '../../state/selectors'

/** Phantom power of the input that feeds a strip. Switching it on can destroy a microphone, so that is asked first. */
export function PhantomButton({ strip }: { strip: StripId }) {
  const { palette } = useTheme()
  const key = paramKey(strip, P.preampPhantom)
  // A value outlives the preamp that it belonged to.
  const exists = useConsoleStore(({ descriptors }) => key in descriptors)
  const on = useBool(key)
  const canWrite = useCanWrite(key)
  return (
    <HintTooltip
      title={exists ? undefined : 'Phantom power is available once the channel is patched to a preamp input'}
    >
      <StateButton
        active={exists && on}
        activeColor={palette.error.main}
        aria-label={`${stripDefaultLabel(strip)} phantom power`}
        disabled={!exists || !canWrite}
        onClick={() => void togglePhantom(strip)}
      >
        48V
      </StateButton>
    </HintTooltip>
  )
}

/**
 * Reads the store at the moment of the click, not the values of the last render. The key is built
 * from the strip alone, so it stays the same while the input behind it can change.
 */
async function togglePhantom(strip: StripId): Promise<void> {
  const key = paramKey(strip, P.preampPhantom)
  if (isOn(getParam(key))) {
    await consoleService.set(key, false)
    return
  }
  const label = stripDefaultLabel(strip)
  // Kept from before the question, both as its wording and as the value to compare with
  // afterwards.
  const source = sourceText(strip)
  const confirmed = await confirm({
    title: 'Turn on +48 V phantom power?',
    message: `Phantom power will be applied to ${source} (${label}). It affects every channel patched to this input and can damage ribbon microphones and equipment that is not phantom-safe. Lower monitor and PA levels before switching.`,
    confirmLabel: 'Turn on 48V',
    onDesk: true,
    destructive: true,
  })
  if (!confirmed) return
  // The key follows the patch: the yes was for the microphone that the question named.
  if (sourceText(strip) !== source) {
    notify('warning', `${label} has been patched to another input, so phantom power stays as it was.`)
    return
  }
  await consoleService.set(key, true)
}

/**
 * Group "A" with index 7 gives "A 7", and a missing index counts as 1. A group that is missing,
 * empty or OFF gives "this input", so two such states compare as equal.
 */
function sourceText(strip: StripId): string {
  const group = getParam(paramKey(strip, P.inputSourceGroup))
  const index = getParam(paramKey(strip, P.inputSourceIndex)) ?? 1
  return typeof group === 'string' && group !== '' && group !== 'OFF' ? `${group} ${index}` : 'this input'
}
