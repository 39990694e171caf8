import { HOST_META, type HostKind } from '../../shared/ipc/tabletProtocol'

/** The page as a tablet gets it: it may open its socket, knows its computer, and can go on the home screen. */
export function tabletIndexHtml(html: string, host: HostKind = 'Mac'): string {
  return html
    .replace(SECURITY_POLICY, (tag) =>
      // Browsers heed the first rule of a name only.
      tag
        .replace(/; connect-src (&#?\w+;|[^;"])*/i, '')
        .replace(/\bcontent="[^"]*/i, `$&; connect-src 'self' ws: wss:`),
    )
    .replace('</head>', () => `${tabletTags(host).join('\n')}\n</head>`)
}

const SECURITY_POLICY = /<meta\b[^>]*\bhttp-equiv="Content-Security-Policy"[^>]*>/i

const tabletTags = (host: HostKind): string[] => [
  `<meta name="${HOST_META}" content="${host}" />`,
  '<link rel="manifest" href="/manifest.webmanifest" />',
  '<link rel="apple-touch-icon" href="/apple-touch-icon.png" />',
  '<link rel="icon" href="/icon.png" />',
  '<meta name="apple-mobile-web-app-capable" content="yes" />',
  '<meta name="mobile-web-app-capable" content="yes" />',
  '<meta name="apple-mobile-web-app-title" content="Corvane" />',
  '<meta name="apple-mobile-web-app-status-bar-style" content="black" />',
  '<meta name="theme-color" content="#121212" />',
]

/** What the tablet's home screen shows of the application. */
export const MANIFEST = {
  name: 'Corvane',
  short_name: 'Corvane',
  start_url: '/',
  scope: '/',
  display: 'standalone',
  orientation: 'any',
  background_color: '#121212',
  theme_color: '#121212',
  icons: [{ src: '/icon.png', sizes: '512x512', type: 'image/png', purpose: 'any' }],
}
