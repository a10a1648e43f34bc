/*
 * Defines the code tables of the tenant side, and the label categories for its customers and
 * visits. The import without names runs a module for its effects alone, before the tables here are
 * built. Tables that don't differ from those of sales are taken over by name. Demo data and the
 * checks of receptions and cold visits use these codes, so a code removed here can make them
 * invalid.
 */
import { dictionarySet } from '@server/core/dictionaries'
import { labelCategories, requires, salesDictionaries, tablesOf } from '@server/marketing/dictionaries'
import '@server/marketing/salesVisits'

export const tenantDictionaries = dictionarySet('tenant')

// A table is a map from code to label, a list of entries where a remark is needed, or the required
// fields of a form as one text. The number after customerConfig_ is a code of customerCate, so a
// new category needs a table of its own. Whole-number keys of an object are walked in ascending
// order however they are written: orgPro gives 15 before 16. The goals in demoVisits repeat labels
// of the visit goal tables word for word.
tenantDictionaries.add({
  customerCate: { 1: '场景客户', 2: '车队客户', 3: '个人客户', 5: '政府客户' },
  customerType: [
    ['11', 'A类', { remark: '已成交' }],
    ['12', 'V类', { remark: '曾流失' }],
    ['13', 'P类', { remark: '潜在客户' }],
  ],
  level: { 1: '一级', 2: '二级', 3: '三级', 4: '四级' },
  orgPro: { 11: '国央企', 13: '上市公司', 14: '小巨人', 16: '专精特新', 15: '高新技术', 17: '其他' },
  orgTrade: { 1: '行业龙头', 2: '区域领先', 3: '成长型企业', 4: '初创企业' },
  orgSale: { 1: '营业额1亿以上', 2: '1亿-5000万', 3: '5000万-1000万', 4: '1000万以下' },
  orgBuyNum: { 1: '1000万以上', 2: '500万-1000万', 3: '100万-500万', 4: '100万以下' },
  industriesClass: { 1: '装备制造', 2: '新能源', 3: '物流仓储', 4: '信息技术', 5: '商贸服务', 6: '其他' },
  industryMatch: { 1: '主导产业', 2: '配套产业', 3: '非相关产业' },
  classification: { 1: '战略客户', 2: '重点客户', 3: '普通客户' },
  sceneType: { 1: '研发办公', 2: '生产制造', 3: '仓储配送', 4: '门店经营', 6: '其他' },
  customerSource: {
    1: '自然到访',
    2: '电话咨询',
    3: '中介推荐',
    4: '政府推荐',
    5: '线上推广',
    6: '陌拜开发',
  },
  customerConfig_1: requires(
    'name orgNature orgSale customerSource customerType province-city-district address',
  ),
  customerConfig_2: requires('name customerSource customerType province-city-district address'),
  customerConfig_3: requires('name phone customerSource customerType province-city-district'),
  customerConfig_5: requires('name concatName phone province-city-district address'),
  decisionType: { 1: '决策者', 2: '影响者', 3: '使用者', 4: '经办人' },
  carTeamdecisionType: { 1: '负责人', 2: '分管领导', 3: '财务负责人', 4: '经办人' },
  BlockCategory: { 1: '租金成本', 2: '场地条件', 3: '政策扶持', 4: '交通配套', 5: '用工招聘' },

  demandCurrentUse: { 1: '厂房', 2: '仓库', 3: '办公', 4: '公寓', 7: '商业' },
  projectName: { 1: '滨江智造园', 2: '澄湾物流港', 3: '岚川科创中心' },
  demandPriceUnit: { 1: '元/㎡/天', 2: '元/㎡/月', 3: '元/㎡' },
  demandType: { 1: '租赁', 2: '购买', 3: '先租后买' },
  levelOfInterest: { 1: '高', 2: '中', 3: '低' },
  receiptionCustomer: { 1: '首次接待', 2: '再次接待' },

  visit_type: { 1: '线下拜访', 2: '电话拜访', 3: '客户事务工作', 4: '内部事务工作', 5: '陌拜' },
  visitGoalOffline: {
    1: '了解选址需求',
    2: '推介园区项目',
    3: '邀约看房',
    4: '洽谈租金',
    5: '客情维护',
    6: '其他',
  },
  visitGoalCustomerTransactionWork: { 1: '合同签订', 2: '入驻交接', 3: '租金催收', 4: '其他' },
  visitGoalInnerTransactionWork: { 1: '内部会议', 2: '招商培训', 3: '推介活动', 4: '其他' },
  demandCloseReason: { 1: '已签约', 2: '选择了其他供应商', 3: '需求取消' },
  customer_role: { 1: '老板', 2: '总经理', 3: '行政负责人', 4: '财务负责人', 5: '经办人' },
  ...tablesOf(
    salesDictionaries,
    'deepActivity',
    'visitGoalStranger',
    'visit_option',
    'reportDailyExpenseType',
    'travel_expenses',
    'inspection_fee',
    'predict_buy_time',
    'visitBukaType',
    'visit_pending_status',
  ),
})

/**
 * Demo customers take the first none, one or two customer categories by position, so a third
 * category would not show up among them.
 */
export const labels = {
  customer: labelCategories(2200, {
    洽谈阶段: ['已看房', '比价中', '待签约'],
    场地要求: ['需要行车', '大电量', '独栋', '近地铁'],
  }),
  visit: labelCategories(2250, { 拜访结果: ['意向明确', '需要报价', '约定看房'] }),
}
