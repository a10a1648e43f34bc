/*
 * Registers the texts behind the codes that applications store, and reads them back for this
 * folder. The short names used here get a common prefix both on registering and on reading.
 */
import { costStandard, government } from '@/api/marketing/inspectionRules'
import { dmsDictionaries, type DictionaryTable } from '@server/core/dictionaries'
import { salesDictionaries, truckModels } from '@server/marketing/dictionaries'

/** A dictionary whose codes are numbers from 1 on. */
const numbered = (...texts: string[]): DictionaryTable => texts.map((text, index) => [index + 1, text])
const prefix = 'back_company_inspection_'

/**
 * A code is the position of its text, and stored applications hold codes. A new text therefore
 * belongs at the end: put before 用餐, it would turn the stored code 3 into something else.
 * decision_type and budget_item take their order from other lists, which are bound in the same
 * way.
 */
const tables = {
  arrival_station: numbered('火车', '高铁', '飞机', '自驾'),
  decision_type: numbered(...salesDictionaries.get('decisionType')!.map(one => one.dicValue)),
  hotel: numbered('澄湾商务酒店', '临港假日酒店', '澄湾国际酒店', '枫屿会馆'),
  restaurant: numbered('望湖楼', '澄湾渔港', '江南小院'),
  activity_type: numbered('城市观光', '运营场景考察', '文体活动', '其他'),
  status: { 100: '草稿', 200: '待审批', 300: '已驳回', 400: '已通过', 500: '已撤回' },
  visit_type: numbered('订单类', '考察类'),
  itinerary_type: numbered('到达澄湾', '酒店住宿', '用餐', '园区用餐', '参观', '座谈交流', '后续行程'),
  budget_item: numbered(...costStandard.map(one => one.item)),
  reception_fee_level: numbered('企业客户', government, '行业协会', '合作伙伴'),
  // The grades of each type, from the highest reception level down.
  reception_fee_level_detail_1: numbered('董事长', '总经理', '部门负责人', '其他人员'),
  reception_fee_level_detail_2: numbered('省部级', '厅局级', '县处级', '其他人员'),
  reception_fee_level_detail_3: numbered('会长', '副会长', '秘书长', '其他人员'),
  reception_fee_level_detail_4: numbered('战略伙伴', '核心伙伴', '一般伙伴', '其他人员'),
  reception_visit_item: numbered('展厅', '总装车间', '换电站', '加氢站'),
}

// vehicle_model has no prefix, so entriesOf and textOf don't reach it.
dmsDictionaries.add({
  ...Object.fromEntries(Object.entries(tables).map(([name, table]) => [prefix + name, table])),
  vehicle_model: truckModels.map(({ modelCode, modelName }) => [modelCode, modelName]),
})

export const entriesOf = (name: keyof typeof tables) => dmsDictionaries.get(prefix + name)!
/**
 * An unknown code gives ''.
 */
export const textOf = (name: string, code: unknown) => dmsDictionaries.textOf(prefix + name, code) ?? ''
