import { availableParallelism } from 'node:os'
import { defineConfig } from 'vitest/config'

export default defineConfig({
  test: {
    projects: [
      {
        test: {
          name: 'unit',
          include: ['src/**/*.test.{ts,tsx}', 'tools/**/*.test.ts'],
          testTimeout: 20_000, // an old or busy computer takes its time
        },
      },
      {
        test: {
          name: 'flows',
          include: ['tests/flows/**/*.test.ts'],
          // The longest take half a minute, and several times that on a busy computer.
          testTimeout: 180_000,
          hookTimeout: 180_000,
          globalSetup: 'tests/pagesInBrowser.mjs',
          sequence: { groupOrder: 1 }, // after the unit tests, which have workers of their own
          // Most run an application and a browser of their own, which wait more than they work.
          maxWorkers: Math.max(2, Math.ceil(availableParallelism() * 0.6)),
        },
      },
    ],
  },
})
