/*
 * Lays out the effects page: the rack of slot cards, split into premium and standard, next to the
 * editor of the selected slot. The selection lives in the address's slot parameter and not in
 * state, so an address can open the page at a given slot. Clicking a card rewrites that parameter,
 * and the page renders again with the new selection.
 */
import Box from '@mui/material/Box'
import { styled } from '@mui/material/styles'
import Typography from '@mui/material/Typography'
import { useCallback } from 'react'
import { useSearchParams } from 'react-router'
import { WING_PREMIUM_SLOTS } from '../../../../shared/fx/catalog'
import { clamp } from '../../../../shared/utils/faderLaw'
import { EmptyPage } from '../../components/frame/EmptyPage'
import { useFxSlots } from '../../state/selectors'
import { FxEditor } from './FxEditor'
import { SlotCard } from './SlotCard'

/** The console's effects: the rack at a glance, and one slot in full. */
export function FxPage() {
  const slots = useFxSlots()
  const [query, setQuery] = useSearchParams()
  // What doesn't read as a number becomes 1, and the rest is brought into range: with 16 slots,
  // "abc" gives 1, "2.7" gives 2 and "99" gives 16. The inner Math.max keeps the upper bound from
  // falling below the lower one while there are no slots.
  const selected = clamp(Math.trunc(Number(query.get('slot'))) || 1, 1, Math.max(1, slots))
  // Replacing the entry keeps a walk through the rack out of the browser's history.
  const select = useCallback((slot: number) => setQuery({ slot: `${slot}` }, { replace: true }), [setQuery])

  if (slots === 0) return <EmptyPage>Connect to a console to see its effects rack.</EmptyPage>

  const premium = Math.min(slots, WING_PREMIUM_SLOTS)
  // If all slots are premium, the second group starts after its end, say first 9 and last 8, and
  // the filter below drops it.
  const groups = [
    { title: `Premium · FX 1–${premium}`, first: 1, last: premium },
    { title: `Standard · FX ${premium + 1}–${slots}`, first: premium + 1, last: slots },
  ]
  // The editor's key is the slot, so that choosing another one mounts it anew and no half-made
  // choice of an insert carries over.
  return (
    <Regions data-fits>
      <section aria-label="FX rack">
        {groups
          .filter(({ first, last }) => first <= last)
          .map(({ title, first, last }) => (
            <Box key={title} sx={{ mb: 1.5 }}>
              <Typography component="h2" variant="overline" color="textSecondary">
                {title}
              </Typography>
              <Cards>
                {Array.from({ length: last - first + 1 }, (_, i) => first + i).map((slot) => (
                  <SlotCard key={slot} slot={slot} selected={slot === selected} onSelect={select} />
                ))}
              </Cards>
            </Box>
          ))}
      </section>
      <section aria-label="FX editor">
        <FxEditor key={selected} slot={selected} />
      </section>
    </Regions>
  )
}

export default FxPage

/** Each scrolls on its own, so that the rack stays at hand. On an upright tablet it stands above the editor. */
const Regions = styled('div')(({ theme: { breakpoints, palette, spacing } }) => ({
  display: 'flex',
  flexDirection: 'column',
  height: '100%',
  '& > section': { flex: 1, minWidth: 0, padding: spacing(1.5), overflowY: 'auto' },
  '& > section:first-of-type': { flex: '0 0 34%', borderBottom: `1px solid ${palette.divider}` },
  '@media (min-width: 840px)': {
    flexDirection: 'row',
    '& > section:first-of-type': {
      flex: '0 0 190px',
      borderBottom: 'none',
      borderRight: `1px solid ${palette.divider}`,
    },
  },
  [breakpoints.up('lg')]: { '& > section:first-of-type': { flexBasis: 420 } },
}))

/**
 * The narrow rack of 190px has room for one column of cards, the one of 420px for two.
 */
const Cards = styled('div')({
  display: 'grid',
  gridTemplateColumns: 'repeat(auto-fill, minmax(150px, 1fr))',
  gap: 8,
})
