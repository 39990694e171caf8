const INLINE = /^data:image\/(?:png|jpeg|gif|webp|svg\+xml);base64,/

/** The picture travels in the layout itself. There is no other place for pictures. */
export const isInlineImage = (assetId: string): boolean => INLINE.test(assetId)
