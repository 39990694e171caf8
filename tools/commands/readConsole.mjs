const LIMIT_MS = 30_000

/**
 * Connects the application to a console, and is done when all of it has been read.
 * @param {import('playwright-core').Page} page
 * @param {import('../../src/shared/domain/console').ConnectionTarget} target
 */
export const readConsole = (page, target) =>
  page.evaluate(
    async ([target, limitMs]) => {
      const { connection } = /** @type {{ corvane: import('../../src/shared/ipc/api').CorvaneApi }} */ (
        /** @type {unknown} */ (globalThis)
      ).corvane
      await connection.connect(target)
      // Playwright's waitForFunction would take the promise of an asynchronous answer for a yes.
      for (const deadline = performance.now() + limitMs; performance.now() < deadline; ) {
        const state = await connection.getState()
        if (state.ok && state.value.status === 'connected' && !state.value.sync) return
        await new Promise((resolve) => setTimeout(resolve, 20))
      }
      throw new Error(`The console at ${target.host}:${target.port} could not be read within ${limitMs / 1000} s`)
    },
    /** @type {const} */ ([target, LIMIT_MS]),
  )
