import type { z } from 'zod'

/**
 * A field that may be left out. A page may also hand it over as undefined: that counts the same, and our records,
 * which know a field as there or not there, lose nothing by it.
 */
export function optionalField<Schema extends z.ZodType>(schema: Schema) {
  return schema.optional() as unknown as z.ZodExactOptional<Schema>
}
