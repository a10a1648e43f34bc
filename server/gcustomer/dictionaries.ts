/*
 * Fills the 'international' dictionary set with the choices for customers and visits abroad, and
 * defines the label categories for both. The choices are code-to-text tables written out here,
 * lists of required fields per kind of customer, and tables taken by name from salesDictionaries.
 * The month plans and the visits later add tables of their own to the same set through add.
 */
import { dictionarySet } from '@server/core/dictionaries'
import { labelCategories, requires, salesDictionaries, tablesOf } from '@server/marketing/dictionaries'

export const internationalDictionaries = dictionarySet('international')

// The codes are what records store, so a text may change but a code must keep its meaning. They
// need not be consecutive: customerSource goes from 4 to 6. The form with rows is used for
// customerType because each of its entries carries a remark beside its text. Of the three
// customerConfig lists, only the third asks for a phone, and it leaves out the fields on trade,
// sales and purchases.
internationalDictionaries.add({
  customerCate: { 1: '场景客户', 2: '企业客户', 3: '个人客户', 4: '代理商' },
  customerType: [
    ['11', 'A类', { remark: '已成交' }],
    ['12', 'V类', { remark: '竞品客户' }],
    ['13', 'P类', { remark: '潜在客户' }],
  ],
  level: { 1: '战略', 2: '核心', 3: '重要', 4: '普通' },
  orgTrade: { 1: '全球前100或全国前10', 2: '地区及国家前30', 3: '地区及国家前50', 4: '其他行业客户' },
  orgSale: {
    1: '年营业额≥500亿元',
    2: '年营业额200亿-500亿元',
    3: '年营业额100亿-200亿元',
    4: '年营业额＜100亿元',
  },
  orgBuyNum: {
    1: '累计采购≥150台',
    2: '累计采购额≥1亿元',
    3: '单次意向≥100台',
    4: '累计采购100-150台',
    5: '累计采购额5000万-1亿元',
    6: '单次意向50-100台',
    7: '累计采购50-100台',
    8: '累计采购额3000万-5000万元',
    9: '单次意向30-50台',
    10: '其他一般客户',
    11: '累计采购额＜3000万元',
    12: '单次意向＜30台',
  },
  sceneType: { 1: '港口', 2: '矿山', 3: '油气田', 4: '基建工程', 5: '种植园', 6: '其他' },
  customerSource: { 1: '自主开发', 2: '海外展会', 3: '代理商推荐', 4: '官网询盘', 6: '其他' },
  classification: { 1: '中资企业', 2: '当地国企', 3: '当地民企', 4: '跨国企业' },
  visit_type: { 1: '线下拜访', 2: '电话拜访', 3: '客户事务工作', 4: '内部事务工作', 5: '陌拜' },
  customerConfig_1: requires(
    'name orgTrade orgSale orgBuyNum sceneType customerSource customerType classification province-city-district address',
  ),
  customerConfig_2: requires(
    'name orgTrade orgSale orgBuyNum customerSource customerType province-city-district address',
  ),
  customerConfig_3: requires('name phone customerSource customerType province-city-district'),
  ...tablesOf(
    salesDictionaries,
    'carCate',
    'carTeamNature',
    'decisionType',
    'carTeamdecisionType',
    'demandCloseReason',
    'customer_no_demand_reason',
    'BlockCategory',
    'line_operated',
    'overload',
    'payment_method',
    'product_competitiveness',
  ),
})

export const labels = {
  customer: labelCategories(2100, {
    合作阶段: ['样车试用', '投标中', '长期合作'],
    贸易特点: ['信用证付款', '右舵市场', '需本地组装', '关注配件供应'],
  }),
  visit: labelCategories(2150, { 拜访结果: ['意向明确', '需要报价', '邀请来华考察'] }),
}
