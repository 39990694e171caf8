import { z } from 'zod'

// The pages' security policy forbids the code that schemas generate to be faster. Import this before any schema.
z.config({ jitless: true })
