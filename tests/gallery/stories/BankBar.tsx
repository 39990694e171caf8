/*
 * Shows the bank bar with 48 inputs, and holds the size and the chosen bank that the bar itself
 * gets as props.
 */
import { useState } from 'react'
import { type BankSize, buildBanks } from '../../../src/renderer/src/components/strip/faderBanks'
import { BankBar } from '../../../src/renderer/src/features/mixer/BankBar'
import { stripIds } from '../../../src/shared/domain/entities'

const INPUTS = [...stripIds('ch', 40), ...stripIds('aux', 8)]

function Inputs({ width, start }: { width?: number; start: BankSize }) {
  const [size, setSize] = useState(start)
  const [index, setIndex] = useState(0)
  const banks = buildBanks(INPUTS, size)
  // The index counts banks of the old size, so it goes back to 0: the sixth bank of 8 has no match
  // among banks of 16.
  const resize = (next: BankSize) => {
    setSize(next)
    setIndex(0)
  }
  return (
    <div style={{ display: 'flex', width }}>
      <BankBar banks={banks} index={index} onSelect={setIndex} size={size} onSizeChange={resize} />
    </div>
  )
}

export const stories = {
  Inputs: () => <Inputs start={16} />,
  ShortOfRoom: () => <Inputs start={8} width={480} />,
  // No `onSizeChange` is given here, and selecting does nothing, so the bar stays at its first
  // bank.
  FixedSize: () => <BankBar banks={buildBanks(INPUTS, 0)} index={0} onSelect={() => undefined} size={0} />,
}
