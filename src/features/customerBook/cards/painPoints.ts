import type { PainPointRecord } from '@/api/customerBook'
import { passes } from '@/kit/form/passes'
import { useDictionary } from '@/services/dictionaries'
import type { Check } from '@/utils/checks'
import { isEmpty } from '@/utils/form'
import { useMarket } from '@/features/customerBook/market'

const newPainPoint = (): PainPointRecord => ({ category: '', blockDesc: '', resolveCase: '' })

export const isEmptyItem = ({ category, blockDesc, resolveCase }: PainPointRecord) =>
  !category && !blockDesc && !resolveCase

/** The messages name the position in the list, if given. */
export const painPointChecks = (
  { category, blockDesc, resolveCase }: PainPointRecord,
  position: number | '' = '',
): Check[] => [
  [isEmpty(category), `请选择痛点堵点${position}分类`, `痛点堵点${position}痛点堵点分类`],
  [isEmpty(blockDesc), `请填写客户的痛点堵点${position}具体是什么`, `痛点堵点${position}详细说明`],
  [isEmpty(resolveCase), `请输入你对于客户痛点堵点${position}的解决方案是什么`],
]

/** For the pain points of a customer or a visit: adds new ones to the list, and checks them. */
export function usePainPoints(host: () => { customerBlockList: PainPointRecord[] }) {
  const categories = useDictionary(useMarket().dictionarySource, 'BlockCategory')

  const addItem = () => void host().customerBlockList.push(newPainPoint())

  /** Solved pain points always pass, since they can't be changed. */
  const validateItem = (record: PainPointRecord, position: number) =>
    record.hasResolved === 1 || passes(painPointChecks(record, position))
  return { categories, addItem, validateItem }
}
