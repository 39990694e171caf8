/** Its fields come next. */
export function TabletsSection() {
  return null
}

export default TabletsSection
