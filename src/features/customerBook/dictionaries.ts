import { computed, shallowRef } from 'vue'
import type { Dictionaries, DictItem } from '@/api/dictionary'
import { askQuietly } from '@/services/ask'
import { useDictionaries } from '@/services/dictionaries'
import type { Market } from './market'

/** The dictionaries of a customer list by type, with the customer labels among them as `labels`. */
export function useListDictionaries({ api, dictionarySource }: Market<any>, types: string[]) {
  const dictionaries = useDictionaries(dictionarySource, types)
  const labels = shallowRef<DictItem[]>([])

  void askQuietly(async () => {
    const { list } = await api.getCustomerLabels({ labelType: 'customer' })
    labels.value = list
      .flatMap(group => group.childLabel ?? [])
      .map(one => ({ dicCode: one.labelId, dicValue: one.labelName }))
  }, '获取客户标签失败')

  return computed((): Dictionaries => ({ ...dictionaries.value, labels: labels.value }))
}
