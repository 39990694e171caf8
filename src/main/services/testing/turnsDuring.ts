/** How often others had their turn while that went on. */
export async function turnsDuring(job: Promise<unknown>): Promise<number> {
  let turns = 0
  let next = setImmediate(function count() {
    turns++
    next = setImmediate(count)
  })
  await job
  clearImmediate(next)
  return turns
}
