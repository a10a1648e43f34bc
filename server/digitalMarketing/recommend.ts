/*
 * Turns buyers who leave their name on a public page, and companies that somebody recommends, into
 * leads. A buyer's old lead is taken up again if there is one to take up; otherwise he is refused
 * if somebody already calls him, and only then a new lead is made. It goes to the store that
 * serves his city, or to the region's pool where there is none. A recommended company skips the
 * stores and goes to its region.
 */
import { anybody } from '@/api/audience'
import {
  buyerChecks,
  campaignChannel,
  checkExist,
  companyChecks,
  getRecommendIntentionTruck,
  knownCompany,
  recommendChannel,
  lightCategory,
  recommendedCategory,
  saveEleShare,
  savePublicShare,
  saveShare,
  type RecommendedBuyer,
} from '@/api/digitalMarketing/recommend'
import { readAlike } from '@/utils/format'
import { now } from '@server/core/clock'
import { members } from '@server/core/people'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { companyNamed } from '@server/marketing/companies'
import { truckModels } from '@server/marketing/dictionaries'
import { addRegionalLead, isKnownPhone, reopenLead } from '@server/marketing/leads/leads'
import { salesMarket } from '@server/marketing/salesCustomers'
import { channelNameOf, modelNames } from './config'
import { blankLead } from './lead'
import { addLead, hasLead, takeUpAgain } from './records'
import { placeOfCity, storeServing } from './stores'

const comesBackText = '客户再次提交购车意向'

/** Makes a buyer who leaves his name a lead of the store that serves his city, or of the region's pool. */
function takeBuyer(buyer: RecommendedBuyer, channel: string) {
  refuseWrong(buyerChecks(buyer, '您的'))
  const { name, phone, registrationCity, intentionCarType = '', recommenderId } = buyer
  const place = placeOfCity(registrationCity)
  const store = storeServing(place.registrationCity)
  // An unknown code is dropped and the buyer still taken. `Object.hasOwn` also keeps out inherited
  // names such as `toString`, which a plain lookup would find.
  const model = Object.hasOwn(modelNames, intentionCarType) ? intentionCarType : undefined
  const recommender = members.get(recommenderId)
  const regionalLead = {
    name: name.trim(),
    regionCode: place.registrationCity,
    ...(model && { modelName: modelNames[model] }),
    ...(recommender && { reporterId: recommender.id }),
  }
  // This comes before a lead is added, or a buyer whose lead had failed would get a second one. A
  // store's lead is tried first, but only if a store serves his city, and `||` stops at the first
  // that is taken up.
  if (
    (store && takeUpAgain(phone, comesBackText, { name: name.trim(), place, intentionCarType: model })) ||
    reopenLead(phone, comesBackText, regionalLead)
  )
    return { data: { success: true } }
  // A buyer whom somebody already calls is refused. A region also refuses its own customers, but a store takes them.
  if (store ? hasLead(phone) : isKnownPhone(phone))
    return { data: { success: false, msg: '该手机号已提交过，请勿重复提交' } }
  // The name goes in untrimmed, as `addLead` trims it. Spreading the blank intention keeps its
  // other defaults beside the chosen truck.
  if (store)
    addLead({
      name,
      phone,
      place,
      channel,
      storeId: store.id,
      notes: recommender ? [{ at: now(), text: `由${recommender.name}推荐` }] : [],
      intention: { ...blankLead().intention, intentionCarType: model },
    })
  else addRegionalLead({ ...regionalLead, phone, channelName: channelNameOf(channel)! })
  return { data: { success: true } }
}

// A buyer leaves his name on the page behind a seller's QR code, or on a campaign's page, which is no seller's.
serve(saveShare, anybody, buyer => takeBuyer(buyer, recommendChannel))
// Without a `recommenderId` no seller is named as the source, even if the form sends one. A
// channel that has no name falls back to the campaign's.
serve(savePublicShare, anybody, buyer =>
  takeBuyer(
    { ...buyer, recommenderId: undefined },
    channelNameOf(buyer.channelParent) ? buyer.channelParent : campaignChannel,
  ),
)

/**
 * Compares with `readAlike` and not by equality, so a name needn't be typed exactly as it is
 * stored.
 */
const isCustomer = (name: string) => Boolean(salesMarket.customers.find(one => readAlike(one.name, name)))

serve(checkExist, anybody, ({ name }) => (isCustomer(name) ? 1 : 0))
serve(getRecommendIntentionTruck, anybody, () => [
  ...truckModels.map(one => ({ ...one, carCategory: recommendedCategory })),
  { modelName: 'KL2 纯电轻卡 100kWh', modelCode: 'KL2-100', carCategory: lightCategory },
])
serve(saveEleShare, anybody, form => {
  refuseWrong(companyChecks(form))
  const { name, companyRegNo, contactName, phone, predictBuyCarId, locationInfo } = form.customerInfo
  // An unknown company has no `regNo` to compare, so it is refused with the same words as a wrong
  // number.
  refuseUnless(companyNamed(name)?.regNo === companyRegNo, '查询不到企业名称')
  refuseUnless(!isCustomer(name), knownCompany)
  // The lead bears the contact's name, and the company's goes into the text below. A truck that
  // isn't in `truckModels` leaves `modelName` undefined, but doesn't stop the recommendation.
  const lead = {
    name: contactName,
    phone,
    channelName: channelNameOf(recommendChannel)!,
    modelName: truckModels.find(one => one.modelCode === predictBuyCarId)?.modelName,
    regionCode: locationInfo.city,
  }
  addRegionalLead(lead, `由${form.recommenderName}（${form.recommenderPhone}）推荐：${name}`)
  return 1
})
