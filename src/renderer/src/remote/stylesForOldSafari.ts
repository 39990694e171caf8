/**
 * Safari before version 16 can't ask how wide a part of the page is, and drops every style that depends on it: a page
 * would come as for a wide window, its controls one over another. There the window's own size has to do.
 */
export function mendStyles(): void {
  if (CSS.supports('container-type: inline-size')) return
  const { insertRule } = CSSStyleSheet.prototype
  CSSStyleSheet.prototype.insertRule = function (rule, index) {
    return insertRule.call(this, byWindowSize(rule), index)
  }
}

/** What the menu takes of the window, beside the page. */
const MENU_PX = 76

export const byWindowSize = (rule: string): string =>
  rule
    .replace(/@container \(width ?< ?(\d+)px\)/g, (_, px) => `@media (max-width: ${Number(px) + MENU_PX - 0.02}px)`)
    .replace(/@container \(width ?>= ?(\d+)px\)/g, (_, px) => `@media (min-width: ${Number(px) + MENU_PX}px)`)
    // clamp() with container units, which they don't know: its smallest size fits everywhere.
    .replace(/clamp\(([^,()]+),[^()]*cq\w[^()]*\)/g, '$1')
