import { createRequire } from 'node:module'
import { errorText } from '../../shared/utils/errorText'

const loadFrom = createRequire(import.meta.url)

type Loaded<Library> = { library: Library; error?: undefined } | { library?: undefined; error: string }

/**
 * Loads a library with a native part only when it is first needed. Where that part is missing, the application runs on
 * without it.
 */
export function lazily<Library>(load: (require: NodeJS.Require) => Library): () => Loaded<Library> {
  let loaded: Loaded<Library> | undefined
  return () => {
    try {
      loaded ??= { library: load(loadFrom) }
    } catch (error) {
      loaded = { error: errorText(error) }
    }
    return loaded
  }
}
