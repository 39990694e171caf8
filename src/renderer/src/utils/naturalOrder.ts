/** Compares texts as people number things: "CH 2" comes before "CH 10". */
export const naturalOrder = new Intl.Collator(undefined, { numeric: true }).compare
