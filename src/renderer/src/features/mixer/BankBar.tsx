/*
 * Lets the user step to a neighbouring bank or pick one directly, with small meters on the bank
 * keys. The bar keeps no choice of its own: the index and size come from the parent, and a press
 * only reports the wanted value through a callback. When the parent hands back the new index, the
 * key that has become selected scrolls itself into sight.
 */
import ChevronLeftIcon from '@mui/icons-material/ChevronLeft'
import ChevronRightIcon from '@mui/icons-material/ChevronRight'
import MenuItem from '@mui/material/MenuItem'
import { styled } from '@mui/material/styles'
import TextField from '@mui/material/TextField'
import ToggleButton from '@mui/material/ToggleButton'
import ToggleButtonGroup from '@mui/material/ToggleButtonGroup'
import { useCallback, useId } from 'react'
import { IconAction } from '../../components/controls/IconAction'
import { BANK_SIZES, type BankSize, type FaderBank } from '../../components/strip/faderBanks'
import { SMALL_WINDOW } from '../../theme/windowSizes'
import { MiniMeterStrip } from './MiniMeterStrip'
import { PastFaderMarks } from './PastFaderMarks'

interface BankBarProps {
  /**
   * The arrows count in positions and the keys in bank.index, so each bank's index must be its
   * place in this list, from 0.
   */
  banks: readonly FaderBank[]
  /** The bank on screen. */
  index: number
  /**
   * Gets the wanted index. The arrows are disabled at both ends, so they never ask for -1 or for
   * one past the last bank.
   */
  onSelect: (index: number) => void
  /**
   * 0 stands for all strips in one bank; other values are the number of faders.
   */
  size?: BankSize
  /** Without it the size isn't offered. */
  onSizeChange?: ((size: BankSize) => void) | undefined
}

/** Chooses the strips under the faders, and shows what sounds on the other banks meanwhile. */
export function BankBar({ banks, index, onSelect, size = 0, onSizeChange }: BankBarProps) {
  return (
    <Bar>
      <Banks>
        <IconAction
          label="Previous bank"
          hint="Previous bank  ["
          icon={<ChevronLeftIcon />}
          disabled={index <= 0}
          onClick={() => onSelect(index - 1)}
        />
        <Keys
          exclusive
          aria-label="Fader bank"
          value={index}
          onChange={(_, chosen: number | null) => chosen !== null && onSelect(chosen)}
        >
          {banks.map((bank) => (
            <BankKey key={bank.index} bank={bank} selected={bank.index === index} />
          ))}
        </Keys>
        <IconAction
          label="Next bank"
          hint="Next bank  ]"
          icon={<ChevronRightIcon />}
          disabled={index >= banks.length - 1}
          onClick={() => onSelect(index + 1)}
        />
      </Banks>
      {onSizeChange && <BankSizeField size={size} onChange={onSizeChange} />}
    </Bar>
  )
}

/**
 * The menu spells out "8 faders" where the closed field, through sizeText, shows only "8", which
 * fits its fixed width. The value is turned back into a number before it is reported.
 */
export const BankSizeField = ({ size, onChange }: { size: BankSize; onChange: (size: BankSize) => void }) => (
  <TextField
    select
    label="Bank size"
    value={size}
    onChange={({ target }) => onChange(Number(target.value) as BankSize)}
    slotProps={{ select: { renderValue: (chosen) => sizeText(chosen as BankSize) } }}
    sx={{ width: 104, flexShrink: 0 }}
  >
    {BANK_SIZES.map((each) => (
      <MenuItem key={each} value={each} sx={{ minHeight: 44 }}>
        {each === 0 ? 'All' : `${each} faders`}
      </MenuItem>
    ))}
  </TextField>
)

const sizeText = (size: BankSize) => (size === 0 ? 'All' : String(size))

function BankKey({ bank, selected }: { bank: FaderBank; selected: boolean }) {
  const sounds = useId()
  // React calls a ref again when the function changes, so the callback must change with the
  // selection and nothing else. A new function at every rendering would pull the row back while
  // the user scrolls through the banks. On removal React passes null, which is skipped.
  const keepInSight = useCallback(
    (key: HTMLElement | null) => {
      // With the next picture: at once, the page would be laid out before all of its strips are there.
      if (selected && key) requestAnimationFrame(() => key.scrollIntoView({ block: 'nearest', inline: 'nearest' }))
    },
    [selected],
  )
  // Gives the meters 5 px a strip, plus 16 px for the padding of 8 px on either side, but never
  // less than 80 px. A bank of 8 strips comes to 56 and gets 80; one of 16 gets 96.
  return (
    <ToggleButton
      ref={keepInSight}
      value={bank.index}
      aria-label={`Bank ${bank.label}`}
      aria-describedby={sounds}
      sx={{ minWidth: Math.max(80, 5 * bank.strips.length + 16) }}
    >
      <span>{bank.label}</span>
      <Sounds id={sounds}>
        <MiniMeterStrip strips={bank.strips} height={12} />
        <PastFaderMarks strips={bank.strips} />
      </Sounds>
    </ToggleButton>
  )
}

const Sounds = styled('div')({ position: 'relative', width: '100%' })

/** As wide for any number of banks: what stands beside them stays under the finger. Short of room the banks scroll. */
const Bar = styled('div')({
  flex: '100 1 480px',
  [SMALL_WINDOW]: { flex: '1 0 88px' },
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'center',
  gap: 8,
  minWidth: 0,
})

/**
 * Without minWidth 0 this box could not become narrower than its keys, and they would push past
 * the bar instead of scrolling.
 */
const Banks = styled('div')({
  flex: '1 1 300px',
  [SMALL_WINDOW]: { flex: '1 0 88px' },
  display: 'flex',
  alignItems: 'center',
  minWidth: 0,
})

/**
 * The keys don't shrink, so too many of them overflow and scroll sideways. The scrollbar is
 * hidden, which is one more reason for the selected key to bring itself into sight.
 */
const Keys = styled(ToggleButtonGroup)({
  flex: 1,
  overflowX: 'auto',
  scrollbarWidth: 'none',
  '& button': {
    flexShrink: 0,
    flexDirection: 'column',
    gap: 2,
    height: 44,
    padding: '4px 8px',
    font: '700 12px/16px var(--cv-mono)',
    whiteSpace: 'nowrap',
  },
})
