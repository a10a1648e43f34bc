/*
 * Tests the flat visit endpoints from planning to completion, using the demo visits of one
 * salesperson. `demo` fetches a visit by status and version, and `edited` saves it with some
 * changes and reads it back. The tests cover the order of the steps, what a save may and may not
 * overwrite, who can change a visit, and how phone numbers are shown to a manager.
 */
import { beforeEach, expect, test } from 'vitest'
import type { FlatVisitRecord } from '@/api/flatVisits'
import { salesBook } from '@/api/marketing/crm'
import { salesVisitApi as api } from '@/api/marketing/visits'
import { visitTypes } from '@/api/visits'
import { cast } from '@server/core/cast'
import { setClock } from '@server/core/clock'
import { customerWith } from '@server/marketing/customerBook/customers'
import { makeResponsible } from '@server/marketing/customerBook/rights'
import { salesMarket } from '@server/marketing/salesCustomers'
import { salesVisits } from '@server/marketing/salesVisits'
import { person, refused } from '@server/testing'

/**
 * Chen is the visitor in these tests, Li a colleague who can't see his visits, and Zhou a manager
 * who can read but not change them.
 */
const [chen, li, zhou] = [cast.salesperson, cast.secondSalesperson, cast.provinceManager].map(person)

// Every test starts from the same moment, on which the expected times and intervals depend.
beforeEach(() => setClock('2026-12-16 10:00'))

/**
 * Flat visits have no version, so leaving out `version` finds one of them. The id is added because
 * the edit endpoint needs it in the record.
 */
async function demo(status: number, version?: number) {
  const { id } = salesVisits.visits.find(
    one =>
      one.memberId === cast.salesperson.memberId &&
      one.version === version &&
      one.status === status &&
      one.visitType === 1,
  )!
  return { ...(await chen(api.getVisitDetails, { id })), id }
}

/**
 * Sends the whole record as it was first read, as an open page does, so fields that changed in the
 * meantime go back with their old values.
 */
async function edited(visit: Awaited<ReturnType<typeof demo>>, changes: Partial<FlatVisitRecord>) {
  await chen(api.getVisitEdit, { ...visit, ...changes })
  return chen(api.getVisitDetails, { id: visit.id })
}

test('a flat visit is the record that the later pages read, and takes its steps in order', async () => {
  const visit = await demo(0)
  const { id } = visit
  // Before setting out, the save takes the plan and the departure. The start address 还没到 belongs
  // to a later step and must stay empty.
  await edited(visit, { address: '东门', departAddress: '公司', startAddress: '还没到' })
  await refused(chen(api.getVisitStart, { id }), '当前状态不能开始拜访')
  await chen(api.getVisitSetOut, { id })
  // After setting out, the plan and the departure are fixed. None of these three values may
  // replace what is stored, and the time remains that of setting out.
  await edited(visit, { visitDepartTime: '2026-12-16 18:00:00', departAddress: '别处', address: '别处' })
  expect(await chen(api.newVisitDetail, { id })).toMatchObject({
    status: 1,
    planAddress: { address: '东门' },
    departAddress: { address: '公司', actTime: expect.stringContaining('2026-12-16 10:0') },
    startAddress: { address: '' },
  })
  await chen(api.getVisitStart, { id })
  await refused(chen(api.getVisitFinsh, { id }), '请选择购车意愿')
  // An answer of 0 is enough to finish, but a missing answer isn't.
  await edited(visit, { buyWill: 0 })
  await chen(api.getVisitFinsh, { id })
  const daysSince = () => chen(api.getVisitInterval, { customerId: visit.customerId })
  expect(await daysSince()).toEqual({ interval: 0 })
  // Only 22 hours have passed, yet the interval is 1 because calendar days are counted.
  setClock('2026-12-17 08:00')
  expect(await daysSince()).toEqual({ interval: 1 })
})

test.each(['1', '2', '3', '4', '100'])(
  'an old visit is corrected to the purchase time %s, and its customer keeps his requirement',
  async predictBuyTime => {
    const visit = await demo(3)
    const requirements = async () =>
      (await chen(salesBook.companyDetail, { id: visit.customerId })).intentionResps
    const before = await requirements()
    expect(await edited(visit, { predictBuyTime })).toMatchObject({ predictBuyTime, buyWill: 1 })
    // The value -1 stands for a question left open, so the answer and the purchase time saved just
    // before must survive.
    expect(await edited(visit, { buyWill: -1 })).toMatchObject({ predictBuyTime, buyWill: 1 })
    expect(await requirements()).toEqual(before)
  },
)

test('a save leaves the number that was corrected while the visit lay open', async () => {
  const visit = await demo(0)
  const intervieweePhone = '13705705566'
  // Stands for a correction made elsewhere after the page was loaded. The following save still
  // carries the old number.
  salesVisits.visits.update(visit.id, { intervieweePhone })
  expect(await edited(visit, { planResult: '回访' })).toMatchObject({ planResult: '回访', intervieweePhone })
})

test('only its visitor changes a visit, and only a flat one that counts', async () => {
  const visit = await demo(2)
  await refused(li(api.getVisitDetails, { id: visit.id }), /拜访不存在/)
  // The manager finds the visit, so he gets a different refusal from the colleague above.
  await refused(zhou(api.getVisitEdit, visit), /只能操作自己的拜访/)
  await refused(edited(visit, { buyWill: 1 }), /请选择预计购车时间/)
  await refused(edited(await demo(4), {}), /不能修改/)
  for (const version of [1, 2, 3]) await refused(edited(await demo(0, version), {}), /新版本/)
})

test.each([
  ['of his region', cast.secondSalesperson, [chen, zhou]],
  ['of another region', cast.jiangsuSalesperson, []],
])('a flat visit can be ended after its customer has gone to a colleague %s', async (_, owner, readers) => {
  const visit = await demo(2)
  const { customerId } = visit
  makeResponsible(salesMarket, customerWith(salesMarket, customerId), owner.memberId)
  // These people may read the customer but not change him, so the list comes back empty instead of
  // being refused. Nobody is tried for the other region.
  for (const who of readers) expect(await who(api.getDecisionMaker, { customerId })).toEqual({ list: [] })
  // The visitor still gets the interval, although the customer now belongs to somebody else.
  expect(await chen(api.getVisitInterval, { customerId })).toMatchObject({ interval: expect.any(Number) })
  await edited(visit, { buyWill: 0 })
  await chen(api.getVisitFinsh, visit)
})

test('a manager reads his people’s visits without the customer’s whole number, unless he looks after him too', async () => {
  const phone = '13705705566'
  const { id: customerId } = await chen(salesBook.addCustomer, { customerCate: 3, name: '沈国强', phone })
  const id = await chen(api.newAddVisit, {
    visitType: visitTypes.phone,
    customerId,
    address: { address: '江南大道1号', actTime: '2026-12-16 11:00:00' },
    goalList: [],
    planResult: '回访',
    intervieweePhone: phone,
  })
  salesVisits.visits.update(id, { wechatNum: phone }) // many people's WeChat account is their phone number
  const pages = [api.getVisitDetails, api.newVisitDetail]
  const read = (who: typeof chen) => Promise.all(pages.map(of => who(of, { id })))
  const both = (number: string) => pages.map(() => ({ intervieweePhone: number, wechatNum: number }))
  expect(await read(chen)).toMatchObject(both(phone))
  expect(await read(zhou)).toMatchObject(both('137****5566'))
  // As an assistant the manager also looks after the customer, and the same two pages now show him
  // the whole number.
  await chen(salesBook.inviteAssistant, { id: customerId, accountId: zhou.member.id, accountName: '' })
  expect(await read(zhou)).toMatchObject(both(phone))
})
