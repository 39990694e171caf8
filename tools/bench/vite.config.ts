/*
 * Builds the bench runner for Node.js into an emptied out/bench.
 */
import { defineConfig } from 'vite'

export default defineConfig({
  build: { ssr: 'tools/bench/run.ts', outDir: 'out/bench', target: 'node20', emptyOutDir: true },
})
