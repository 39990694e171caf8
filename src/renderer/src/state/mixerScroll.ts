/**
 * How far the mixer's strips are scrolled. After an outage, and back from another page, a finger has to find the strip that
 * was there. No part of a store: it changes with each step of a swipe.
 */
export const mixerScroll = { leftPx: 0 }
