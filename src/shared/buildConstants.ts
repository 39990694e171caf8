/** Where new versions are announced and installers lie. A release is built with the maker's own: VITE_UPDATE_HOST. */
export const UPDATE_HOST: string = import.meta.env.VITE_UPDATE_HOST || 'tessmoor.example'
export const UPDATE_SITE = `https://${UPDATE_HOST}`

/** Where engineers get the key that the assistant works with. */
export const AI_KEY_PAGE = 'https://console.anthropic.com/settings/keys'
