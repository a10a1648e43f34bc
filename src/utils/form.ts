/** 0 and false are values; blanks alone are none. */
export const isEmpty = (value: unknown) =>
  value === undefined || value === null || (typeof value === 'string' && value.trim() === '')

export const isNotEmpty = (value: unknown) => !isEmpty(value)

export interface FormField {
  key: string
  /** Where the form keeps the text that it shows for a coded value. */
  showKey?: string
  defaultValue?: unknown
}

/** A record with every key of the fields: the given value, else the field's default, else "". */
export function createDefaultForm(fields: FormField[], values: Record<string, unknown>) {
  const defaults = Object.fromEntries(fields.map(field => [field.key, field.defaultValue]))
  const keys = fields.flatMap(({ key, showKey }) => (showKey ? [key, showKey] : [key]))
  return Object.fromEntries(
    keys.map(key => [key, isEmpty(values[key]) ? (defaults[key] ?? '') : values[key]]),
  )
}
