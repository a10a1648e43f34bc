import { expect, it } from 'vitest'
import * as api from '@/api/marketing/van'
import { auditReject } from '@/api/workflow/audit'
import { shownToast } from '@/runtime/feedback'
import PhotoGrid from '@/kit/media/PhotoGrid.vue'
import { endApp, mountPage, startAnew, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { demoPhoto } from '@server/core/files'
import { openTasks } from '@server/core/approvalFlow'
import { approvals, decide } from '@server/core/approvals'
import { members } from '@server/core/people'
import { bodies } from '@server/marketing/truckBodies/records'
import { demoVin } from '@server/trucks/trucks'
import { intercept, loseAnswer, person, signInAs } from '@server/testing'
import Apply from './apply.vue'

it('offers no step that has been taken elsewhere meanwhile', async () => {
  await signInAs(cast.headquarters)
  const { id } = bodies.only({ flowOneStatus: 5 })
  const page = await mountPage(Apply, { id: String(id) })
  const buttons = () => page.findAll('.action-bar button')
  await expect.poll(() => buttons().length).toBeGreaterThan(1)

  const { flowTwoId } = await api.getApplyDetails({ id })
  await person(cast.headquarters)(auditReject, { id: flowTwoId!, remark: '' })
  await buttons()
    .find(one => one.text() === '驳回')!
    .trigger('click')
  await page.tap('确定')
  await expect.poll(() => buttons()).toHaveLength(0)
  expect(shownToast.value?.message).toBeTruthy()
})

it.each([
  [undefined, '销售助理'],
  [String(cast.headquarters.userId), ''],
])('names nobody else as the reviewer while the names are missing: %s', async (auditorUserId, text) => {
  await signInAs(cast.headquarters)
  const { id } = bodies.only({ flowOneStatus: 5 })
  bodies.update(id, { auditorUserId })
  intercept((url, { body }) => {
    if (`${url} ${body}`.includes('truck_load_auditor')) return new Response('{}', { status: 500 })
  })
  const page = await mountPage(Apply, { id: String(id) })
  await expect.poll(() => page.row('审核人').text()).toBe(`审核人${text}`)
})

it('refuses no photos that the dealer has renewed since, and shows them', async () => {
  await signInAs(cast.headquarters)
  const { id } = bodies.only({ flowOneStatus: 5 })
  const page = await mountPage(Apply, { id: String(id) })
  await page.get('textarea').setValue('反光')

  const reviewed = await api.getApplyDetails({ id })
  await person(cast.headquarters)(api.rejectPhoto, { ...reviewed, vinPhotoStatus: 2 })
  await person(cast.serviceAdvisor)(api.subPhoto, { ...reviewed, vinPhoto: demoPhoto('新照片') })
  await page.tap('驳回照片')
  await page.tap('确定')
  expect(shownToast.value?.message).toContain('照片已重新提交')
  expect(bodies.get(id)!.flowOneStatus).toBe(5)
  await expect.poll(() => page.html()).toContain(demoPhoto('新照片'))
})

it('offers a dealer who looks again to renew the photos that were refused meanwhile', async () => {
  await signInAs(cast.serviceAdvisor)
  const { id } = bodies.only({ flowOneStatus: 5 })
  const page = await mountPage(Apply, { id: String(id) })
  const buttons = () => page.findAll('.action-bar button')
  await page.shows('车辆照片')
  expect(buttons()).toHaveLength(0)
  await page.get('.fold').trigger('click')
  await switchApps()
  expect(page.text()).not.toContain('车辆VIN码：') // which stands for what is folded
  await switchApps(async () => {
    const reviewer = person(cast.headquarters)
    await reviewer(api.rejectPhoto, { ...(await reviewer(api.getApplyDetails, { id })), vinPhotoStatus: 2 })
  })
  await expect.poll(buttons).not.toHaveLength(0)
})

it('takes the remark as it was corrected after a lost answer', async () => {
  await signInAs(cast.headquarters)
  const { id, flowTwoId } = bodies.only({ flowOneStatus: 5 })
  const page = await mountPage(Apply, { id: String(id) })
  loseAnswer(/audit.*reject/)
  for (const [remark, told] of [
    ['反广', '网络超时'],
    ['反光', '操作成功'],
  ]) {
    await page.get('textarea').setValue(remark)
    await page.tap('驳回')
    await page.tap('确定')
    await expect.poll(() => shownToast.value?.message).toBe(told)
  }
  expect(approvals.get(flowTwoId)!.log.at(-1)!.comment).toBe('反光')
})

it('keeps what is corrected after a lost answer, also where that is refused at first', async () => {
  await signInAs(cast.serviceAdvisor)
  const { id, vin } = bodies.only({ flowOneStatus: 0 })
  const page = await mountPage(Apply, { id: String(id) })
  const enter = async (label: string, text: string) => {
    await page.row(label).get('input').setValue(text)
    await page.tap('提交申请')
  }
  loseAnswer(/resubmit/)
  await enter('货箱厂名称', '岚川宏达')
  await page.shows('网络超时')
  await enter('车辆VIN码', bodies.only({ flowOneStatus: 5 }).vin!)
  await page.shows('该车辆已有上装申请')
  await page.row('车辆VIN码').get('input').setValue(vin)
  await enter('货箱厂名称', '岚川宏达专用车厂')
  await page.shows('申请成功')
  expect(bodies.get(id)).toMatchObject({ vin, factoryName: '岚川宏达专用车厂', flowOneStatus: 1 })
})

it('decides one step, though the remark was corrected after a lost answer and the next step is his too', async () => {
  await signInAs(cast.headquarters)
  const { id, flowOneId } = bodies.only({ flowOneStatus: 1 })
  const [{ account }] = openTasks(approvals.get(flowOneId)!)
  const targetDomainAccount = members.get(cast.headquarters.memberId)!.domainAccount
  decide(flowOneId!, account, 'transfer', { targetDomainAccount })
  const page = await mountPage(Apply, { id: String(id) })
  loseAnswer(/audit.*pass/)
  for (const [remark, told] of [
    ['同易', '网络超时'],
    ['同意', '操作成功'],
  ]) {
    await page.get('textarea').setValue(remark)
    await page.tap('通过')
    await expect.poll(() => shownToast.value?.message).toBe(told)
  }
  expect(bodies.get(id)!.flowOneStatus).toBe(2)
  expect(approvals.get(flowOneId)!.log.at(-1)!.comment).toBe('同意')
})

it('refuses what the same reviewer has passed without an answer', async () => {
  await signInAs(cast.headquarters)
  const { id, flowOneId } = bodies.only({ flowOneStatus: 2 })
  const page = await mountPage(Apply, { id: String(id) })
  loseAnswer(/audit.*pass/)
  await page.tap('通过')
  await page.shows('网络超时')
  await page.tap('驳回')
  await page.tap('确定')
  await page.shows('操作成功')
  expect(approvals.get(flowOneId)!.log.at(-1)!.act).toBe('rejected')
})

it.each(['驳回', '驳回照片'])(
  'asks before "%s", which is easily hit in place of the button beside it',
  async word => {
    await signInAs(cast.headquarters)
    const { id } = bodies.only({ flowOneStatus: 5 })
    const page = await mountPage(Apply, { id: String(id) })
    await page.tap(word)
    await page.tap('取消')
    expect(bodies.get(id)!.flowOneStatus).toBe(5)
    await page.tap(word)
    await page.tap('确定')
    await expect.poll(() => bodies.get(id)!.flowOneStatus).toBe(3)
  },
)

it("still has the reviewer's remark when the phone has ended the app", async () => {
  await signInAs(cast.headquarters)
  const open = () => mountPage(Apply, { id: String(bodies.only({ flowOneStatus: 5 }).id) })
  await (await open()).get('textarea').setValue('反光')
  await endApp()
  expect((await open()).get('textarea').element.value).toBe('反光')
})

it('still has its photos when the camera has ended the app, until the dealer has sent them', async () => {
  await signInAs(cast.serviceAdvisor)
  const { id } = bodies.only({ flowOneStatus: 3 })
  const open = () => mountPage(Apply, { id: String(id) })
  const photosIn = (page: Awaited<ReturnType<typeof open>>) =>
    page.findAllComponents(PhotoGrid).map(grid => grid.props('photos')![0]?.url)
  const page = await open()
  page.findAllComponents(PhotoGrid)[1].vm.$emit('add', { url: 'left.jpg' })
  await endApp()
  expect(photosIn(await open())[1]).toBe('left.jpg')
})

it('takes what its dealer has corrected after a lost answer and a restart', async () => {
  await signInAs(cast.serviceAdvisor)
  const { id } = bodies.only({ flowOneStatus: 0 })
  const open = () => mountPage(Apply, { id: String(id) })
  const enter = (page: Awaited<ReturnType<typeof open>>, name: string) =>
    page.row('货箱厂名称').get('input').setValue(name)
  const page = await open()
  loseAnswer(/resubmit/)
  await enter(page, '岚川宏达')
  await page.tap('提交申请')
  await page.shows('网络超时')
  await enter(page, '岚川宏达专用车厂')
  await endApp()
  const again = await open()
  await again.tap('提交申请')
  await again.shows('申请成功')
  expect(bodies.get(id)).toMatchObject({ factoryName: '岚川宏达专用车厂', flowOneStatus: 1 })
})

it('takes the photo that was renewed after a lost answer and a restart', async () => {
  await signInAs(cast.serviceAdvisor)
  const { id } = bodies.only({ flowOneStatus: 3 })
  const page = await mountPage(Apply, { id: String(id) })
  const slots = page.findAllComponents(PhotoGrid)
  for (const slot of slots) slot.vm.$emit('add', { url: demoPhoto('上装') })
  loseAnswer(/truck-photo/)
  await page.tap('提交照片')
  await page.shows('网络超时')
  slots[0].vm.$emit('add', { url: demoPhoto('新照片') })
  await endApp()
  const again = await mountPage(Apply, { id: String(id) })
  await again.tap('提交照片')
  await again.shows('操作成功')
  expect(bodies.get(id)).toMatchObject({ rightRearDegrees: demoPhoto('新照片'), flowOneStatus: 4 })
})

it('a new one without an answer stays when its user starts the app anew, and writes the next one over it', async () => {
  await signInAs(cast.serviceAdvisor)
  const before = bodies.all().length
  const open = () => mountPage(Apply)
  const enter = (page: Awaited<ReturnType<typeof open>>, fields: Record<string, string>) =>
    Promise.all(Object.entries(fields).map(([row, text]) => page.row(row).get('input').setValue(text)))
  const page = await open()
  await page.row('上装类型').trigger('click')
  await page.choice('自卸式').trigger('click')
  await enter(page, { 车辆VIN码: demoVin(400), 整车铭牌月份: '2026-10', 货箱生产地点: '岚川市' })
  await enter(page, { 货箱厂名称: '岚川宏达', 货箱联系方式: '13900139200' })
  loseAnswer(/add-truck-load/)
  await page.tap('提交申请')
  await page.shows('网络超时')
  await startAnew()
  const next = await open()
  await enter(next, { 车辆VIN码: demoVin(401) })
  await next.tap('提交申请')
  await next.shows('申请成功')
  expect(bodies.all().slice(before)).toMatchObject([{ vin: demoVin(400) }, { vin: demoVin(401) }])
})
