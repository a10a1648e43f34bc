import type { PainPointRecord } from '@/api/customerBook'
import { complain } from '@/kit/form/complain'
import { useDictionary } from '@/services/dictionaries'
import { isEmpty } from '@/utils/form'
import { useMarket } from '@/features/customerBook/market'

const newPainPoint = (): PainPointRecord => ({ category: '', blockDesc: '', resolveCase: '' })

export const isEmptyItem = ({ category, blockDesc, resolveCase }: PainPointRecord) =>
  !category && !blockDesc && !resolveCase

/** What a pain point lacks, as the user is told it: with its position in the list, if it has one. */
export function missingInPainPoint(
  { category, blockDesc, resolveCase }: PainPointRecord,
  position: number | '' = '',
) {
  if (isEmpty(category)) return `请选择痛点堵点${position}分类`
  if (isEmpty(blockDesc)) return `请填写客户的痛点堵点${position}具体是什么`
  if (isEmpty(resolveCase)) return `请输入你对于客户痛点堵点${position}的解决方案是什么`
}

/** What hurts a customer's business: the list of a customer or a visit, which is edited in place. */
export function usePainPoints(host: () => { customerBlockList: PainPointRecord[] }) {
  const categories = useDictionary(useMarket().dictionarySource, 'BlockCategory')

  const addItem = () => void host().customerBlockList.push(newPainPoint())

  /** Says what a record lacks. A solved one can't be changed any more. */
  function validateItem(record: PainPointRecord, position: number) {
    const missing = record.hasResolved === 1 ? '' : missingInPainPoint(record, position)
    complain(missing)
    return !missing
  }
  return { categories, addItem, validateItem }
}
