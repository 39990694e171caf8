/*
 * Pins the exact text that byWindowSize gives for container queries and clamp() sizes.
 */
import { expect, test } from 'vitest'
import { byWindowSize } from './stylesForOldSafari'

// Max-width includes its bound, so "below 1000px" becomes 1000 + 76 - 0.02 = 1075.98px.
test.each([
  ['@container (width < 1000px){.a{display:none;}}', '@media (max-width: 1075.98px){.a{display:none;}}'],
  ['@container (width>=600px){.a{display:none;}}', '@media (min-width: 676px){.a{display:none;}}'],
  [
    '.a{font-size:clamp(11px, 16cqw, 13px);width:clamp(1px, 2vw, 3px);}',
    '.a{font-size:11px;width:clamp(1px, 2vw, 3px);}',
  ],
])('%s becomes %s', (rule, mended) => {
  expect(byWindowSize(rule)).toBe(mended)
})
