import { build } from 'vite'

/**
 * Builds the page in a folder as the application's own pages are built, and gives what answers a request for one of its
 * files: to a browser in a test, or from a server.
 * @param {string} root
 * @param {import('vite').InlineConfig} [config]
 */
export async function buildPage(root, config = {}) {
  const result = await build({
    configFile: false,
    root,
    logLevel: 'error',
    // Test runners ask for development builds, which start half as fast.
    define: { 'process.env.NODE_ENV': '"production"' },
    oxc: { jsx: { runtime: 'automatic', development: false } },
    ...config,
    build: { write: false, target: 'esnext', chunkSizeWarningLimit: Number.POSITIVE_INFINITY, ...config.build },
  })
  const { output } = /** @type {import('vite').Rollup.RollupOutput} */ (result)
  const files = new Map(
    output.map((file) => [file.fileName, Buffer.from(file.type === 'chunk' ? file.code : file.source)]),
  )

  /** @param {string} url */
  return (url) => {
    const file = new URL(url, 'http://page').pathname.slice(1) || 'index.html'
    const body = files.get(file)
    return body ? { status: 200, body, contentType: contentType(file) } : { status: 404 }
  }
}

/** @param {string} file */
const contentType = (file) => (file.endsWith('.js') ? 'text/javascript' : 'text/html')
