// Runs every subject beside this file (or those named on the command line) and prints each figure beside its limit.
import type { BenchRow } from './figures'

/**
 * Without the eager option each value is a function that imports its module, so a subject's code
 * loads only when its turn comes.
 */
const subjects = import.meta.glob<{ bench(): Promise<BenchRow[]> }>([
  './*.ts',
  '!./run.ts',
  '!./figures.ts',
  '!./vite.config.ts',
])
/**
 * './osc.ts' becomes 'osc'.
 */
const nameOf = (path: string) => path.slice(2, -3)
const wanted = process.argv.slice(2)
let missed = 0

const names = Object.keys(subjects).map(nameOf)
/**
 * Checked before anything is measured, so a mistyped name ends the run at once.
 */
const unknown = wanted.find((subject) => !names.includes(subject))
if (unknown) {
  console.error(`Nothing is measured under "${unknown}". The subjects: ${names.join(', ')}`)
  process.exit(1)
}

for (const [path, load] of Object.entries(subjects)) {
  const subject = nameOf(path)
  if (wanted.length > 0 && !wanted.includes(subject)) continue
  console.log(`\n${subject}`)
  const { bench } = await load()
  for (const row of await bench()) {
    if (!row.ok) missed++
    console.log(`  ${row.ok ? '✓' : '✗'} ${row.name}: ${tidy(row.value)} ${row.unit} (limit ${tidy(row.limit)})`)
  }
}
process.exit(missed > 0 ? 1 : 0)

function tidy(value: number) {
  // 1234.5 is printed as 1,235 and 33.333 as 33.3; Number drops trailing zeros, so 2.00 becomes 2.
  return value >= 100 ? Math.round(value).toLocaleString('en') : Number(value.toPrecision(3)).toString()
}
