// The identifiers of imported layouts may be any text.

/** Without a page the layout opens on its first one. */
export const runnerAddress = (layoutId: string, pageId?: string): string =>
  `/layouts/${encodeURIComponent(layoutId)}${pageId === undefined ? '' : `/${encodeURIComponent(pageId)}`}`

export const designerAddress = (layoutId: string): string => `/designer/${encodeURIComponent(layoutId)}`
