/** 0 and false are values; blanks alone are none. */
export const isEmpty = (value: unknown) =>
  value === undefined || value === null || (typeof value === 'string' && value.trim() === '')

export const isNotEmpty = (value: unknown) => !isEmpty(value)

/** Codes, ids and what was typed come as numbers and as texts. An empty text is as good as none. */
export const isSame = (one: unknown, other: unknown) => String(one ?? '') === String(other ?? '')
