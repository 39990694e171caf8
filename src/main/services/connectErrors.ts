/** Nothing at all came back from the address. */
export class ConsoleSilentError extends Error {
  override readonly name = 'ConsoleSilentError'

  constructor(timeout: Error) {
    super(timeout.message, { cause: timeout })
  }
}

/** Drivers differ in their errors, but each names a request that went unanswered so. */
export const isTimeout = (error: unknown): error is Error => error instanceof Error && /timeout/i.test(error.name)

const UNREACHABLE = ['EHOSTUNREACH', 'ENETUNREACH', 'EHOSTDOWN', 'ENETDOWN', 'EADDRNOTAVAIL']
const UNKNOWN_NAME = ['ENOTFOUND', 'EAI_AGAIN']

const NO_WAY = 'This computer can’t reach the console’s address: check its network cable or Wi-Fi.'
/** A Mac that forbids it fails just as one without a cable. */
const MAC_MAY_FORBID = 'If both are fine, allow Corvane in System Settings → Privacy & Security → Local Network.'

/** What the engineer reads: never the request that went unanswered. */
export function plainConnectError(error: unknown, platform = process.platform): string {
  if (error instanceof ConsoleSilentError)
    return 'The console isn’t answering: it may be switched off, unplugged or on another network.'
  if (isTimeout(error))
    return 'The console answered, then stopped replying part-way: the network link to it may be poor (weak Wi-Fi, a bad cable).'
  if (!(error instanceof Error)) return String(error)
  const { code = '' } = error as NodeJS.ErrnoException
  if (UNKNOWN_NAME.includes(code))
    return 'No console of this name was found on the network: check the name, or enter its IP address.'
  if (UNREACHABLE.includes(code)) return platform === 'darwin' ? `${NO_WAY} ${MAC_MAY_FORBID}` : NO_WAY
  return error.message
}
