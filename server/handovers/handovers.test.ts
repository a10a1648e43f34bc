/*
 * Plays the handover of a truck through the served operations, as the factory and as the partner
 * that receives it, from the first examination to the approved first start. Both persons are the
 * same member of the cast, signed in at two organisations, so what differs between them is the
 * organisation. Several tests take order 8101 from its first status, so each test needs fresh demo
 * data. Refusals are compared by their message, which tells which check has stopped the request.
 */
import dayjs from 'dayjs'
import { expect, test, vi } from 'vitest'
import { bootStatus, deskHandovers, stationHandovers as api, type FirstStart } from '@/api/handovers'
import { at, cast, orgs } from '@server/core/cast'
import { now, setClock, today } from '@server/core/clock'
import { demoPhoto } from '@server/core/files'
import { decideApproval, person, refused, todosOf } from '@server/testing'
import { truckWithVin, trucks } from '@server/trucks/trucks'
import { acceptances } from './acceptance'
import { bootOrders } from './bootOrders'

const factory = person(cast.headquarters)
const partner = person(at(cast.headquarters, orgs.abroad))
/**
 * The ids come from the order of the demo statuses: 8101 plus the position in that list, which is
 * 0, 1 and 7 here.
 */
const [atFactory, atPartner, cancelled] = [8101, 8102, 8108]

const passed = (...codes: string[]) => codes.map(itemCode => ({ itemCode, beQualified: 1 }))
const allPassed = passed('11', '12', '21', '31')
const neverArrived = '文件未上传成功，请删除后重新上传'
/**
 * The front group is the mandatory one, so this alone is enough for a submit.
 */
const picList = [{ attachCode: 'front', attachUrlList: [demoPhoto('车头')] }]

/**
 * The same pictures serve for both mandatory groups, as just the code of the group is replaced.
 * The changes are spread in last, so a test can override any field.
 */
const startOf = (id: number, changes: Partial<FirstStart> = {}, [photo] = picList) =>
  partner(api.submitBootOrder, {
    id,
    customName: 'Siam Freight',
    nationCode: '+66',
    customPhone: '812345678',
    startTime: today(),
    plate: 'KV-77',
    attachList: ['truckNameplates', 'salesNameplates'].map(attachCode => ({ ...photo, attachCode })),
    ...changes,
  })

// Type 10 is the factory's half and 20 the partner's. The first and fourth rows fail on the
// organisation, the others on the status. In the second row the partner is the right receiver, but
// the truck hasn't left the factory yet.
test.each([
  ['partner', atFactory, 10, '只有厂家可以进行出厂验收'],
  ['partner', atFactory, 20, '该验收单当前不能验收'],
  ['partner', cancelled, 20, '该验收单当前不能验收'],
  ['factory', atPartner, 20, '只有收车的服务商可以进行收车验收'],
  ['factory', atPartner, 10, '该验收单当前不能验收'],
] as const)('the %s may not save %i as half %i', async (who, id, busiType, message) => {
  // Items and photos are in order, so the refusal can come from nothing but the half that is asked
  // for.
  const saving = { factory, partner }[who](api.saveAcceptanceData, {
    id,
    busiType,
    itemList: allPassed,
    picList,
  })
  await refused(saving, message)
})

test('a save changes the results that it names, and a submit wants them all', async () => {
  const half = { id: atFactory, busiType: 10 }
  const submit = () => factory(deskHandovers.subMitAcceptanceData, half)
  // The two partial saves add up to the full checklist. Had the second one dropped the results of
  // the first, the next submit would still complain about unfinished items.
  await factory(deskHandovers.saveAcceptanceData, { ...half, itemList: passed('11', '12'), picList: [] })
  await refused(submit(), '有未完成项,请完成后再提交')
  await factory(deskHandovers.saveAcceptanceData, { ...half, itemList: passed('21', '31'), picList: [] })
  await refused(submit(), '请确认验收照片后再提交')
  // Sends photos without any items, which must leave all four results in place.
  await factory(deskHandovers.saveAcceptanceData, { ...half, itemList: [], picList })
  await submit()
  // The status 30 is the one in which the truck waits for the partner.
  expect(acceptances.get(atFactory)!.status).toBe(30)
})

test("a partner's to-do bears the time at which the factory has accepted its truck, or refused its first start", async () => {
  // Moves the clock on and returns the new time to the minute, which is why the tests look for it
  // within the submitTime and don't compare the whole.
  const later = (hours: number) => {
    const time = dayjs(now()).add(hours, 'hour').format('YYYY-MM-DD HH:mm')
    setClock(time)
    return time
  }
  const todo = async (condition: string) => (await todosOf(partner, condition))[0]
  const { vin, customerName = '' } = acceptances.get(atFactory)!
  const accept = async (who: typeof partner, busiType: number) => {
    await who(api.saveAcceptanceData, { id: atFactory, busiType, itemList: allPassed, picList })
    await who(api.subMitAcceptanceData, { id: atFactory, busiType })
  }
  // The clock moves 40 days before the factory accepts, so this time can't be mistaken for the
  // order's creation.
  const accepted = later(24 * 40)
  await accept(factory, 10)
  expect((await todo(vin)).submitTime).toContain(accepted)
  await accept(partner, 20)

  // The demo boot orders have other VINs, so exactly one order matches: the one that the
  // acceptance has just added.
  const { id, code, customName } = bootOrders.only({ vin })
  expect(customName).toBe(customerName)
  await startOf(id, { customName: customerName, plate: '' })
  // The refusal comes five hours after the start was sent, so the to-do has to take its time from
  // the refusal and not from the submit.
  const refusedAt = later(5)
  decideApproval(code, 'reject')
  expect((await todo(vin)).submitTime).toContain(refusedAt)
})

test('an item that fails says why, and holds up the acceptance', async () => {
  const half = { id: atFactory, busiType: 10 }
  const save = (exceptionDesc: string) =>
    factory(api.saveAcceptanceData, {
      ...half,
      itemList: [...allPassed.slice(1), { itemCode: '11', beQualified: 0, exceptionDesc }],
      picList,
    })
  // Spaces alone are no reason. With a real one, the failure can be saved, but it blocks the
  // submit although the other three items pass.
  await refused(save(' '), '请确认不合格项,异常说明内容')
  await save('左前灯不亮')
  await refused(factory(api.subMitAcceptanceData, half), '有不合格项，请整改后再提交')
})

test("a received truck waits in the partner's to-dos until its first start is sent", async () => {
  const { vin } = acceptances.get(atPartner)!
  const todos = async (who = partner, field: 'bizTypeDesc' | 'title' = 'bizTypeDesc') =>
    (await todosOf(who, vin)).map(one => one[field])
  // The factory has nothing to do for this truck while the partner has yet to receive it.
  expect([await todos(), await todos(factory)]).toEqual([['收车验收'], []])

  const receipt = { id: atPartner, busiType: 20, itemList: allPassed }
  // A picture that was never uploaded; both the acceptance and the first start have to refuse it.
  const lost = [{ ...picList[0], attachUrlList: ['lost.png'] }]
  await refused(partner(api.saveAcceptanceData, { ...receipt, picList: lost }), neverArrived)
  await partner(api.saveAcceptanceData, { ...receipt, picList })
  await partner(api.subMitAcceptanceData, { id: atPartner, busiType: 20 })
  expect(await todos()).toEqual(['交机单'])

  const { id, code } = bootOrders.only({ vin })
  await refused(startOf(id, { startTime: '2099-01-05' }), '开机日期不能晚于今天')
  await refused(startOf(id, {}, lost), neverArrived)
  // Sent without a plate; the second attempt below names one, and that is the plate the truck must
  // end up with.
  await startOf(id, { plate: '' })
  let time = Date.now()
  // Each reading of the clock is a second later than the last, so the refusal bears a later time
  // than the submit before it.
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => (time += 1000)) // a second passes meanwhile
  decideApproval(code, 'reject')
  clock.mockRestore()
  expect(await todos(partner, 'title')).toEqual([expect.stringContaining('被驳回')])
  await startOf(id)
  // The order is in approval again, so sending it once more is refused, and the partner has no
  // to-do left.
  await refused(startOf(id), '该交机单已提交')
  expect(await todos()).toEqual([])

  const chen = person(cast.salesperson)
  // The salesperson can't see the order until the request is transferred to him; from then on he
  // can read both the order and its two photo groups.
  await refused(chen(deskHandovers.getBootOrderDetail, { id }), '交机单不存在')
  decideApproval(code, 'transfer', { targetDomainAccount: chen.member.domainAccount })
  expect(await chen(deskHandovers.getBootOrderDetail, { id })).toMatchObject({ vin })
  expect(await chen(deskHandovers.getBootOrderAttch, { id, busiType: 14 })).toHaveLength(2)
  decideApproval(code)
  // The status 3 is the completed one. The plate has reached the truck through the approval.
  expect([bootOrders.get(id)!.status, truckWithVin(vin)!.plate]).toEqual([3, 'KV-77'])
})

test('a first start that names no plate leaves the one that is known', () => {
  const { id, vin, code } = bootOrders.find(one => one.status === bootStatus.inApproval)!
  // Clears the order's plate and gives the truck one of its own, so that the approval has a known
  // plate to keep.
  bootOrders.update(id, { plate: '' })
  trucks.update(truckWithVin(vin)!.id, { plate: 'KV-78' })
  decideApproval(code)
  expect(truckWithVin(vin)).toMatchObject({ plate: 'KV-78', deliveredOn: expect.any(String) })
})
