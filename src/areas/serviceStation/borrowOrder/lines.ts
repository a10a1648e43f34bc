import type { Attachment } from '@/api/serviceStation/borrowOrder'
import { yuan, type Amount } from '@/utils/money'

/** "3 件". Some parts have no unit. */
export const countOf = (quantity = 0, unit = '') => `${quantity} ${unit}`

/** "3 件 / ¥135.00" */
export const countAndSum = (quantity: number | undefined, unit: string | undefined, amount: Amount) =>
  `${countOf(quantity, unit)} / ${yuan(amount)}`

export const attachCode = 'attachment'
export const filesIn = (entries: Attachment[] = []) => entries.find(entry => entry.attachCode === attachCode)
