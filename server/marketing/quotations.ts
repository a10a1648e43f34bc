import { branchHeads, salesForce } from '@/api/audience'
import * as api from '@/api/marketing/quotation'
import { collection } from '@server/core/database'
import { Refusal, refuseUnless } from '@server/core/refusal'
import { isIn, serve, type Call } from '@server/core/serve'
import { listPriceOf } from './contracts/demo'
import { truckModels } from './dictionaries'
import { unitOf } from './salesOrganisation'

const models = truckModels.map(({ modelCode, modelName }, index) => ({
  id: index + 1,
  carCode: modelCode,
  carName: modelName,
  powerType: /\d+kWh/.test(modelName) ? `磷酸铁锂 ${modelCode.slice(-3)}kWh` : '氢燃料电池 110kW',
  offer: listPriceOf(modelCode),
  lowPrice: listPriceOf(modelCode) - 50_000,
}))

/** The prices that somebody has set. Their holder is a member or, for a branch's, that branch. */
const prices = collection<{ modelId: number; type: api.PriceType; holderId?: number; offer: number }>(
  'prices',
)

function modelWith(id?: number) {
  const model = models.find(one => one.id === id)
  refuseUnless(model, '请先选择车型')
  return model
}

const isPersonal = (type: api.PriceType) => type === api.priceTypes.own || type === api.priceTypes.ownLowest

function placeOf(modelId: number, type: api.PriceType, { member }: Call) {
  const unit = unitOf(member.id)
  const holderId = isPersonal(type) ? member.id : (unit?.parentId ?? unit?.id)
  const stored = prices.find(one => one.modelId === modelId && one.type === type && one.holderId === holderId)
  return { holderId, stored }
}

/** A level that has set no price has that of the level above, whose minimum also lifts what was set earlier. */
function pricesOf(id: number | undefined, call: Call) {
  const model = modelWith(id)
  const set = (type: api.PriceType) => placeOf(model.id, type, call).stored?.offer
  const { priceTypes } = api
  const branch = {
    ...model,
    companyOffer: set(priceTypes.branch) ?? model.offer,
    companyLowPrice: set(priceTypes.branchLowest) ?? model.lowPrice,
  }
  const own = {
    personOffer: Math.max(set(priceTypes.own) ?? branch.companyOffer, branch.companyLowPrice),
    personLowPrice: Math.max(set(priceTypes.ownLowest) ?? 0, branch.companyLowPrice),
  }
  return { branch, own }
}

serve(api.queryCarList, salesForce, () => models.map(({ id, carName }) => ({ id, carName })))

serve(api.queryCarOffer, salesForce, ({ id }) => {
  const { carCode, carName, powerType, offer } = modelWith(id)
  return { carCode, carName, powerType, offer }
})
serve(api.queryCompanyCarOffer, branchHeads, ({ id }, call) => pricesOf(id, call).branch)
serve(api.queryPersonCarOffer, salesForce, ({ id }, call) => {
  const { branch, own } = pricesOf(id, call)
  return { ...branch, ...own }
})

serve(api.judgeCarOffer, salesForce, ({ id, offer }) => ({
  offerJudge: Number(offer >= modelWith(id).lowPrice),
}))

serve(api.modifyOffer, salesForce, ({ id, offer, type }, call) => {
  if (!isPersonal(type) && !isIn(branchHeads, call)) throw new Refusal('您没有该操作的权限', 403, 403)
  const { branch } = pricesOf(id, call)
  const [level, least] = isPersonal(type) ? ['分公司', branch.companyLowPrice] : ['公司', branch.lowPrice]
  refuseUnless(offer >= least, `价格不能低于${level}最低价${least}元`)
  const { holderId, stored } = placeOf(branch.id, type, call)
  if (stored) prices.update(stored.id, { offer })
  else prices.insert({ modelId: branch.id, type, holderId, offer })
})
