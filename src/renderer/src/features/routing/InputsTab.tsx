/*
 * Lists the channels and auxes with their sources, and opens the block patch dialog for either the
 * main or the alt sources. The strips, the offered groups and the question whether alt sources
 * exist come from the console's own description in the store. Drawing is staged: a first screenful
 * of rows appears at once, and the rest and the alt pickers follow in a deferred render. Each row
 * reads its own values from the store, so a change of one source does not redraw the whole list.
 */
import MergeIcon from '@mui/icons-material/CallMerge'
import Button from '@mui/material/Button'
import { styled } from '@mui/material/styles'
import Typography from '@mui/material/Typography'
import { memo, useDeferredValue, useState } from 'react'
import { Link } from 'react-router'
import { isOnAlt } from '../../../../shared/domain/altSources'
import { type StripId, stripDefaultLabel } from '../../../../shared/domain/entities'
import { P, paramKey } from '../../../../shared/domain/params'
import { channelTarget } from '../../components/routing/patching'
import { SourceModeSelect } from '../../components/routing/SourceModeSelect'
import { stripShortLabel } from '../../components/strip/faderBanks'
import { useConsoleStore } from '../../state/consoleStore'
import { useShownName } from '../../state/identitySelectors'
import { useCan, useNumber, useString, useStripIds } from '../../state/selectors'
import { AltSwitch } from './AltSwitch'
import { BlockPatchDialog } from './BlockPatchDialog'
import { Column, FIRST_ROWS, PointList, PointRow, SecondSource, Toolbar } from './rows'
import { SourcePicker } from './SourcePicker'
import { SourceText } from './SourceText'

/**
 * Offered as long as the console has not described the parameter: unpatching is then the one
 * choice.
 */
const JUST_OFF: readonly string[] = ['OFF']

/** The sources of all channels and auxes. */
export function InputsTab({ mayEdit }: { mayEdit: boolean }) {
  // Channels come first and auxes after them. The block patch takes over this order, so a long run
  // goes on from the last channel to the first aux.
  const strips = [...useStripIds('ch'), ...useStripIds('aux')]
  // Channel 1 stands for all strips here: if it has an alt source parameter, the alt controls are
  // offered for the whole page.
  const hasAlt = useConsoleStore(({ descriptors }) => paramKey('ch.1', P.inputAltSourceGroup) in descriptors)
  const groups =
    useConsoleStore(({ descriptors }) => descriptors[paramKey('ch.1', P.inputSourceGroup)]?.enumValues) ?? JUST_OFF
  const mayNameInputs = useCan({ capability: 'scenes.recall' })
  const [showAlt, setShowAlt] = useState(false)
  // Says which sources the open dialog patches; undefined means that it is closed. Since the
  // dialog is mounted anew each time, it starts with fresh choices.
  const [patching, setPatching] = useState<'main' | 'alt'>()
  // With 40 strips, the first render draws 16 rows and a deferred one then draws all 40. With
  // fewer than 16, the slice below simply ends earlier.
  const rows = useDeferredValue(strips.length, FIRST_ROWS)
  // The button text follows showAlt at once, while the costly second picker in each row follows
  // when React has time for it.
  const altShown = useDeferredValue(hasAlt && showAlt)

  return (
    <>
      <Toolbar>
        <Button variant="contained" startIcon={<MergeIcon />} disabled={!mayEdit} onClick={() => setPatching('main')}>
          Block patch…
        </Button>
        {hasAlt && (
          <Button variant={showAlt ? 'outlined' : 'text'} onClick={() => setShowAlt(!showAlt)}>
            {showAlt ? 'Hide alt sources' : 'Show alt sources'}
          </Button>
        )}
        {hasAlt && showAlt && (
          <Button variant="outlined" disabled={!mayEdit} onClick={() => setPatching('alt')}>
            Block patch alt…
          </Button>
        )}
        {mayNameInputs && (
          <Button component={Link} to="/scenes?tab=patch">
            Patch lists
          </Button>
        )}
        <span style={{ flex: 1 }} />
        <AltSwitch />
      </Toolbar>
      <PointList aria-label="Channel inputs">
        {strips.slice(0, rows).map((strip) => (
          <InputRow key={strip} strip={strip} showAlt={altShown} />
        ))}
      </PointList>
      {patching && (
        <BlockPatchDialog
          title={patching === 'alt' ? 'Block patch alt sources' : 'Block patch channel inputs'}
          targets={strips.map((strip) => channelTarget(strip, stripDefaultLabel(strip), patching === 'alt'))}
          groups={groups}
          onClose={() => setPatching(undefined)}
        />
      )}
    </>
  )
}

/**
 * Both props are plain values, so opening the dialog or pressing a toolbar button does not render
 * the rows again. The hooks inside still update a row when its own parameters change.
 */
const InputRow = memo(function InputRow({ strip, showAlt }: { strip: StripId; showAlt: boolean }) {
  const name = useShownName(strip)
  const main = channelTarget(strip, `${stripShortLabel(strip)} source`)
  // The last argument selects the alt parameters of the strip. The keys are worked out even while
  // the alt picker is hidden.
  const alt = channelTarget(strip, `${stripShortLabel(strip)} alt`, true)
  // An empty string counts as not patched too, which is why this is || and not ??.
  const group = useString(main.groupKey) || 'OFF'
  const index = useNumber(main.indexKey, 1)
  const isPatched = group !== 'OFF'
  // The selector returns a boolean, so the row renders again when the strip changes sides and not
  // at every change of some console value.
  const isAlt = useConsoleStore(({ values }) => isOnAlt(values, strip))
  return (
    <PointRow>
      <Column style={{ width: 170 }}>
        <Typography variant="caption" component="div" color="textSecondary" sx={{ fontFamily: 'var(--cv-mono)' }}>
          {stripDefaultLabel(strip)}
          {isAlt && <OnAlt> · ON ALT</OnAlt>}
        </Typography>
        <b>{name || '—'}</b>
      </Column>
      <SourcePicker {...main} />
      <Column style={{ width: 170 }}>{isPatched && <SourceText group={group} index={index} />}</Column>
      <Column style={{ width: 210 }}>{isPatched && <SourceModeSelect group={group} index={index} compact />}</Column>
      {showAlt && (
        <SecondSource>
          <small aria-hidden>Alt</small>
          <SourcePicker {...alt} width={260} />
        </SecondSource>
      )}
    </PointRow>
  )
})

/** Else whoever looks for a silent microphone would patch its main input anew, in vain. */
const OnAlt = styled('b')({ color: 'var(--cv-sof)' })
