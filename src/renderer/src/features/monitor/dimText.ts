/** A dim is a cut: "−20 dB". */
export function dimText(db: number): string {
  const cut = Math.round(db)
  return cut === 0 ? '0 dB' : `−${cut} dB`
}
