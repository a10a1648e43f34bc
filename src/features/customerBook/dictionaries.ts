import { computed } from 'vue'
import type { Dictionaries } from '@/api/dictionary'
import { useDictionaries, useDictionary } from '@/services/dictionaries'
import type { SomeMarket } from './market'

/** The dictionaries of a customer list by type, with the customer labels among them as `labels`. */
export function useListDictionaries({ dictionarySource }: SomeMarket, types: string[]) {
  const dictionaries = useDictionaries(dictionarySource, types)
  const labels = useDictionary(dictionarySource, 'labels', '获取客户标签失败')
  return computed((): Dictionaries => ({ ...dictionaries.value, labels: labels.value }))
}
