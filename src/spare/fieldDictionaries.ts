import { computed } from 'vue'
import type { DictionarySource, DictItem } from '@/api/dictionary'
import { useDictionary } from '@/services/dictionaries'
import { textEntries } from '@/utils/dictionary'

/** The dictionary that names the codes of a visit's or a customer's field. */
const types: Record<string, string> = {
  intervieweePosition: 'customer_role',
  visitType: 'visit_type',
  nextVisitType: 'visit_type',
  predictBuyTime: 'predict_buy_time',
  predictBuyCarName: 'intentionTruck',
  level: 'customer_level',
  type: 'customer_type',
  orgTrade: 'org_trade',
  orgPeopleNum: 'org_people_num',
  orgSale: 'org_sale',
  role: 'customer_role',
  buyerRole: 'buyer_role',
  standpoint: 'standpoint',
  customerSource: 'customer_source',
  productCompetitiveness: 'product_competitiveness',
  serviceCompetitiveness: 'product_competitiveness',
  financialCompetitiveness: 'product_competitiveness',
  customerCompetitiveness: 'product_competitiveness',
  lineOperated: 'line_operated',
  overload: 'overload',
  paymentMethod: 'payment_method',
  workType: 'work_log_type',
}

/** Entries that records hold although no server lists them. */
const fixed: Record<string, DictItem[]> = {
  predictBuyTime: [{ dicCode: 100, dicValue: '待定' }],
  predictBuyCarName: [{ dicCode: 'MODEL20230711888', dicValue: '待定' }],
  source: [
    { dicCode: 'activity', dicValue: '活动' },
    { dicCode: 'visit', dicValue: '拜访' },
    { dicCode: 'customer', dicValue: '客户' },
  ],
  status: [
    { dicCode: 0, dicValue: '待拜访' },
    { dicCode: 1, dicValue: '已购车' },
    { dicCode: 2, dicValue: '已取消' },
  ],
  content: textEntries(['出差', '休假', '其它']),
  weightLightType: [
    { dicCode: 'isWeight', dicValue: '重卡需求' },
    { dicCode: 'isLight', dicValue: '轻卡需求' },
  ].map(entry => ({ ...entry, dicType: 'required_car_type', dicDesc: '需求车辆类型' })),
}

/** The entries that name the codes of a field: none for a field whose entries only its page knows. */
export function useFieldDictionary(source: DictionarySource, field: () => string) {
  const loaded = useDictionary(source, () => types[field()] ?? '')
  return computed(() => [...loaded.value, ...(fixed[field()] ?? [])])
}
