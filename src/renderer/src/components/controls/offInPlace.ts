/**
 * Turns off a button that is soon pressed again, as GO while a scene loads; give it last. One that is `disabled` loses the
 * keyboard: the next Enter would go nowhere, and a cue be missed.
 */
export const offInPlace = (isOff: boolean) =>
  isOff ? { 'aria-disabled': true, className: 'Mui-disabled', onClick: undefined } : {}
