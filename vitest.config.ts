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
          testTimeout: 60_000,
          hookTimeout: 60_000,
          // Each flow runs an application and a browser of its own.
          maxWorkers: 3,
        },
      },
    ],
  },
})
