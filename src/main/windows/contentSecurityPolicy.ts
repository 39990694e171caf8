const RULES = {
  'default-src': "'self'",
  'script-src': "'self'",
  'style-src': "'self' 'unsafe-inline'", // the UI toolkit writes its styles as it runs
  'img-src': "'self' data: blob:",
  'font-src': "'self' data:",
  'connect-src': "'self'",
  'object-src': "'none'",
  'base-uri': "'none'",
  'frame-ancestors': "'none'",
}

const asText = (rules: Partial<typeof RULES>) =>
  Object.entries(rules)
    .map(([rule, sources]) => `${rule} ${sources}`)
    .join('; ')

/** What pages may load and reach, sent with every response. */
export const CONTENT_SECURITY_POLICY = asText(RULES)

/** The development server puts scripts into its pages and tells them over a socket what has changed. */
export const DEVELOPMENT_SECURITY_POLICY = asText({
  ...RULES,
  'script-src': "'self' 'unsafe-inline'",
  'connect-src': "'self' ws:",
})

const { 'connect-src': _connections, 'frame-ancestors': _frames, ...pageRules } = RULES

/**
 * What the built page says in its own head. It names no connections, so that the tablet server can add those of its
 * tablets, and no frames, which a page can't forbid for itself.
 */
export const PAGE_SECURITY_POLICY = asText(pageRules)
