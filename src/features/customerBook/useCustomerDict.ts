import { shallowRef, watch } from 'vue'
import type { DictItem } from '@/api/dictionary'
import { messageOf } from '@/api/operation'
import { toast } from '@/runtime/feedback'
import { latest } from '@/utils/latest'
import { useMarket } from './market'

/** The entries of a dictionary, on their way at once. Without a type there are none. */
export function useCustomerDict(type: () => string, failure: string) {
  const { api } = useMarket()
  const entries = shallowRef<DictItem[]>([])
  const last = latest()

  async function load(dictType: string) {
    try {
      await last(api.getCustomerDict({ dictType }), ({ list }) => (entries.value = list))
    } catch (error) {
      toast(messageOf(error, failure))
    }
  }
  watch(type, dictType => dictType && load(dictType), { immediate: true })
  return entries
}
