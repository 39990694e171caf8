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

const asText = (rules: Readonly<Record<string, string>>) =>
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

const { 'frame-ancestors': _frames, ...pageRules } = RULES

/**
 * What the built page says in its own head, where frames around it can't be forbidden. It comes from a file, so that
 * "self" would mean every file of this computer: it connects to nothing and frames nothing. All it needs, the bridge
 * brings; the tablet server names what its tablets connect to.
 */
export const PAGE_SECURITY_POLICY = asText({ ...pageRules, 'connect-src': "'none'", 'frame-src': "'none'" })
