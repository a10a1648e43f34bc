import { Big } from 'big.js'
import { withCommas } from './number'

/** An amount for the exact calculations below: `times(1280.1, 3)` is 3840.3. Anything that isn't a number counts as 0. */
export type Amount = number | string | null | undefined

/** Fifteen digits remove the error of inexact calculations elsewhere. */
const exact = (amount: Amount) =>
  new Big(Number.isFinite(Number(amount)) ? Number(amount).toPrecision(15) : 0)
const plain = (amount: Big) => amount.toNumber() || 0 // never -0

export const plus = (...amounts: Amount[]) => plain(amounts.map(exact).reduce((a, b) => a.plus(b), exact(0)))
export const minus = (from: Amount, ...amounts: Amount[]) => plus(from, -plus(...amounts))
export const times = (...factors: Amount[]) =>
  plain(factors.map(exact).reduce((a, b) => a.times(b), exact(1)))

/** Adds up the rows: `sumOf(parts, part => times(part.price, part.count))`. */
export const sumOf = <Row>(rows: readonly Row[], amountOf: (row: Row) => Amount) =>
  plus(...rows.map(row => amountOf(row)))

/** Rounds halves away from zero. */
export const round = (amount: Amount, decimals = 2) => plain(exact(amount).round(decimals))

/** The rounded quotient, or 0 when dividing by 0. */
export const divide = (amount: Amount, by: Amount, decimals = 2) =>
  exact(by).eq(0) ? 0 : plain(exact(amount).div(exact(by)).round(decimals))

/** 1234.5 becomes "1234.50". */
export const fixed = (amount: Amount, decimals = 2) => exact(round(amount, decimals)).toFixed(decimals)

const grouped = (text: string) => text.replace(/\d+/, withCommas)

/** 1234.5 becomes "1,234.50". */
export const formatAmount = (amount: Amount, decimals = 2) => grouped(fixed(amount, decimals))

/** 1234.5 becomes "¥1,234.50". */
export const yuan = (amount: Amount) => `¥${formatAmount(amount)}`

/** Keeps the decimals as they are: 1234.5 becomes "1,234.5". */
export const formatMoney = (amount: Amount) =>
  grouped(typeof amount === 'string' && Number(amount) ? amount : exact(amount).toFixed())
