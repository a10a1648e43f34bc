import { clamp } from 'es-toolkit'
import type { Availability } from '@/api/serviceStation/borrowOrder'
import type { ContractItem, TerminalSalesItem } from '@/api/serviceStation/terminalSales'
import type { Check } from '@/utils/checks'
import { sumOf, times } from '@/utils/money'

export interface PartsLine extends TerminalSalesItem {
  itemId?: number
  /** How many are left. Unknown where the stock isn't checked. */
  supplierInventory?: number
  supplierPaperInventory?: number
  /** This field and the next three hold the result of the last stock check. */
  maxQuantity?: number | null
  disabled?: boolean
  isGray?: boolean
  isRed?: boolean
  /** The quantity before a stock check lowered it. It is restored when there is enough again. */
  wished?: number
}

export const calcPartsTotalAmount = (lines: PartsLine[]) =>
  sumOf(lines, line => times(line.sellPrice, line.sellQuantity))

/** The highest quantity that "+" reaches. */
export function upperBound(
  { maxQuantity, supplierInventory, executableQuantity }: PartsLine,
  isBorrowed: boolean,
) {
  if (isBorrowed) return Infinity
  return Math.min(maxQuantity || (supplierInventory ?? Infinity), executableQuantity ?? Infinity)
}

/** Corrects a typed quantity, and tells the user why. */
export function typedQuantity(line: PartsLine, typed: number) {
  const { supplierInventory, executableQuantity, maxQuantity } = line
  const bound =
    executableQuantity == null
      ? Infinity
      : Math.min(executableQuantity, supplierInventory ?? Infinity, maxQuantity ?? Infinity)
  const whole = Math.floor(typed)
  const checks: Check[] = [
    [whole !== typed, '数量只能输入整数'],
    [whole < 0, '销售数量不能小于0'],
    [whole > bound, '销售数量不能大于本次最大可执行数量'],
  ]
  return {
    quantity: clamp(whole, 0, bound),
    notes: checks.filter(([isWrong]) => isWrong).map(([, note]) => note),
  }
}

export function withStock(line: PartsLine, answer?: Availability): PartsLine {
  if (!answer) return line
  const status = answer.inventoryStatus
  const available = answer.availableQuantity ?? 0
  const { sellQuantity: before, wished = before } = line
  const most = Math.min(wished, available)
  const sellQuantity = { UNAVAILABLE: 0, INSUFFICIENT: most, SUFFICIENT: Math.max(before, most) }[status]
  const changes = {
    UNAVAILABLE: { disabled: true, isGray: true },
    INSUFFICIENT: { maxQuantity: available, isRed: true },
    SUFFICIENT: { disabled: false, isGray: false, isRed: false, maxQuantity: null },
  }
  return {
    ...line,
    sellQuantity,
    wished: sellQuantity < wished ? wished : undefined,
    supplierInventory: available,
    ...changes[status],
  }
}

export const lineFromContract = ({ discountPrice, ...item }: ContractItem): PartsLine => ({
  ...item,
  sellPrice: discountPrice,
  sellQuantity: 1,
  supplierInventory: item.executableQuantity,
  supplierPaperInventory: item.executableQuantity,
  fromContract: true,
})
