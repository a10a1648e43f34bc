/*
 * Takes truck body applications through their two reviews, first of the form and then of the
 * photos, as a dealer and several reviewers. Each test picks a demo body by its status: 0 is sent
 * back, 1 under review, 3 waiting for photos, 4 and 5 the two steps of the photo review, and 7
 * closes the application. Decisions are made through the API or directly with `decideApproval`,
 * and the body is then read again to see what followed.
 */
import { expect, it } from 'vitest'
import * as api from '@/api/marketing/van'
import { auditPass, auditReject } from '@/api/workflow/audit'
import { logs } from '@/api/operationLog'
import { at, cast, orgs } from '@server/core/cast'
import { setClock } from '@server/core/clock'
import { demoPhoto } from '@server/core/files'
import { decideApproval, person, refused, todosOf } from '@server/testing'
import { bodies, everyVerdict } from './records'

const [lin, gao, liu, song] = [
  cast.serviceAdvisor,
  cast.factoryClerk,
  cast.headquarters,
  cast.salesAssistant,
].map(person)
const idAt = (flowOneStatus: number) => bodies.only({ flowOneStatus }).id
const read = (id: number, who = lin) => who(api.getApplyDetails, { id })

it('asks the chosen auditor alone, and takes neither status nor verdicts from a dealer', async () => {
  const id = idAt(0)
  // The dealer sends good verdicts and a later status along with his form. Neither may be stored:
  // the body goes to 1 and has no verdicts.
  await lin(api.resubmit, {
    ...(await read(id)),
    ...everyVerdict(1),
    flowOneStatus: 6,
    auditorUserId: String(cast.salesAssistant.userId),
  })
  const { flowOneId = 0, ...body } = await read(id, gao)
  expect(body).toMatchObject({ flowOneStatus: 1 })
  expect(body.othersStatus).toBeUndefined()
  // The clerk can read the application, but the dealer chose another auditor, so the decision
  // isn't his.
  await refused(gao(auditPass, { id: flowOneId, remark: '' }), 403)
  await song(auditPass, { id: flowOneId, remark: '' })
  await liu(auditReject, { id: flowOneId, remark: '' })
  expect(await read(id)).toMatchObject({ flowOneStatus: 0 })
})

it('returns new photos to the step that refused, without the verdicts of changed ones', async () => {
  const id = idAt(5)
  const reviewed = { ...(await read(id)), vinPhotoStatus: 2 }
  await refused(gao(api.rejectPhoto, reviewed), 403)
  await liu(api.rejectPhoto, { ...reviewed, remark: '反光' })
  expect(await read(id)).toMatchObject({ flowOneStatus: 3, vinPhotoStatus: 2, othersStatus: 1 })
  // The dealer marks his new photo as good himself. That verdict must be dropped, while the good
  // one of the unchanged photo stays.
  await lin(api.skipPhoto, { ...reviewed, vinPhoto: demoPhoto('新照片'), vinPhotoStatus: 1 })
  // This form still carries the id of the former photo request, so verdicts on the old photos
  // can't hit the new ones.
  await refused(liu(api.rejectPhoto, reviewed), '照片已重新提交，请重新审核')
  const again = await read(id)
  // The photos go straight back to step 5, where they were refused, and skip step 4.
  expect([again.flowOneStatus, again.vinPhotoStatus, again.othersStatus]).toEqual([5, undefined, 1])
  const { list } = await lin(logs, { busiId: id, busiType: api.bodyLogs.photos, pageNum: 1, pageSize: 50 })
  expect(list.map(one => one.operateContent)).toEqual([
    '提交上装照片',
    '上装照片审核通过',
    '上装照片复核驳回',
    '提交上装照片',
  ])
  expect(list[2].remark).toBe('车架号不通过；反光')
})

it('starts the review anew after a plain rejection', async () => {
  const id = idAt(5)
  // A rejection through the general workflow names no faulty photo. The verdicts are therefore
  // cleared, and the new photos start at step 4 and not at 5.
  await liu(auditReject, { id: (await read(id)).flowTwoId!, remark: '' })
  expect((await read(id)).othersStatus).toBeUndefined()
  await lin(api.subPhoto, await read(id))
  expect((await read(id)).flowOneStatus).toBe(4)
})

it('is read and decided by whoever gets it from a reviewer', async () => {
  const chen = person(cast.salesperson)
  const id = idAt(5)
  // He is neither of the dealer nor a reviewer. Only the transfer below lets him read the body,
  // and then decide on it.
  await refused(read(id, chen), 404)
  decideApproval(bodies.get(id)!.vin!, 'transfer', { targetDomainAccount: chen.member.domainAccount })
  const body = await read(id, chen)
  await chen(api.rejectPhoto, { ...body, vinPhotoStatus: 2, remark: '反光' })
  expect((await read(id)).flowOneStatus).toBe(3)
})

it('comes back with the reason, and is corrected and not applied for again', async () => {
  const { id, ...body } = bodies.only({ flowOneStatus: 1 })
  setClock('2030-03-01 08:00')
  decideApproval(body.vin!, 'reject', { comment: '铭牌月份不符' })
  const list = await todosOf(lin, body.vin!)
  expect(list).toMatchObject([
    { title: `上装申请被驳回：${body.vin}：铭牌月份不符`, submitTime: '2030-03-01 08:00' },
  ])
  expect((await read(id)).rejectedReason).toBe('铭牌月份不符')
  // A leading blank and small letters don't make it another truck, as the number is normalised
  // before it is compared.
  for (const vin of [body.vin!, ` ${body.vin!.toLowerCase()}`])
    await refused(lin(api.postApply, { ...body, vin }), '该车辆已有上装申请，请勿重复申请')
  const { id: earlier } = bodies.insert({ ...bodies.get(id)!, id: undefined }) // stored before second applications were refused
  const { vin } = bodies.find(
    one => one.orgId === body.orgId && one.vin !== body.vin && one.flowOneStatus !== 7,
  )!
  // Correcting an application must not turn it into a second one for a truck that already has an
  // open one.
  await refused(lin(api.resubmit, { ...body, id, vin }), '该车辆已有上装申请，请勿重复申请')
  // Both stand for the same truck, and each would block the other if the check also ran for an
  // unchanged number.
  for (const one of [id, earlier]) await lin(api.resubmit, { ...body, id: one })
  // Both have to be closed. One open application is enough to refuse the new one below.
  for (const one of [id, earlier]) bodies.update(one, { flowOneStatus: 7 })
  await lin(api.postApply, body)
})

it('takes no form that was opened before its last correction', async () => {
  const id = idAt(0)
  const old = await read(id)
  await lin(api.resubmit, { ...old, factoryName: '岚川专用车二厂' })
  // The body is back at status 0, just as when the old form was opened. Its status can't tell the
  // two apart, but the id of the request can.
  decideApproval(old.vin!, 'reject')
  await refused(lin(api.resubmit, old), '状态已变化，请核对后再操作')
  expect(await read(id)).toMatchObject({ flowOneStatus: 0, factoryName: '岚川专用车二厂' })
})

it("shows a dealer nobody else's", async () => {
  const id = idAt(3)
  bodies.update(id, { orgId: at(cast.stationManager, orgs.socialStation).orgId })
  await refused(read(id, person(cast.namesake)), 404)
})
