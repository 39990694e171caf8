/*
 * Asks before the live console is reset, and says what this will do to the sound. The warnings are
 * put together from what the user may change and from how the buses are sent now, and the choice
 * of mode is open only to those who have all strips. Submitting needs the tick and hands the mode
 * to the scene service; success closes the dialog. A blank that was cut short leaves it open with
 * the tick removed, and from then on it listens for that scene to be finished elsewhere and closes
 * by itself.
 */
import Alert from '@mui/material/Alert'
import Checkbox from '@mui/material/Checkbox'
import DialogContentText from '@mui/material/DialogContentText'
import FormControlLabel from '@mui/material/FormControlLabel'
import Radio from '@mui/material/Radio'
import RadioGroup from '@mui/material/RadioGroup'
import Typography from '@mui/material/Typography'
import { useEffect, useState } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { ALT_SWITCH } from '../../../../shared/domain/altSources'
import { isSent, sendKeys } from '../../../../shared/domain/outlets'
import { hasAllStrips } from '../../../../shared/permissions/permissions'
import { FormDialog } from '../../components/controls/FormDialog'
import { api } from '../../services/api'
import { recallReach } from '../../services/recallReach'
import { sceneService } from '../../services/sceneService'
import { useConsoleStore } from '../../state/consoleStore'
import { useDeskLabel } from '../../state/linkedStore'
import { useBool, useStripIds } from '../../state/selectors'
import { useSessionStore } from '../../state/sessionStore'
import { useDeskLeft } from '../../state/useDeskLeft'

/**
 * The modes are kept as literals; submitting turns them into a yes or no to keeping, so a third
 * mode would need more than an entry here.
 */
const MODES = [
  {
    mode: 'keep',
    label: 'Keep routing & patch (recommended)',
    hint: 'Input patch, alt sources, inserts, delays, input source names and preamp gain / 48V stay as they are. So do trim, balance and polarity.',
  },
  {
    mode: 'full',
    label: 'Full reset',
    hint: 'Also resets channel inputs to LCL / AUX in order, clears inserts, delays and input names, zeroes preamp gain and turns 48V off. Stage box inputs that are no channel’s main or alt source now keep both. Trim, balance and polarity are reset too.',
  },
] as const

/** Clears the whole console. Created when it opens, so that a tick never survives. */
export function BlankConsoleDialog({ onClose }: { onClose: () => void }) {
  // Without all strips the choice isn't shown, so the mode stays at this gentler default.
  const [mode, setMode] = useState<'keep' | 'full'>('keep')
  const [understood, setUnderstood] = useState(false)
  const [isCutShort, setIsCutShort] = useState(false)
  const desk = useDeskLabel()
  const reach = recallReach()
  const isWhole = useSessionStore(({ policy }) => hasAllStrips(policy))
  const buses = useStripIds('bus')
  // Buses that don't feed MAIN 1 at present are the ones whose return there would be news. The
  // filter makes a new array each time, so useShallow compares its entries.
  const outsideMains = useConsoleStore(
    useShallow(({ values }) => buses.filter((strip) => !isSent(values, sendKeys(strip, 'main.1')))),
  )
  // Each sentence appears only if the user may touch what it speaks of. Somebody with the fader of
  // main.1 alone reads just the first. The result is one string, which compares by content, so the
  // arrays built on the way cause no extra renders; with nothing to say it is empty and the
  // paragraph is left out.
  const heard = useSessionStore(({ can }) =>
    [
      can({ capability: 'mix.fader', strip: 'main.1' }) && 'The PA goes to 0 dB with a flat EQ.',
      can({ capability: 'mix.fader', strip: 'mtx.1' }) && 'Delay towers and fills fall silent.',
      // By hand he may set others' sends, too; a blank resets his own strips only.
      outsideMains.some(
        (strip) =>
          can({ capability: 'sends.edit', strip }) && can({ capability: 'sends.edit', strip, sendTarget: 'main.1' }),
      ) && 'Monitor mixes play in MAIN 1 again.',
    ]
      .filter(Boolean)
      .join(' '),
  )
  const isAlt = useBool(ALT_SWITCH)
  useDeskLeft(onClose)
  useEffect(() => {
    // Listens only after a blank was cut short, so news about some other unfinished scene doesn't
    // close a dialog that is still being read. What the subscription returns serves as the cleanup
    // of the effect.
    if (!isCutShort) return undefined
    // Arrived after all, or finished by anybody: whoever comes back to this question would blank a second time.
    return api().scenes.onUnfinished((scene) => {
      // Closes when no unfinished scene is left, or when the one reported has nothing missing.
      if (!scene?.missing) onClose()
    })
  }, [isCutShort, onClose])

  return (
    <FormDialog
      title={`Blank ${desk ?? 'the console'}?`}
      submitLabel="Blank console"
      busyLabel="Blanking…"
      color="error"
      width="sm"
      valid={understood}
      whileBusy="keep"
      onCancel={onClose}
      onSubmit={async () => {
        // Ends the listening left from an earlier attempt before the next one starts.
        setIsCutShort(false)
        // The service is asked whether to keep routing and patch: 'keep' sends true, 'full' sends
        // false. Anything but success goes on to the lines below, and the dialog stays.
        if (await sceneService.blank(mode === 'keep')) return onClose()
        setIsCutShort(true)
        // Cut short, it may be finished by FINISH SCENE, and the same press would then blank what has been set since.
        setUnderstood(false)
      }}
    >
      {heard && <Typography sx={{ mb: 1, fontWeight: 700 }}>{heard}</Typography>}
      <DialogContentText>
        Resets the live console to clean defaults: faders down, mutes off, EQ flat, gates and compressors off on their
        standard models, sends off, {isWhole && 'FX slots empty, '}the strips’ own names, colours, DCA and mute-group
        assignments cleared.
      </DialogContentText>
      {reach && <Typography sx={{ mt: 1, fontWeight: 700 }}>It acts {reach}.</Typography>}
      {isWhole && (
        <RadioGroup
          aria-label="What to reset"
          value={mode}
          onChange={(_, chosen) => setMode(chosen === 'full' ? 'full' : 'keep')}
          sx={{ my: 2, gap: 1 }}
        >
          {MODES.map((each) => (
            <FormControlLabel
              key={each.mode}
              value={each.mode}
              control={<Radio />}
              label={
                <>
                  <Typography sx={{ fontWeight: 600 }}>{each.label}</Typography>
                  <Typography variant="body2" color="textSecondary">
                    {each.hint}
                  </Typography>
                </>
              }
            />
          ))}
        </RadioGroup>
      )}
      <Alert severity="info" sx={{ mb: 1 }}>
        The current state is saved first as a local scene named “Before blank …”. Recall it to undo. Output patching is
        never changed.{isAlt && ' All channels stay on alt source.'}
      </Alert>
      <FormControlLabel
        control={<Checkbox checked={understood} onChange={(_, on) => setUnderstood(on)} />}
        label="I understand this changes the live console now"
      />
    </FormDialog>
  )
}
