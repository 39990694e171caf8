import { UPDATE_HOST, UPDATE_SITE } from '../../shared/buildConstants'

const PRODUCT = 'qova'

export const UPDATE_FEED = `${UPDATE_SITE}/tarv-api.php?action=latest&product=${encodeURIComponent(PRODUCT)}`

/** For engineers whose computer has no installer of its own. */
export const UPDATE_PAGE = `${UPDATE_SITE}/software/`

/** Whether an address lies on the update site: no other is ever shown, downloaded from or opened. */
export function isSiteUrl(address: string | undefined): address is string {
  if (!address || !URL.canParse(address)) return false
  const { protocol, host } = new URL(address)
  return protocol === 'https:' && host === UPDATE_HOST
}
