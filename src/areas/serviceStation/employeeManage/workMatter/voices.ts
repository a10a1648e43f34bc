import { codes } from '@/utils/codes'

export const soundTypes = codes([
  ['1', '交付周期类'],
  ['2', '评价反馈类'],
  ['3', '需求建议类'],
  ['4', '商业机会类'],
  ['5', '问题类'],
])
export const productTypes = codes([
  ['1', '燃油牵引车'],
  ['2', '电动牵引车'],
  ['3', '轻卡'],
])

/** What the customer's words of each type should contain, in the order of the guide. */
export const guidance: Record<string, string> = {
  问题类: '①产品序列号/配件单号 ②具体作业场景 ③问题现象描述（可提供照片）④客户具体诉求',
  交付周期类: '①产品序列号/订单标识信息 ②交付异常描述 ③时间节点证据（可提供照片）④客户交付诉求',
  商业机会类: '①产品型号/类别 ②计划需求台数/市场动态 ③计划购买时间 ④客户资金预算如何',
  需求建议类: '①产品型号/类别 ②现状痛点描述 ③竞品/行业方案对标（可提供照片）④具体改进建议',
  评价反馈类: '①评价对象类型 ②主观评价内容 ③具体评价事例（可提供照片）④后续改进期望',
}

export const loadFailure = '获取列表数据失败'
