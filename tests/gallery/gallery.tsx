/*
 * Draws the stories that the page's address asks for, one section for each family. The theme goes
 * into the session store before the first render. Story modules load on demand, after `./inside`
 * has run, so the stores and the fake computer are there when a story's own top-level code uses
 * them.
 */
import type { ComponentType } from 'react'
import { createRoot } from 'react-dom/client'
import { AppThemeProvider } from '../../src/renderer/src/app/AppThemeProvider'
import { useSessionStore } from '../../src/renderer/src/state/sessionStore'
import { DARK_THEME, LIGHT_THEME } from '../../src/shared/defaults/themes'
import './inside'

/**
 * A family of controls is a file in `stories` that exports its stories by name: `export const stories = { Held: () => … }`.
 * `?family=Fader` shows one family, `&story=Held` one story of it, `&theme=light` the light theme.
 */
const families = import.meta.glob<Record<string, ComponentType>>('./stories/*.tsx', { import: 'stories' })

const wanted = new URLSearchParams(location.search)
/**
 * A parameter that is absent falls back to the value itself and so matches everything. With
 * `?family=Fader`, 'Fader' passes and 'Buttons' doesn't.
 */
const isWanted = (name: 'family' | 'story', value: string) => (wanted.get(name) ?? value) === value

useSessionStore.setState({ theme: wanted.get('theme') === 'light' ? LIGHT_THEME : DARK_THEME })

/**
 * The family name is cut out of the path: './stories/BankBar.tsx' gives 'BankBar'. Filtering comes
 * before loading, so the top-level `onDesk` calls of unwanted families don't run.
 */
const shown = await Promise.all(
  Object.entries(families)
    .map(([path, load]) => ({ family: path.slice('./stories/'.length, -'.tsx'.length), load }))
    .filter(({ family }) => isWanted('family', family))
    .map(async ({ family, load }) => ({ family, stories: Object.entries(await load()) })),
)

createRoot(document.getElementById('root') as HTMLElement).render(
  <AppThemeProvider>
    {shown.map(({ family, stories }) => (
      <section key={family} style={{ padding: 16 }}>
        <h1 style={{ margin: '0 0 12px', fontSize: 18 }}>{family}</h1>
        {stories
          .filter(([name]) => isWanted('story', name))
          .map(([name, Story]) => (
            <article key={name} style={{ marginBottom: 24 }}>
              <h2 style={{ margin: '0 0 8px', fontSize: 12, opacity: 0.6 }}>{name}</h2>
              <Story />
            </article>
          ))}
      </section>
    ))}
  </AppThemeProvider>,
)
