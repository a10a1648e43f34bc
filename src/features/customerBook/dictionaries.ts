import { computed } from 'vue'
import type { Dictionaries } from '@/api/dictionary'
import { useRecord } from '@/kit/page/useRecord'
import { useDictionaries } from '@/services/dictionaries'
import type { SomeMarket } from './market'

/** The dictionaries of a customer list by type, with the customer labels among them as `labels`. */
export function useListDictionaries({ api, dictionarySource }: SomeMarket, types: string[]) {
  const dictionaries = useDictionaries(dictionarySource, types)
  const labels = useRecord(
    async () =>
      (await api.getCustomerLabels({ labelType: 'customer' })).list
        .flatMap(group => group.childLabel ?? [])
        .map(one => ({ dicCode: one.labelId, dicValue: one.labelName })),
    { failed: '获取客户标签失败' },
  )

  return computed((): Dictionaries => ({ ...dictionaries.value, labels: labels.data ?? [] }))
}
