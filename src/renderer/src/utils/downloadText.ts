/** Offers a text for saving under this name. */
export function downloadText(fileName: string, text: string): void {
  const address = URL.createObjectURL(new Blob([text], { type: 'application/json' }))
  const link = document.createElement('a')
  link.href = address
  link.download = fileName
  document.body.append(link)
  link.click()
  link.remove()
  // The browser reads it a moment after the click.
  setTimeout(() => URL.revokeObjectURL(address), 1000)
}
