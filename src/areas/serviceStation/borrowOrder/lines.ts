import type { Attachment } from '@/api/serviceStation/borrowOrder'
import { formatAmount, type Amount } from '@/utils/money'

export const yuan = (amount: Amount) => `¥${formatAmount(amount)}`

/** "3 件 / ¥135.00" */
export const countAndSum = (quantity: number | undefined, unit: string | undefined, amount: Amount) =>
  `${quantity ?? 0} ${unit ?? ''} / ${yuan(amount)}`

export const attachCode = 'attachment'
export const filesIn = (entries: Attachment[] = []) => entries.find(entry => entry.attachCode === attachCode)
