// @ts-check
import { askBeforeUnload } from '../page/askBeforeUnload.mjs'
import { documentScripts } from '../page/scripts.mjs'
import { createWire } from '../page/wire.mjs'
import { browser, OUR_PAGE } from './browser.mjs'
import { ipcMain } from './ipcMain.mjs'
import { launch } from './launch.mjs'
import { RemotePort } from './MessageChannelMain.mjs'
import { Outbox } from './Outbox.mjs'
import { offered, ShellEvent } from './offered.mjs'
import { session } from './session.mjs'
import { withResolvers } from './withResolvers.mjs'

const wire = createWire()
const BRIDGE_WORLD = 'corvane-bridge'
const EVENTS = [
  'will-prevent-unload',
  'will-navigate',
  'will-attach-webview',
  'did-navigate',
  'did-finish-load',
  'dom-ready',
  'render-process-gone',
  'destroyed',
]

let lastId = 0

/** The page of one window: what it loads, what it may do, and the messages with its bridge script. */
export class WebContents extends offered('webContents', EVENTS) {
  id = ++lastId
  #scripts
  /** @type {import('./browser.mjs').PageSession | undefined} */
  #page
  /** @type {import('./withResolvers.mjs').Deferred} */
  #ready = withResolvers()
  #destroyed = false
  /** @type {import('./withResolvers.mjs').Deferred} */
  #crashed = withResolvers()
  #url = ''
  /** The address that the application loads, until the browser asks for it. @type {string | undefined} */
  #ownLoad
  /** @type {import('./withResolvers.mjs').Deferred | undefined} */
  #loading
  /** The bridge's world of the document that is there now. @type {number | undefined} */
  #context
  #outbox = new Outbox((part, isLast) => this.#deliver(part, isLast))
  /** @type {Map<number, RemotePort>} */
  #ports = new Map()
  #stopOpening = () => {}
  /** @type {(details: { url: string }) => { action: string }} */
  #onOpen = () => ({ action: 'deny' })

  /** What the window wants to know of its page. */
  hooks = {
    closes: () => {},
    /** @param {string} _title */
    title: (_title) => {},
    focus: () => {},
    painted: () => {},
  }

  /** @param {string | undefined} bridgeFile */
  constructor(bridgeFile) {
    super()
    this.#scripts = documentScripts(bridgeFile)
    this.#ready.promise.catch(() => {}) // the window has gone before anything was loaded
  }

  /** @param {import('./browser.mjs').PageSession} page @param {[string, Record<string, any>][]} preparations */
  attach(page, preparations) {
    this.#page = page
    page.listen((method, params) => this.#receive(method, params))
    this.#stopOpening = browser.addOpener((features) => this.#openAnother(features))
    const { page: pageScript, bridge } = this.#scripts
    /** @type {[string, Record<string, any>?][]} */
    const calls = [
      ['Page.enable'],
      ['Page.setLifecycleEventsEnabled', { enabled: true }],
      ['Runtime.enable'],
      ['Runtime.addBinding', { name: 'corvaneShell', executionContextName: BRIDGE_WORLD }],
      ['Page.addScriptToEvaluateOnNewDocument', { source: pageScript }],
      ['Page.addScriptToEvaluateOnNewDocument', { source: bridge, worldName: BRIDGE_WORLD }],
      ['Fetch.enable', { patterns: [{ resourceType: 'Document' }] }],
      ...preparations,
      ['Runtime.runIfWaitingForDebugger'],
    ]
    // The browser takes them in order: no need to wait for each answer.
    Promise.all(calls.map(([method, params]) => page.call(method, params))).then(
      () => this.#ready.resolve(),
      (error) => this.#ready.reject(error),
    )
  }

  /** @param {string} url @returns {Promise<void>} */
  async loadURL(url) {
    const address = new URL(url).href
    this.#loading?.reject(loadError('ERR_ABORTED', -3, url))
    const loading = withResolvers()
    loading.promise.catch(() => {}) // whoever loads may not wait for it
    this.#loading = loading
    await this.#ready.promise
    if (this.#loading !== loading) return loading.promise
    this.#ownLoad = withoutHash(address)
    const { errorText, loaderId } = (await this.#page?.call('Page.navigate', { url: address })) ?? {}
    if (errorText) loading.reject(loadError(errorText.replace(/^net::/, ''), -2, url))
    else if (!loaderId) loading.resolve() // only the part after # differs: the page is there already
    return loading.promise
  }

  getURL() {
    return this.#url
  }

  reload() {
    this.#ownLoad = withoutHash(this.#url)
    this.call('Page.reload').catch(() => {}) // the page may have gone
  }

  isDestroyed() {
    return this.#destroyed
  }

  /** @param {string} channel @param {unknown[]} args */
  send(channel, ...args) {
    this.#post('send', channel, args)
  }

  /** @param {string} channel @param {unknown} message @param {import('./MessageChannelMain.mjs').MessagePortMain[]} [transfer] */
  postMessage(channel, message, transfer = []) {
    this.#mustLive()
    const [port] = transfer
    if (transfer.length > 1) throw new Error('not offered by the desktop shell: more than one port in a message')
    if (!port) return this.#post('port', channel, message)
    if (this.#context === undefined) return port.close()
    const remote = new RemotePort((kind, id, value) => this.#post(kind, id, value))
    this.#ports.set(remote.id, remote)
    this.#post('port', channel, message, remote.id)
    port.moveTo(remote)
  }

  /** @param {(details: { url: string }) => { action: string }} handler */
  setWindowOpenHandler(handler) {
    this.#onOpen = handler
  }

  /**
   * Asks the page whether it may be closed, as a browser does: only once somebody has used it.
   * @returns {Promise<boolean>}
   */
  async mayClose() {
    if (!this.#page || !this.#url) return true
    const asked = await Promise.race([
      this.#page
        .call('Runtime.evaluate', { expression: `(${askBeforeUnload})()`, returnByValue: true })
        .catch(() => undefined),
      this.#crashed.promise, // it will never answer
    ])
    return asked?.result?.value !== 'refuses' || this.#ignoresRefusal()
  }

  /** @param {string} method @param {Record<string, any>} [params] @returns {Promise<any>} */
  async call(method, params) {
    await this.#ready.promise
    return this.#page?.call(method, params)
  }

  /** Opens another window from this one's bridge, which no page can forbid or notice. @param {string} features */
  async #openAnother(features) {
    await this.call('Runtime.evaluate', {
      expression: `window.open('${OUR_PAGE}', '_blank', 'popup,noopener,${features}'), undefined`,
      contextId: this.#context,
      userGesture: true,
    })
  }

  destroyed() {
    this.#destroyed = true
    this.#stopOpening()
    this.#forgetDocument()
    this.#loading?.reject(loadError('ERR_FAILED', -2, this.#url))
    this.emit('destroyed')
  }

  #mustLive() {
    if (this.#destroyed) throw new TypeError('Object has been destroyed')
  }

  /** @param {string} kind @param {unknown[]} args */
  #post(kind, ...args) {
    this.#mustLive()
    if (this.#context === undefined) return
    // Made into text now: the caller may change its objects, and must hear here what can't be sent.
    this.#outbox.add(wire.encode([kind, ...args]))
  }

  /** @param {string} part @param {boolean} isLast */
  #deliver(part, isLast) {
    const executionContextId = this.#context
    if (executionContextId === undefined) return
    this.#page
      ?.call('Runtime.callFunctionOn', {
        functionDeclaration: '(part, isLast) => corvaneShellDeliver(part, isLast)',
        executionContextId,
        arguments: [{ value: part }, { value: isLast }],
      })
      .catch(() => {}) // the document has gone in the meantime
  }

  #forgetDocument() {
    this.#context = undefined
    this.#outbox.clear()
    for (const port of this.#ports.values()) port.gone()
    this.#ports.clear()
  }

  /** @param {string} method @param {Record<string, any>} params */
  #receive(method, params) {
    switch (method) {
      case 'Runtime.bindingCalled':
        if (params.name === 'corvaneShell') this.#fromBridge(params.payload, params.executionContextId)
        break
      case 'Runtime.executionContextCreated': {
        const { id, name, auxData } = params.context
        if (name === BRIDGE_WORLD && auxData.frameId === this.#page?.targetId) {
          this.#forgetDocument()
          this.#context = id
        }
        break
      }
      case 'Runtime.executionContextDestroyed':
        if (params.executionContextId === this.#context) this.#forgetDocument()
        break
      case 'Runtime.executionContextsCleared':
        this.#forgetDocument()
        break
      case 'Page.frameNavigated':
        if (params.frame.parentId) break
        this.#url = params.frame.url + (params.frame.urlFragment ?? '')
        this.#crashed = withResolvers()
        this.emit('did-navigate', new ShellEvent(), this.#url)
        break
      case 'Page.navigatedWithinDocument':
        if (params.frameId === this.#page?.targetId) this.#url = params.url
        break
      case 'Page.lifecycleEvent':
        if (params.frameId === this.#page?.targetId) this.#lifecycle(params.name)
        break
      case 'Page.windowOpen':
        this.#pageOpens(params.url)
        break
      case 'Page.javascriptDialogOpening':
        this.#pageAsks(params.type)
        break
      case 'Fetch.requestPaused':
        this.#documentRequested(/** @type {any} */ (params))
        break
      case 'Inspector.targetCrashed':
        this.#forgetDocument()
        this.#crashed.resolve()
        this.emit('render-process-gone', new ShellEvent(), { reason: 'crashed', exitCode: 1 })
        break
    }
  }

  /** @param {string} payload @param {number} contextId */
  #fromBridge(payload, contextId) {
    const [kind, ...args] = wire.decode(payload)
    switch (kind) {
      case 'invoke':
      case 'send': {
        const [channel, values, id] = args
        const here = contextId === this.#context
        const event = new ShellEvent({
          sender: this,
          senderFrame: here ? { url: this.#url } : null,
          ports: [],
          type: 'frame',
        })
        if (kind === 'send') return void ipcMain.emit(channel, event, ...values)
        return ipcMain.answer(channel, event, values).then(
          (value) => this.#answer(contextId, id, value),
          (error) => this.#answerFailure(contextId, id, channel, error),
        )
      }
      case 'portMessage':
        return this.#ports.get(args[0])?.receive(args[1])
      case 'portClose':
        this.#ports.get(args[0])?.gone()
        this.#ports.delete(args[0])
        return
      case 'open':
        return this.#onOpen({ url: args[0] })
      case 'title':
        return this.hooks.title(args[0])
      case 'focus':
        return this.hooks.focus()
      case 'bridgeFailed':
        console.error(`Unable to load the bridge script: ${args[0]}`)
    }
  }

  /** @param {number} contextId @param {number} id @param {unknown} value */
  #answer(contextId, id, value) {
    if (contextId !== this.#context) return
    try {
      this.#post('answer', id, value)
    } catch (error) {
      this.#post('failure', id, `${error}`)
    }
  }

  /** @param {number} contextId @param {number} id @param {string} channel @param {unknown} error */
  #answerFailure(contextId, id, channel, error) {
    if (contextId === this.#context) {
      this.#post('failure', id, `Error invoking remote method '${channel}': ${error}`)
    }
  }

  /** @param {string} name */
  #lifecycle(name) {
    if (!this.#url || this.#url === OUR_PAGE || this.#url.startsWith('data:')) return
    if (name === 'firstContentfulPaint') this.hooks.painted()
    if (name === 'DOMContentLoaded') this.emit('dom-ready', new ShellEvent())
    if (name !== 'load') return
    this.#page?.call('Page.resetNavigationHistory').catch(() => {}) // "back" must not lead to the empty first page
    this.#loading?.resolve()
    this.#loading = undefined
    this.emit('did-finish-load', new ShellEvent())
    setTimeout(() => this.hooks.painted(), 1000) // a page without any content
  }

  /** A link that opens a new window; `window.open` reports itself. @param {string} url */
  #pageOpens(url) {
    if (url === OUR_PAGE) return
    if (this.#page) browser.refusePageOf(this.#page.targetId)
    const { action } = this.#onOpen({ url })
    if (action !== 'deny') throw new Error('not offered by the desktop shell: windows that a page opens')
  }

  /** @param {string} type */
  #pageAsks(type) {
    if (type !== 'beforeunload' && launch.hasDisplay) return // the browser shows it
    let accept = false
    if (type === 'beforeunload') {
      if (launch.hasDisplay) this.hooks.closes() // most likely: the browser doesn't tell it from a reload
      accept = this.#ignoresRefusal()
    }
    this.#page?.call('Page.handleJavaScriptDialog', { accept }).catch(() => {})
  }

  #ignoresRefusal() {
    const event = new ShellEvent()
    this.emit('will-prevent-unload', event)
    return event.defaultPrevented
  }

  /** @param {{ requestId: string, frameId: string, request: { url: string, method: string }, redirectedRequestId?: string, responseStatusCode?: number, responseHeaders?: { name: string, value: string }[], responseErrorReason?: string }} paused */
  async #documentRequested(paused) {
    const { requestId, request, responseHeaders } = paused
    const isMainFrame = paused.frameId === this.#page?.targetId
    const answer = (/** @type {string} */ method, /** @type {object} */ params) =>
      this.#page?.call(method, { requestId, ...params }).catch(() => {}) // the page may have gone
    if (paused.responseErrorReason) return answer('Fetch.continueRequest', {})
    if (responseHeaders) {
      const headers = await session.defaultSession.webRequest.headersFor({
        url: request.url,
        method: request.method,
        statusCode: paused.responseStatusCode ?? 200,
        resourceType: isMainFrame ? 'mainFrame' : 'subFrame',
        responseHeaders,
      })
      return answer('Fetch.continueResponse', {
        responseCode: paused.responseStatusCode ?? 200,
        responseHeaders: headers,
      })
    }
    if (isMainFrame && !paused.redirectedRequestId) {
      const own = withoutHash(request.url) === this.#ownLoad
      this.#ownLoad = undefined
      const event = new ShellEvent({ url: request.url, isMainFrame: true, isSameDocument: false })
      if (!own) this.emit('will-navigate', event, request.url, false, true)
      if (event.defaultPrevented) return answer('Fetch.failRequest', { errorReason: 'Aborted' })
    }
    return answer('Fetch.continueRequest', { interceptResponse: session.defaultSession.webRequest.isListening })
  }
}

/** @param {string} code @param {number} errno @param {string} url */
function loadError(code, errno, url) {
  return Object.assign(new Error(`${code} (${errno}) loading '${url}'`), { code, errno, url })
}

/** @param {string} url */
function withoutHash(url) {
  return url.replace(/#.*/s, '')
}
