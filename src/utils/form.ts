/** Whether a value is missing or only blanks. 0 and false are values. */
export const isEmpty = (value: unknown) =>
  value === undefined || value === null || (typeof value === 'string' && value.trim() === '')

export const isNotEmpty = (value: unknown) => !isEmpty(value)

/** Compares values that may be numbers or texts. An empty text is the same as a missing value. */
export const isSame = (one: unknown, other: unknown) => String(one ?? '') === String(other ?? '')
