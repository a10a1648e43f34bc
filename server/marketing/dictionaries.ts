/*
 * Fills the sales dictionaries, which turn stored codes into the texts shown, and offers label
 * groups and truck models for the demo data. Texts and optional remarks are merged into one table
 * per dictionary while the module loads, and the required fields of customer forms are added to
 * the same set as JSON. Other modules read it through `dictionary` and `textOf`, or copy tables
 * into a set of their own with tablesOf.
 */
import { mapValues } from 'es-toolkit'
import type { DictItem } from '@/api/dictionary'
import { dictionarySet, type DictionaryTable } from '@server/core/dictionaries'

/**
 * This table and the next each serve two dictionaries, one named in camel case and one with
 * underscores, so a change here shows in both.
 */
const level = { 1: 'S级', 2: 'A级', 3: 'B级', 4: 'C级' }
const kind = { 11: 'A类', 12: 'V类', 13: 'P类' }

/**
 * Code that needs a classification can use these names instead of bare numbers. They are also the
 * keys of the `classification` texts below, so number and text stay together.
 */
export const classifications = { strategic: 1, important: 2, ordinary: 3 }

/** The customer books' dictionaries, with the text of each code. Visits and lost orders add their own. */
const texts: Record<string, Record<string, string>> = {
  customerCate: { 1: '场景客户', 2: '车队客户', 3: '个人客户', 4: '汽贸客户' },
  customerType: kind,
  companyNature: {
    11: '中央企业',
    12: '中央企业下属公司',
    13: '上市公司',
    14: '上市公司下属公司',
    15: '省属国企',
    16: '市属国企',
    18: '区县国企',
    19: '合资企业',
    20: '外资企业',
    22: '集体企业',
    23: '民营企业',
  },
  orgTrade: {
    1: '全国前50',
    2: '省级前10',
    3: '省级前50',
    4: '市级前10',
    5: '市级前50',
    6: '其他客户',
  },
  orgSale: { 1: '100亿以上', 2: '50亿≤100亿', 3: '30亿≤50亿', 4: '30亿以下' },
  orgBuyNum: {
    1: '累计采购车辆100台以上',
    2: '累计采购车辆50台以上',
    3: '累计采购车辆20台以上',
    4: '累计采购车辆20台以下',
    5: '采购额5000万以上',
    6: '采购额3000万≤5000万',
    7: '采购额1000万≤3000万',
    8: '采购额1000万以下',
  },
  level,
  sceneType: { 1: '港口', 2: '矿山', 3: '钢厂', 4: '电厂', 5: '砂石骨料', 7: '城市渣土', 6: '其他' },
  customerSource: { 1: '自主开发', 2: '市场活动', 3: '老客户转介绍', 4: '400热线', 5: '线上线索', 6: '其他' },
  classification: {
    [classifications.strategic]: '战略客户',
    [classifications.important]: '重点客户',
    [classifications.ordinary]: '普通客户',
  },
  customerProperty: {
    10: '场景客户',
    20: '物流/车队',
    30: '散户',
    40: '终端大客户',
    50: '汽贸客户',
  },
  customerNature: { 1: '终端用户', 2: '经销商', 3: '融资租赁' },
  customerGrade: { 1: '核心', 2: '成长', 3: '观察' },
  deepActivity: { 1: '家庭拜访', 2: '聚餐', 3: '运动', 4: '旅行' },
  visit_type: {
    1: '线下拜访',
    2: '电话拜访',
    3: '客户事务工作',
    4: '内部事务工作',
    5: '陌拜',
    6: '线索拜访',
  },
  customer_role: { 1: '老板', 2: '总经理', 3: '采购负责人', 4: '车队长', 5: '司机' },
  carCate: { 1: '牵引车', 2: '自卸车', 3: '搅拌车', 4: '载货车', 5: '专用车' },
  carTeamNature: { 1: '自有车队', 2: '下属车队', 3: '外协车队' },
  decisionType: { 1: '决策者', 2: '影响者', 3: '使用者', 4: '采购执行者' },
  carTeamdecisionType: { 1: '车队老板', 2: '车队长', 3: '财务负责人', 4: '司机代表' },
  demandCloseReason: { 1: '已购车', 2: '丢单', 3: '需求取消', 4: '预算不足' },
  customer_no_demand_reason: { 1: '两年内无购车计划', 2: '车辆刚更新', 3: '业务收缩', 4: '转为外包运输' },
  BlockCategory: { 1: '运营成本', 2: '补能', 3: '车辆可靠性', 4: '金融方案', 5: '货源' },
  customer_level: level,
  customer_type: kind,
  org_trade: { 1: '港口运输', 2: '煤炭运输', 3: '砂石运输', 4: '快递快运', 5: '冷链运输' },
  org_people_num: { 1: '50人以下', 2: '50-200人', 3: '200-1000人', 4: '1000人以上' },
  org_sale: { 1: '1000万以下', 2: '1000万-1亿', 3: '1亿-10亿', 4: '10亿以上' },
  customer_source: { 1: '自主开发', 2: '转介绍', 4: '活动', 5: '其它' },
  line_operated: { 1: '港口短驳', 2: '城际干线', 3: '矿区倒短', 4: '城市配送' },
  overload: { 1: '是', 0: '否' },
  payment_method: { 1: '全款', 2: '按揭', 3: '融资租赁', 4: '以租代购' },
  product_competitiveness: { 1: '弱于', 2: '相当', 3: '强于' },
  buyer_role: { 1: '决策者', 2: '影响者', 3: '使用者' },
  standpoint: { 1: '支持', 2: '中立', 3: '反对' },
  predict_buy_time: { 1: '一个月内', 2: '三个月内', 3: '半年内', 4: '一年内' },
}

/**
 * Extra fields for single entries, by dictionary and code. A code takes effect only if `texts` has
 * it too, because the tables are built by going through `texts`.
 */
const remarks: Record<string, Record<string, Partial<DictItem>>> = {
  customerType: {
    11: { remark: '有发货过账' },
    12: { remark: '有丢单' },
    13: { remark: '潜在客户' },
  },
  customerCate: {
    1: { extCode1: '港口、矿山、钢厂等' },
    2: { extCode1: '运输公司、物流公司' },
    4: { extCode1: '经销、贸易' },
  },
}

/** The fields that a category of customers must have, in the form that the pages read. */
export const requires = (properties: string): DictionaryTable => ({
  1: JSON.stringify(properties.split(' ').map(property => ({ property, required: true }))),
})

export const salesDictionaries = dictionarySet('sales')

salesDictionaries.add(
  mapValues(texts, (entries, type): DictionaryTable =>
    Object.entries(entries).map(([code, text]) => [code, text, remarks[type]?.[code]]),
  ),
)
// Each of these has the single code 1, whose text is JSON. For 'name phone' it would be
// [{"property":"name","required":true},{"property":"phone","required":true}]. Names are split at
// single spaces, so a double space would add an empty property.
salesDictionaries.add({
  customerConfig_1: requires(
    'name orgNature orgTrade orgSale orgBuyNum customerSource customerType province-city-district address sceneType',
  ),
  customerConfig_2: requires('name orgNature customerSource customerType province-city-district address'),
  customerConfig_3: requires('name phone customerSource customerType province-city-district'),
  customerConfig_5: requires(
    'name phone orgNature customerSource customerType province-city-district address',
  ),
})

/**
 * Both functions are taken off the set and called alone, so they must not depend on `this`.
 */
export const { get: dictionary, textOf } = salesDictionaries

/** Copies dictionaries of one set for another. */
export const tablesOf = (dictionaries: typeof salesDictionaries, ...types: string[]) =>
  Object.fromEntries(
    types.map((type): [string, DictionaryTable] => [
      type,
      dictionaries.get(type)!.map(one => [one.dicCode, one.dicValue]),
    ]),
  )

/** Labels by category, with ids from `firstId` on. */
export const labelCategories = (firstId: number, labels: Record<string, string[]>) =>
  Object.entries(labels).map(([categoryName, names], category) => ({
    categoryId: firstId + category * 10,
    categoryName,
    childLabel: names.map((labelName, index) => ({
      labelId: firstId + category * 10 + index + 1,
      labelName,
    })),
  }))

/** The labels of customers. */
export const labelGroups = labelCategories(700, {
  合作意向: ['重点跟进', '已试驾', '近期换车', '关注电动化'],
  运营特点: ['短倒', '长途干线', '夜间作业', '自有充电站'],
  沟通偏好: ['微信沟通', '到访需预约', '价格敏感'],
})

/**
 * Categories are ten ids apart: the first is 800 with labels 801 to 803, the second 810 with
 * labels 811 to 813. A category can therefore hold nine labels, as a tenth would get the id of the
 * next category. Starting at 800 keeps these clear of the customer labels from 700 on.
 */
export const visitLabelGroups = labelCategories(800, {
  拜访结果: ['意向明确', '需要报价', '待二次拜访'],
  客户反馈: ['关注续航', '关注价格', '关注服务网点'],
})

export const truckModels = [
  ['KT6 纯电牵引车 423kWh', 'KT6-423'],
  ['KT6 纯电牵引车 600kWh', 'KT6-600'],
  ['KT8 换电牵引车 282kWh', 'KT8-282'],
  ['KD5 纯电自卸车 423kWh', 'KD5-423'],
  ['KM3 纯电搅拌车 350kWh', 'KM3-350'],
  ['KH9 氢燃料牵引车', 'KH9-110'],
].map(([modelName, modelCode]) => ({ modelName, modelCode }))
