/** Back takes the page away before its field has been left: the name that was typed there would be lost without a word. */
export function leaveFieldOnBack(page: Window): void {
  page.addEventListener(
    'popstate',
    () => {
      const { activeElement } = page.document
      if (activeElement instanceof HTMLElement) activeElement.blur()
    },
    { capture: true },
  )
}
