/*
 * Holds the rules of the reward calculator's form, apart from its view. A form starts as
 * `blankDeal`, takes the `preselected` items, and is changed through `choose`, which keeps fields
 * that depend on each other consistent. `checksOf` lists what is still missing, and `requestOf`
 * turns the form into the request. What is asked and what is sent both depend on the product type,
 * which `isProduct` reads from the form.
 */
import { clone, pickBy } from 'es-toolkit'
import {
  listLabels,
  products,
  type Deal,
  type Reward,
  type RewardConfig,
  type RewardConfigItem,
  type RewardList,
} from '@/api/marketing/calculator'
import type { Check } from '@/utils/checks'
import { isEmpty, isNotEmpty, isSame } from '@/utils/form'
import { fixed, minus } from '@/utils/money'

export const questions = {
  repeatBuy: '是否复购',
  repeatCompanyBuy: '是否合资公司签单',
  vCustomer: '是否V类客户',
}

/**
 * A function, so that each form gets its own `chosen` object. `DealForm` is derived from the
 * result, which is why the nulls are widened here.
 */
export const blankDeal = () => ({
  chosen: {} as Partial<Record<RewardList, RewardConfigItem>>,
  rent: null as number | null,
  netPrice: null as number | null,
  saleNum: 1 as number | null,
  repeatBuy: '0',
  repeatCompanyBuy: '0',
  vCustomer: '0',
})
type DealForm = ReturnType<typeof blankDeal>

export const isProduct = (product: keyof typeof products, { chosen }: DealForm) =>
  isSame(chosen.productType?.configId, products[product])

/** Copies of the items that are chosen at first. The form writes into them. */
export const preselected = (config: RewardConfig): DealForm['chosen'] =>
  Object.fromEntries(
    Object.entries(config).map(([list, items]) => [
      list,
      clone(items?.findLast(item => item.defaultJudge === 1)),
    ]),
  )

/** The models on offer: those of the chosen category, or all during a search. */
export function offeredModels(
  { carType = [], minimumCommission }: RewardConfig,
  { chosen }: DealForm,
  hasSearched: boolean,
) {
  // The order matters: a search ignores the chosen category, and without a list of categories no
  // model is offered. With categories but none chosen, all models are.
  if (hasSearched) return carType
  if (!minimumCommission) return []
  return carType.filter(
    model => !chosen.minimumCommission || isSame(model.linkConfigId, chosen.minimumCommission.configId),
  )
}

/** Chooses an item. A model also sets its vehicle category. */
export function choose(
  form: DealForm,
  list: RewardList,
  item: RewardConfigItem,
  { minimumCommission = [] }: RewardConfig = {},
) {
  // A different category drops the model, which belonged to the former one. Choosing the same
  // category again keeps it.
  if (list === 'minimumCommission' && !isSame(item.configId, form.chosen[list]?.configId))
    form.chosen.carType = undefined
  // A search can find a model of another category, so the category follows the model. If none
  // matches, the present one stays.
  if (list === 'carType')
    form.chosen.minimumCommission =
      minimumCommission.find(one => isSame(one.configId, item.linkConfigId)) ?? form.chosen.minimumCommission
  form.chosen[list] = item
  // Has to come after the assignment above, since `isProduct` reads the new product type from the
  // form. A rental clears the net price, any other product the rent.
  if (list === 'productType') form[isProduct('rental', form) ? 'netPrice' : 'rent'] = null
}

/**
 * Each check pairs a condition that is true when something is wrong with its message. Amounts of 0
 * count as missing, like null.
 */
export function checksOf(form: DealForm): Check[] {
  const isNew = isProduct('newTruck', form)
  const isRental = isProduct('rental', form)
  const listed = (list: RewardList, isAsked = true): Check => [
    isAsked && !form.chosen[list],
    `请选择${listLabels[list]}`,
  ]
  return [
    listed('saleType'),
    listed('productType'),
    listed('minimumCommission', isNew),
    listed('carType', isNew),
    [isRental && !form.rent, '请输入单台租金'],
    [!isRental && !form.netPrice, '请输入单台合同净价'],
    [!form.saleNum, '请输入销售台数'],
    listed('payType'),
    ...Object.entries(questions).map(([field, label]): Check => [
      !form[field as keyof typeof questions],
      `请选择${label}`,
    ]),
    listed('clueAmount'),
  ]
}

export function requestOf(form: DealForm) {
  // The rest, `answers`, holds the yes/no questions. A field added to `blankDeal` would also end
  // up in it, and so in the request.
  const { chosen, rent, netPrice, saleNum, ...answers } = form
  const lists: RewardList[] = ['saleType', 'productType', 'payType', 'clueAmount']
  // Only a new truck sends its model and category, even if the form still holds them for another
  // product.
  if (isProduct('newTruck', form)) lists.push('carType', 'minimumCommission')
  const ids = Object.fromEntries(lists.map(list => [list, chosen[list]?.configId]))
  const deal: Deal = {
    ...ids,
    ...answers,
    rent: String(rent ?? ''),
    netPrice: String(netPrice ?? ''),
    saleNum: saleNum ?? 0,
  }
  return pickBy(deal, isNotEmpty) as Deal
}

export const isTooCheap = (reward: Reward) =>
  [reward.smallMinimumCommission, reward.smallMinimumCommission2, reward.smallZero].includes(1)

/**
 * Whole results show no decimals: 10000 - 8000 gives "2000", while 10000.5 - 8000.25 gives
 * "2000.25". If either amount is empty there is nothing to deduct, and dashes are shown.
 */
export function deductPolicyAmount({ feePolicyAmount, policyAmount }: Reward = {}) {
  if (isEmpty(feePolicyAmount) || isEmpty(policyAmount)) return '--'
  const deducted = minus(feePolicyAmount, policyAmount)
  return Number.isInteger(deducted) ? String(deducted) : fixed(deducted)
}
