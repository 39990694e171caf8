import { UPDATE_SITE } from '../../shared/buildConstants'

const PRODUCT = 'qova'

export const UPDATE_FEED = `${UPDATE_SITE}/tarv-api.php?action=latest&product=${encodeURIComponent(PRODUCT)}`

/** For engineers whose computer has no installer of its own. */
export const UPDATE_PAGE = `${UPDATE_SITE}/software/`

const { origin } = new URL(UPDATE_SITE)

/** Whether an address lies on the update site: no other is ever shown, downloaded from or opened. */
export const isSiteUrl = (address: string | undefined): address is string =>
  address !== undefined && URL.canParse(address) && new URL(address).origin === origin
