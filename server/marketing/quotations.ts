import { branchHeads, salesForce } from '@/api/audience'
import * as api from '@/api/marketing/quotation'
import { collection } from '@server/core/database'
import { refuseUnless } from '@server/core/refusal'
import { isIn, serve, type Call } from '@server/core/serve'
import { listPriceOf } from './contracts/demo'
import { truckModels } from './dictionaries'
import { branches, unitOf } from './salesOrganisation'

const models = truckModels.map(({ modelCode, modelName }, index) => ({
  id: index + 1,
  carCode: modelCode,
  carName: modelName,
  powerType: /\d+kWh/.test(modelName) ? `磷酸铁锂 ${modelCode.slice(-3)}kWh` : '氢燃料电池 110kW',
  offer: listPriceOf(modelCode),
  lowPrice: listPriceOf(modelCode) - 50_000,
}))

/** The prices that people have set. `holderId` is a member, or a branch for its prices. */
const prices = collection<{ modelId: number; type: api.PriceType; holderId?: number; offer: number }>(
  'prices',
)

function modelWith(id?: number) {
  const model = models.find(one => one.id === id)
  refuseUnless(model, '请先选择车型')
  return model
}

const { own, ownLowest, branch, branchLowest } = api.priceTypes
const isPersonal = (type: api.PriceType) => type === own || type === ownLowest

function branchOf({ member }: Call) {
  const unit = unitOf(member.id)
  return unit?.parentId ?? unit?.id
}

/** The branch for which the caller sets prices. He himself may sell for another one. */
const headedBranch = ({ member }: Call) => branches().findLast(one => one.managerIds.includes(member.id))?.id

/** Who has a price of this type: the caller, or the branch. */
const holderOf = (type: api.PriceType, { member }: Call, branchId?: number) =>
  isPersonal(type) ? member.id : branchId

const findPrice = (modelId: number, type: api.PriceType, holderId?: number) =>
  prices.where('holderId', holderId).find(one => one.modelId === modelId && one.type === type)

/**
 * A model's prices for a member. A level without a price has that of the level above, and a minimum also raises prices
 * that were set before it.
 */
function pricesOf(id: number | undefined, call: Call, branchId = branchOf(call)) {
  const model = modelWith(id)
  const storedOffer = (type: api.PriceType) =>
    findPrice(model.id, type, holderOf(type, call, branchId))?.offer
  const companyLowPrice = storedOffer(branchLowest) ?? model.lowPrice
  const companyOffer = Math.max(storedOffer(branch) ?? model.offer, companyLowPrice)
  const personLowPrice = Math.max(storedOffer(ownLowest) ?? 0, companyLowPrice)
  const personOffer = Math.max(storedOffer(own) ?? companyOffer, personLowPrice)
  return { ofBranch: { ...model, companyOffer, companyLowPrice }, ofPerson: { personOffer, personLowPrice } }
}

serve(api.queryCarList, salesForce, () => models.map(({ id, carName }) => ({ id, carName })))

serve(api.queryCarOffer, salesForce, ({ id }) => {
  const { carCode, carName, powerType, offer } = modelWith(id)
  return { carCode, carName, powerType, offer }
})
serve(
  api.queryCompanyCarOffer,
  branchHeads,
  ({ id }, call) => pricesOf(id, call, headedBranch(call)).ofBranch,
)
serve(api.queryPersonCarOffer, salesForce, ({ id }, call) => {
  const { ofBranch, ofPerson } = pricesOf(id, call)
  return { ...ofBranch, ...ofPerson }
})

serve(api.judgeCarOffer, salesForce, ({ id, offer }, call) => ({
  offerJudge: Number(offer >= pricesOf(id, call).ofBranch.companyLowPrice),
}))

/** The levels whose minimums each type of price must keep. */
const levelsAbove = {
  [branchLowest]: ['公司'],
  [branch]: ['公司', '分公司'],
  [ownLowest]: ['分公司'],
  [own]: ['分公司', '个人'],
} as const

serve(api.modifyOffer, salesForce, ({ id, offer, type }, call) => {
  refuseUnless(isPersonal(type) || isIn(branchHeads, call), '您没有该操作的权限', 403)
  const branchId = isPersonal(type) ? branchOf(call) : headedBranch(call)
  const { ofBranch, ofPerson } = pricesOf(id, call, branchId)
  const least = { 公司: ofBranch.lowPrice, 分公司: ofBranch.companyLowPrice, 个人: ofPerson.personLowPrice }
  for (const level of levelsAbove[type])
    refuseUnless(offer >= least[level], `价格不能低于${level}最低价${least[level]}元`)
  const holderId = holderOf(type, call, branchId)
  prices.upsert(findPrice(ofBranch.id, type, holderId), { modelId: ofBranch.id, type, holderId, offer })
})
