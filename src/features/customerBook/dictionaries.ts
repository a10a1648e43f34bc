import { ref } from 'vue'
import type { DictItem } from '@/api/dictionary'
import { storage } from '@/device/storage'
import { askQuietly } from '@/services/ask'
import type { Market } from './market'

/** The dictionaries that the list keeps for other pages, by their storage keys. */
const kept = {
  customerLevel: 'customer_level',
  customerType: 'customer_type',
  orgTrade: 'org_trade',
  orgPeopleNum: 'org_people_num',
  orgSale: 'org_sale',
  customerRole: 'customer_role',
  customerSource: 'customer_source',
  lineOperated: 'line_operated',
  overload: 'overload',
  paymentMethod: 'payment_method',
  productCompetitiveness: 'product_competitiveness',
  buyerRole: 'buyer_role',
  standpoint: 'standpoint',
}

/** Of the sources only these can be chosen by hand. */
const offered = (key: string) => (entry: DictItem) =>
  key !== 'customerSource' || ['活动', '其它'].includes(entry.dicValue)

/** The dictionaries of a customer list by type, with the customer labels among them as `labels`. */
export function useDictionaries({ api, storageKey }: Pick<Market, 'api' | 'storageKey'>, types: string[]) {
  const dictionaries = ref<Record<string, DictItem[]>>({})

  async function loadDictionaries() {
    const dictTypeList = [...types, ...Object.values(kept)].join()
    const answer = await askQuietly(() => api.queryByDictTypeList({ dictTypeList }))
    if (!answer) return
    Object.assign(dictionaries.value, answer)
    for (const [key, type] of Object.entries(kept))
      storage.set(storageKey(key), (answer[type] ?? []).filter(offered(key)))
  }

  async function loadLabels() {
    const answer = await askQuietly(
      () => api.getCustomerLabels({ labelType: 'customer' }),
      '获取客户标签失败',
    )
    const labels = answer?.list.flatMap(group => group.childLabel ?? []) ?? []
    dictionaries.value.labels = labels.map(one => ({ dicCode: one.labelId, dicValue: one.labelName }))
  }

  void loadDictionaries()
  void loadLabels()
  return dictionaries
}
