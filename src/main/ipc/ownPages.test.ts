import { expect, test } from 'vitest'
import { ownPages } from './ownPages'

const isOwn = ownPages('/opt/My Corvane/renderer', 'http://localhost:5173')

test.each([
  ['file:///opt/My%20Corvane/renderer/index.html#/mixer', true],
  ['http://localhost:5173/index.html?strip=ch.1', true],
  ['file:///opt/My%20Corvane/renderer-of-someone-else/index.html', false],
  ['file:///opt/My%20Corvane/renderer/../downloads/page.html', false],
  ['file://elsewhere/opt/My%20Corvane/renderer/index.html', false],
  ['http://localhost:51730/', false],
  ['http://localhost:5173@elsewhere.example/', false],
  ['about:blank', false],
  ['', false],
])('%s is an own page: %s', (address, expected) => {
  expect(isOwn(address)).toBe(expected)
})

test('a packaged application has no development server', () => {
  expect(ownPages('/opt/renderer')('about:blank')).toBe(false)
})
