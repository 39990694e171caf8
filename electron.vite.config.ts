import { resolve } from 'node:path'
import react from '@vitejs/plugin-react'
import { defineConfig } from 'electron-vite'
import type { Plugin } from 'vite'
import { PAGE_SECURITY_POLICY } from './src/main/windows/contentSecurityPolicy'
import { OLDEST_SAFARI } from './tools/commands/oldestSafari.mjs'

const at = (path: string) => resolve(import.meta.dirname, path)

/** Only the built page limits itself: the development server puts scripts into its own. */
const pageSecurityPolicy: Plugin = {
  name: 'page-security-policy',
  apply: 'build',
  transformIndexHtml: () => [
    { tag: 'meta', attrs: { 'http-equiv': 'Content-Security-Policy', content: PAGE_SECURITY_POLICY } },
  ],
}

/** Tablets run the same pages. What no build can give an old one, tools/commands/checkOldTablets.mjs finds. */
const buildForTablets: Plugin = {
  name: 'build-for-tablets',
  config: () => ({ build: { target: `safari${OLDEST_SAFARI}` } }),
  configResolved({ logger }) {
    // electron-vite knows pages for Electron's own browser only, and would ask at each build whether this is a mistake.
    const { warn } = logger
    logger.warn = (text, options) => {
      if (!text.includes('build.target')) warn(text, options)
    }
  },
}

export default defineConfig({
  main: {
    build: {
      outDir: 'out/main',
      target: 'node20',
      // Bundled whole: one file to read at start-up. Only the libraries that drive a Stream Deck have native parts: they
      // stay in node_modules, which a packaged application brings along (src/main/streamdeck/loadLibrary.ts).
      externalizeDeps: false,
      rollupOptions: {
        input: {
          index: at('src/main/index.ts'),
          emulator: at('tools/wing-emulator/utilityProcess.ts'),
          emulatorCommandLine: at('tools/wing-emulator/commandLine.ts'),
        },
        // CommonJS starts faster than ES modules.
        output: { format: 'cjs', entryFileNames: '[name].cjs', chunkFileNames: 'chunks/[name]-[hash].cjs' },
      },
    },
  },
  preload: {
    build: {
      outDir: 'out/bridge',
      externalizeDeps: false,
      // A sandboxed window loads its bridge as one CommonJS file.
      rollupOptions: {
        input: { index: at('src/bridge/index.ts') },
        output: { format: 'cjs', entryFileNames: '[name].cjs' },
      },
    },
  },
  renderer: {
    root: 'src/renderer',
    base: './',
    plugins: [react(), pageSecurityPolicy, buildForTablets],
    build: {
      outDir: at('out/renderer'),
      // Unlike the other two, pages are parsed while somebody waits, on tablets after a download.
      minify: true,
      // tools/bench/firstPage.ts holds their size to its limit.
      chunkSizeWarningLimit: Number.POSITIVE_INFINITY,
      rollupOptions: { input: { index: at('src/renderer/index.html') } },
    },
  },
})
