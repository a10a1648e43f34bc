/**
 * Builds option lists for follow-up questions, where `pair` assigns 1 and 0, and `toReversed`
 * changes only their order.
 */
const pair = (yes: string, no: string) => [
  { label: yes, value: 1 },
  { label: no, value: 0 },
]
export const connectedOptions = pair('已接通', '未接通')
export const arriveOptions = pair('已到店', '未到店')
export const evaluationOptions = pair('满意', '不满意')
export const noYesOptions = pair('是', '否').toReversed()
export const callTypeOption = pair('个人手机', '外呼系统').toReversed()

/**
 * The name doubles as the id, so rewording an entry changes its id too.
 */
const named = (...names: string[]) => names.map(name => ({ id: name, name }))
export const purchaseTypeList = named('全款', '低息', '免息', '待定')
export const licensingWayList = named('个人户', '公司户', '待定')
export const resistancePointOptions = named(
  '质保政策',
  '服务网点',
  '挂靠上牌',
  '价格及金融方案',
  '发动机品牌',
  '油耗',
  '其他',
)
