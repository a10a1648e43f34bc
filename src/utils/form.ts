/** 0 and false are values; blanks alone are none. */
export const isEmpty = (value: unknown) =>
  value === undefined || value === null || (typeof value === 'string' && value.trim() === '')

export const isNotEmpty = (value: unknown) => !isEmpty(value)
