/*
 * Serves the choices of a reward calculator, the calculation itself and a form for opinions on it.
 * The calculation looks up the figure behind each choice, multiplies the factors into one rate,
 * and applies that to what the price exceeds the base price by. Deductions then turn the
 * commission into the reward. The same tables feed both the choices and the calculation, so an
 * entry added there is offered and reckoned with at once.
 */
import { mapValues } from 'es-toolkit'
import { salesForce } from '@/api/audience'
import {
  getCalculation,
  getConfig,
  listLabels,
  products,
  saveOpinion,
  type RewardList,
} from '@/api/marketing/calculator'
import { isSame } from '@/utils/form'
import { round } from '@/utils/money'
import { refuseUnless } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { typeNamed } from '@server/svcdesk/problemTypes'
import { takeReport } from '@server/svcdesk/workOrders'

/**
 * What the figure means depends on the list: a factor, a price, a share or a fee. The category is
 * set for truck models alone and holds an id from minimumCommission.
 */
type Choice = [id: number, name: string, figure: number, category?: number]

/** The first of each list is its default. Amounts are 元 for one truck. */
const lists: Record<RewardList, Choice[]> = {
  // A factor on the commission.
  saleType: [
    [1, '直销', 1],
    [2, '经销', 0.8],
  ],
  // The base price; that of a new truck is its model's.
  productType: [
    [1, '新车', 0],
    [2, '二手车', 150_000],
    [3, '挂车', 70_000],
    [5, '经营性租赁', 9000],
  ],
  minimumCommission: [
    [11, '牵引车', 1500],
    [12, '自卸车', 2000],
  ],
  carType: [
    [101, 'E350 充电版', 480_000, 11],
    [102, 'E440 换电版', 570_000, 11],
    [103, 'E600 长续航版', 700_000, 11],
    [104, 'D420 城建版', 610_000, 12],
  ],
  // The share of the commission that is deducted.
  payType: [
    [1, '全款', 0],
    [2, '按揭', 0.05],
    [3, '分期', 0.1],
  ],
  // A fee that is deducted.
  clueAmount: [
    [1, '公司线索', 500],
    [2, '自主开发', 0],
    [3, '客户转介绍', 800],
  ],
}

/** The salesperson's share of what lies above the base price. */
const share = 0.2
/** A rent counts for a year. */
const rentMonths = 12
/**
 * Applies to whatever is not a new truck, as just new trucks choose a category with its own
 * minimum.
 */
const usualMinimum = 500
/** The part of the commission that each "yes" adds or takes away. */
const bonuses = { repeatBuy: -0.1, repeatCompanyBuy: -0.2, vCustomer: 0.1 }

// The figures are skipped in the destructuring, so the client gets names and ids but no amounts.
serve(getConfig, salesForce, () =>
  mapValues(lists, (choices, paraCode) =>
    choices.map(([configId, configName, , linkConfigId], index) => ({
      configId,
      configName,
      paraCode,
      linkConfigId,
      defaultJudge: index ? 0 : 1,
    })),
  ),
)

serve(getCalculation, salesForce, deal => {
  function chosen(list: RewardList) {
    const choice = lists[list].find(([id]) => isSame(id, deal[list]))
    refuseUnless(choice, `请选择${listLabels[list]}`)
    return { id: choice[0], figure: choice[2], category: choice[3] }
  }
  const mode = chosen('saleType')
  const product = chosen('productType')
  // Ids are numbers in the lists, hence the conversion to text before the strict comparison.
  const [isNew, isRental] = [products.newTruck, products.rental].map(id => id === String(product.id))
  const category = isNew ? chosen('minimumCommission') : undefined
  const model = isNew ? chosen('carType') : undefined
  // For other products both sides are undefined, so the check passes.
  refuseUnless(model?.category === category?.id, '销售机型不属于所选车型大类')
  // A missing price becomes NaN, which fails the comparison below and is refused like zero.
  const price = Number(isRental ? deal.rent : deal.netPrice)
  refuseUnless(price > 0 && Number.isFinite(price), isRental ? '请输入单台租金' : '请输入单台合同净价')
  refuseUnless(Number.isInteger(deal.saleNum) && deal.saleNum > 0, '请输入销售台数')
  const keptShare = 1 - chosen('payType').figure
  const leadFee = chosen('clueAmount').figure

  const questions = Object.keys(bonuses) as (keyof typeof bonuses)[]
  // The parts are added, not multiplied: three times "yes" gives 1 − 0.1 − 0.2 + 0.1 = 0.8.
  const factor = questions.reduce(
    (sum, question) => sum + (deal[question] === '1' ? bonuses[question] : 0),
    1,
  )
  const rate = share * mode.figure * factor * (isRental ? rentMonths : 1)
  const basePrice = (model ?? product).figure
  const minimum = category?.figure ?? usualMinimum
  // Negative when the price lies below the base price. It is not raised to zero, so that smallZero
  // can tell.
  const commission = round((price - basePrice) * rate)
  const reward = round(commission * keptShare - leadFee)
  // The flags judge one truck, the amounts cover all of them. The suggested price solves the
  // reward for the minimum and is rounded up so as not to fall short: with a base of 480,000, a
  // minimum of 1,500, a fee of 500, a kept share of 0.95 and a rate of 0.128 it is 496,448. For a
  // rental it is a monthly rent.
  return {
    feePolicyAmount: round(commission * deal.saleNum),
    policyAmount: round(reward * deal.saleNum),
    smallMinimumCommission: +(commission < minimum),
    smallMinimumCommission2: +(reward < minimum),
    smallZero: +(reward < 0),
    suggestPrice: Math.ceil(basePrice + (minimum + leadFee) / keptShare / rate),
  }
})

serve(saveOpinion, salesForce, ({ opinion }, call) => {
  refuseUnless(opinion.trim(), '请输入意见反馈')
  takeReport(call, { content: `提奖计算器：${opinion.trim()}`, issueTypeId: typeNamed('优化体验')! })
  return { data: '提交意见反馈成功' }
})
