import { borrowOrderMaterialList, type Attachment } from '@/api/serviceStation/borrowOrder'
import { yuan, type Amount } from '@/utils/money'

/** Loads parts of a borrow order, whichever names its server has for their fields. */
export async function loadLines(query: Parameters<typeof borrowOrderMaterialList>[0]) {
  const { list, ...sums } = await borrowOrderMaterialList(query)
  const lines = list.map(line => ({
    ...line,
    materialNo: line.materialNo ?? line.materialCode,
    price: line.price ?? line.unitPrice ?? 0,
    materialPic: line.mainPicUrl ?? line.materialPic,
  }))
  return { ...sums, list: lines }
}

/** "3 件". Some parts have no unit. */
export const countOf = (quantity = 0, unit = '') => `${quantity} ${unit}`

/** "3 件 / ¥135.00" */
export const countAndSum = (quantity: number | undefined, unit: string | undefined, amount: Amount) =>
  `${countOf(quantity, unit)} / ${yuan(amount)}`

export const attachCode = 'attachment'
export const filesIn = (entries: Attachment[] = []) => entries.find(entry => entry.attachCode === attachCode)
