import { join } from 'node:path'

/** Where everything lies that is kept between runs. */
export type AppPaths = ReturnType<typeof createAppPaths>

export function createAppPaths(userData: string, logs: string) {
  return {
    root: userData,
    /** A file a profile, "<id>.json"; scenes and patch lists likewise. */
    profiles: join(userData, 'profiles'),
    scenes: join(userData, 'scenes'),
    patchLists: join(userData, 'patch-lists'),
    /** The last known state of each console, "<serial>.json". */
    cache: join(userData, 'cache'),
    /** Reserved. */
    assets: join(userData, 'assets'),
    logs,
    appState: join(userData, 'app-state.json'),
    externalBypass: join(userData, 'external-bypass.json'),
  }
}
