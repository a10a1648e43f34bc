/*
 * Tests where a buyer ends up who leaves his name: at a store, in a region's pool, or refused
 * because somebody already calls him. The tests send the same `buyer` with small changes, then
 * look into `leads` and `regionalLeads` directly. To let him come back they first set his lead to
 * failed, closed, won or dealt with an update, which skips the steps that lead there. Except where
 * a test takes a demo buyer, they count on his phone being unknown at the start.
 */
import { expect, test } from 'vitest'
import { recommendChannel, saveEleShare, saveShare } from '@/api/digitalMarketing/recommend'
import { activationClue, stages, validateClue } from '@/api/digitalMarketing/leads'
import { checkClueByPhone, clueStatuses, knownPhone, manualImport } from '@/api/marketing/regionalLeadPool'
import { sendTogether } from '@/request/repeats'
import { mountPage } from '@/testing/page'
import { emptyRegion } from '@/utils/regions'
import { cast } from '@server/core/cast'
import { companyNamed } from '@server/marketing/companies'
import { regionalLeads } from '@server/marketing/leads/leads'
import { salesUnits } from '@server/marketing/salesOrganisation'
import { http, intercept, person, refused } from '@server/testing'
import { storeCast } from './cast'
import { modelNames } from './config'
import { callingDay } from './lead'
import { leads } from './records'

/**
 * City 3301 is served by store 1, while 1301 has no store, so changing the city alone sends him to
 * a store or to the pool.
 */
const buyer = {
  name: '高志远',
  phone: '13911110001',
  registrationCity: '3301',
  channelParent: recommendChannel,
}

// The columns are the city, the leads expected at stores and those expected in the pool.
test.each([
  ['3301', 1, 0],
  ['1301', 0, 1],
])('a buyer in %s waits at the store that serves it, or else in the pool', async (city, atStore, inPool) => {
  await saveShare({ ...buyer, registrationCity: city })
  expect(leads.all(one => one.phone === buyer.phone)).toHaveLength(atStore)
  // A regional lead is in the pool as long as no member has it.
  expect(regionalLeads.all(one => one.phone === buyer.phone && !one.memberId)).toHaveLength(inPool)
})

test('the name of a buyer has at most 30 characters', async () => {
  await refused(saveShare({ ...buyer, name: '高'.repeat(31) }), '姓名不能超过30个字符')
})

test('whom a store or a region calls, the other leaves alone until he has bought or was given up', async () => {
  const [consultant, seller] = [person(storeCast.secondConsultant), person(cast.northSalesperson)]
  const place = { registrationProvince: '13', registrationProvinceName: '', registrationCity: '1301' }
  const reported = { ...buyer, ...place, registrationCityName: '', channelParentName: '' }
  // Both answers are turned so that true means he may be added: the store reports success, while
  // the region reports whether the lead exists.
  const mayReport = async () => [
    (await consultant(validateClue, buyer)).success,
    !(await seller(checkClueByPhone, buyer)).clueExists,
  ]
  expect(await mayReport()).toEqual([true, true])
  await saveShare(buyer)
  expect(await mayReport()).toEqual([false, false])
  await refused(seller(manualImport, [reported]), knownPhone)
  const { id } = leads.only({ phone: buyer.phone })
  // The owner is needed because a consultant reaches only his own leads, and `stageBefore` because
  // taking a lead up returns it to that stage. So the refusal further down can only come from the
  // region's claim.
  leads.update(id, {
    stage: stages.failed,
    stageBefore: stages.firstCall,
    ownerId: storeCast.secondConsultant.memberId,
  })
  expect(await mayReport()).toEqual([true, true])
  await seller(manualImport, [reported])
  expect(await mayReport()).toEqual([false, false])
  // The region has him by now, so his failed lead must stay as it is, whether the consultant takes
  // it up or the buyer himself comes back.
  await refused(consultant(activationClue, { clueNumber: String(id) }), '客户高志远已由区域销售跟进')
  expect(await saveShare(buyer)).toMatchObject({ data: { success: false } })
})

test('a company that is recommended anew waits under the name of its contact, with its own and that of who recommends it', async () => {
  await saveShare({ ...buyer, registrationCity: '1301' })
  const { id } = regionalLeads.only({ phone: buyer.phone })
  // Closed first, so that the recommendation reopens this lead; the test reads the same id again
  // below.
  regionalLeads.update(id, { status: clueStatuses.closed })
  // The number comes from the company register, because `saveEleShare` refuses a name and number
  // that don't belong together.
  const { name, regNo: companyRegNo } = companyNamed('北岭砂石运输有限公司')!
  await saveEleShare({
    recommenderName: '钱卫东',
    recommenderPhone: '13705710022',
    customerInfo: {
      name,
      companyRegNo,
      contactName: buyer.name,
      phone: buyer.phone,
      predictBuyCarName: '',
      predictBuyCarId: '',
      locationInfo: { ...emptyRegion, city: '1301' },
    },
  })
  const { history, ...lead } = regionalLeads.get(id)!
  expect(lead).toMatchObject({ name: buyer.name, status: clueStatuses.waiting })
  // The newest entry stands first in the history. The company's name is found only there, as the
  // lead bears the contact's.
  expect(history[0].content).toBe(`由钱卫东（13705710022）推荐：${name}`)
})

// Runs once for a store's lead and once for a region's, which keep the wanted truck in different
// ways.
test.each(['3301', '1301'])(
  'a buyer in %s who comes back is called about the truck that he wants now',
  async city => {
    const first = { ...buyer, registrationCity: city, name: '高先生' }
    const [before, now] = Object.keys(modelNames)
    await saveShare({ ...first, intentionCarType: before })
    // Only one of the two loops finds a lead, depending on the city; the other does nothing.
    for (const { id } of leads.all(one => one.phone === buyer.phone))
      leads.update(id, { stage: stages.failed, stageBefore: stages.firstCall })
    for (const { id } of regionalLeads.all(one => one.phone === buyer.phone))
      regionalLeads.update(id, { status: clueStatuses.closed })
    await saveShare({ ...first, name: buyer.name, intentionCarType: now })
    const isHis = (one: { phone: string }) => one.phone === buyer.phone
    const { name } = leads.find(isHis) ?? regionalLeads.only({ phone: buyer.phone })
    const wanted = leads.find(isHis)?.intention.intentionCarType ?? regionalLeads.find(isHis)?.modelName
    // A store's lead holds the code of the truck and a region's its name, so either one of the new
    // truck will do.
    expect([name, [now, modelNames[now]].includes(wanted!)]).toEqual([buyer.name, true])
  },
)

// The expected lead is a function, so that `callingDay()` is worked out when the test runs and not
// when the table is built.
test.each<[string, string, () => object, inPool: number]>([
  ['is called today', '3301', () => ({ stage: stages.firstCall, nextCall: callingDay() }), 0],
  [
    'waits at the store of the city that he has moved to',
    '3201',
    () => ({
      storeId: '2',
      stage: stages.waiting,
      ownerId: undefined,
      place: { registrationCity: '3201' },
    }),
    0,
  ],
  ['waits in the pool when he has moved to where no store is', '1301', () => ({ stage: stages.failed }), 1],
])(
  'a buyer whom his store had given up and who comes back %s',
  async (_, registrationCity, atStore, inPool) => {
    await saveShare(buyer)
    const { id } = leads.only({ phone: buyer.phone })
    const { memberId: ownerId } = storeCast.secondConsultant
    leads.update(id, { ownerId, stage: stages.failed, stageBefore: stages.firstCall })
    const comesBack = () => saveShare({ ...buyer, registrationCity })
    expect(await comesBack()).toEqual({ data: { success: true } })
    // `toMatchObject` wants a key that is expected as undefined to exist. Putting `ownerId` in
    // first lets a lead match that has lost the key.
    expect({ ownerId: undefined, ...leads.get(id) }).toMatchObject(atStore())
    expect(regionalLeads.all(one => one.phone === buyer.phone && !one.memberId)).toHaveLength(inPool)
    // He is being called again by now, so a second try is refused like that of any known buyer.
    expect(await comesBack()).toMatchObject({ data: { success: false } })
  },
)

test('a buyer who has bought and comes back for another truck waits at the store again', async () => {
  const { phone } = leads.find(one => one.stage === stages.won)!
  const comesBack = () => saveShare({ ...buyer, phone })
  expect(await comesBack()).toEqual({ data: { success: true } })
  // The won lead stays as it is and a new one is added after it, since `takeUpAgain` looks only
  // for failed leads.
  expect(leads.all(one => one.phone === phone).map(one => one.stage)).toEqual([stages.won, stages.waiting])
  expect(await comesBack()).toMatchObject({ data: { success: false } })
})

test('a buyer who has bought from a sales region and comes back for another truck waits at the store', async () => {
  await saveShare({ ...buyer, registrationCity: '1301' })
  const { id } = regionalLeads.only({ phone: buyer.phone })
  // While the region still calls him even his own store refuses him; once the deal is marked as
  // done, it takes him.
  expect(await saveShare(buyer)).toMatchObject({ data: { success: false } })
  regionalLeads.update(id, { status: clueStatuses.dealt })
  expect(await saveShare(buyer)).toEqual({ data: { success: true } })
  expect(leads.only({ phone: buyer.phone }).storeId).toBe('1')
})

test.each(['16611110001', '19911110001'])('a buyer with the number %s can leave it', async phone => {
  expect(await saveShare({ ...buyer, phone })).toEqual({ data: { success: true } })
})

// City 1302 lies in the same region as 1301, so the seller keeps him. Store 2 serves 3201, but a
// closed regional lead is reopened before a new one would be added at a store, so he stays with a
// region.
test.each([
  ['with whoever had him', '1302', cast.northSalesperson.memberId, '河北省区'],
  ['in the pool of the region that he has moved to', '3201', undefined, '江苏省区'],
])('a buyer whose lead was closed waits again %s', async (_, registrationCity, memberId, region) => {
  await saveShare({ ...buyer, registrationCity: '1301' })
  const { id } = regionalLeads.only({ phone: buyer.phone })
  regionalLeads.update(id, { status: clueStatuses.closed, memberId: cast.northSalesperson.memberId })
  const comesBack = () => saveShare({ ...buyer, registrationCity })
  expect(await comesBack()).toEqual({ data: { success: true } })
  const lead = regionalLeads.get(id)!
  expect([lead.status, lead.memberId]).toEqual([clueStatuses.waiting, memberId])
  expect(salesUnits.get(lead.unitId)!.name).toBe(region)
  expect(await comesBack()).toMatchObject({ data: { success: false } })
})

test('a buyer who taps again after a lost answer is told of his success, not that he is known', async () => {
  let losses = 1
  // Lets the first call reach the server and fails only afterwards. The buyer's lead exists then,
  // but his page has seen an error.
  intercept(async (url, call) => {
    if (losses-- > 0) await http(url, call).then(() => Promise.reject(new TypeError('Failed to fetch')))
  })
  const { page } = await mountPage(() => null)
  const tap = () => sendTogether(page, () => saveShare(buyer))
  await expect(tap()).rejects.toBeTruthy()
  // Were the second tap handled as a new call, he would be refused as known, because the first one
  // has already added him. It has to get the first one's answer.
  expect(await tap()).toEqual({ data: { success: true } })
})

// A name of nothing but a blank counts as missing.
test.each([
  [{ name: ' ' }, '请输入您的姓名'],
  [{ phone: '12911110001' }, '请输入正确的手机号'],
])('%j is refused', (wrong, message) => refused(saveShare({ ...buyer, ...wrong }), message))
