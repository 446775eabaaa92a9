/** The field of the same form that Enter leads on to. */
export function nextField(field: HTMLInputElement): HTMLInputElement | undefined {
  const fields = [...(field.form?.querySelectorAll('input') ?? [])]
  return fields[fields.indexOf(field) + 1]
}
