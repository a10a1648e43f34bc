const patterns: Record<string, RegExp> = {
  /** A mainland mobile number. */
  phone: /^(?:(?:\+|00)86)?1\d{10}$/,
  /** Integers from 0, and integers of either sign. */
  NNI: /^([1-9]\d*|0)$/,
  INT: /^-?([1-9]\d*|0)$/,
  /** Decimals from 0, the same with at most two places, and of either sign. */
  NNF: /^([1-9]\d*|0)(\.\d*)?$/,
  NNF2: /^([1-9]\d*|0)(\.\d{0,2})?$/,
  FLOAT: /^-?([1-9]\d*|0)(\.\d*)?$/,
  /** A date with any separator, used twice, and a time. The seconds may be missing, but not the colon before them. */
  TIME_FULL: /^\d{4}(\S)(1[0-2]|0?[1-9])\1(0?[1-9]|[12]\d|30|31) (?:[01]\d|2[0-3]):[0-5]\d:([0-5]\d)?$/,
  Email:
    /^(([^<>()[\]\\.,;:\s@"]+(\.[^<>()[\]\\.,;:\s@"]+)*)|(".+"))@((\[[0-9]{1,3}\.[0-9]{1,3}\.[0-9]{1,3}\.[0-9]{1,3}\])|(([a-zA-Z\-0-9]+\.)+[a-zA-Z]{2,}))$/,
}

/** Whether the value matches all named patterns. An unknown name matches everything. */
export const regValid = (value: unknown, names: string | string[]) =>
  [names].flat().every(name => patterns[name]?.test(String(value)) ?? true)
