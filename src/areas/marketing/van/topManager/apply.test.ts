/*
 * Tests the page of one truck body application against changes that happen behind its back: steps
 * decided elsewhere, renewed photos, lost answers and an app that was ended. A test picks a record
 * by its flowOneStatus, mounts the page with that id, and acts as another person through person()
 * without the page being told. The outcome is read from bodies as well as from the page, since a
 * toast alone doesn't prove what was stored.
 */
import { expect, it } from 'vitest'
import * as api from '@/api/marketing/van'
import { auditReject } from '@/api/workflow/audit'
import { shownToast } from '@/runtime/feedback'
import PhotoGrid from '@/kit/media/PhotoGrid.vue'
import { endApp, mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { demoPhoto } from '@server/core/files'
import { openTasks } from '@server/core/approvalFlow'
import { approvals, decide } from '@server/core/approvals'
import { members } from '@server/core/people'
import { bodies } from '@server/marketing/truckBodies/records'
import { intercept, loseAnswer, person, signInAs } from '@server/testing'
import Apply from './apply.vue'

it('offers no step that has been taken elsewhere meanwhile', async () => {
  await signInAs(cast.headquarters)
  const { id } = bodies.only({ flowOneStatus: 5 })
  const page = await mountPage(Apply, { id: String(id) })
  const buttons = () => page.findAll('.action-bar button')
  // The buttons come with the loaded application; deciding elsewhere before that would leave the
  // page nothing outdated to show.
  await expect.poll(() => buttons().length).toBeGreaterThan(1)

  const { flowTwoId } = await api.getApplyDetails({ id })
  // Goes straight to the server, so the page still offers the step that is now finished.
  await person(cast.headquarters)(auditReject, { id: flowTwoId!, remark: '' })
  await buttons()
    .find(one => one.text() === '驳回')!
    .trigger('click')
  await page.tap('确定')
  // The page has to load the application again after the refused step, which takes its buttons
  // away.
  await expect.poll(() => buttons()).toHaveLength(0)
  expect(shownToast.value?.message).toBeTruthy()
})

// Without an auditorUserId the row falls back to the role; with one whose name can't be found it
// stays empty, rather than naming the role or the viewer.
it.each([
  [undefined, '销售助理'],
  [String(cast.headquarters.userId), ''],
])('names nobody else as the reviewer while the names are missing: %s', async (auditorUserId, text) => {
  await signInAs(cast.headquarters)
  const { id } = bodies.only({ flowOneStatus: 5 })
  bodies.update(id, { auditorUserId })
  // Looks in the address and the body, as the key may travel in either; other requests get
  // undefined and go on as usual.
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

  // The status runs from 5 to 3 and back to 5 here, so it looks the same as before although the
  // photo is another one. Comparing the status alone would let the refusal through.
  const reviewed = await api.getApplyDetails({ id })
  await person(cast.headquarters)(api.rejectPhoto, { ...reviewed, vinPhotoStatus: 2 })
  await person(cast.serviceAdvisor)(api.subPhoto, { ...reviewed, vinPhoto: demoPhoto('新照片') })
  await page.tap('驳回照片')
  await page.tap('确定')
  await page.shows('该申请已进入其他环节')
  // A refusal that had gone through would have left 3.
  expect(bodies.get(id)!.flowOneStatus).toBe(5)
  await expect.poll(() => page.html()).toContain(demoPhoto('新照片'))
})

it('offers a dealer who looks again to renew the photos that were refused meanwhile', async () => {
  await signInAs(cast.serviceAdvisor)
  const { id } = bodies.only({ flowOneStatus: 5 })
  const page = await mountPage(Apply, { id: String(id) })
  const buttons = () => page.findAll('.action-bar button')
  await page.shows('车辆照片')
  // At status 5 the dealer has nothing to do; the buttons that appear later can only come from the
  // refusal.
  expect(buttons()).toHaveLength(0)
  await page.get('.fold').trigger('click')
  // Nothing has changed during this first switch, so the card must stay folded as the dealer left
  // it.
  await switchApps()
  expect(page.text()).not.toContain('车辆VIN码：') // only the folded card shows it
  // The refusal takes place during the switch, and the page can learn of it only by looking again
  // on return.
  await switchApps(async () => {
    const reviewer = person(cast.headquarters)
    await reviewer(api.rejectPhoto, { ...(await reviewer(api.getApplyDetails, { id })), vinPhotoStatus: 2 })
  })
  await expect.poll(buttons).not.toHaveLength(0)
})

// The first attempt is always '通过' with the mistyped '同易'; the cases differ in what is tapped
// after its answer was lost.
it.each([
  ['a corrected remark', '同意', '通过'],
  ['the opposite', '同易', '驳回'],
])('decides one step, though the next is his too and %s follows a lost answer', async (_, remark, word) => {
  await signInAs(cast.headquarters)
  const { id, flowOneId } = bodies.only({ flowOneStatus: 1 })
  const [{ account }] = openTasks(approvals.get(flowOneId)!)
  const targetDomainAccount = members.get(cast.headquarters.memberId)!.domainAccount
  // Hands the first step to the same person who has the second. Without this, the server would
  // refuse the repeated tap for lack of rights and the test would show nothing.
  decide(flowOneId!, account, 'transfer', { targetDomainAccount })
  const page = await mountPage(Apply, { id: String(id) })
  // The approval is still carried out, only its answer is lost: the status is already 2 while the
  // page reports a timeout.
  loseAnswer(/audit.*pass/)
  await page.get('textarea').setValue('同易')
  await page.tap('通过')
  await page.shows('网络超时')
  await page.get('textarea').setValue(remark)
  await page.tap(word)
  // Only a refusal asks before it is sent.
  if (word === '驳回') await page.tap('确定')
  await page.shows('该申请已进入其他环节')
  await page.shows('上装生产确认')
  // A second tap that counted for the next step would have moved the status away from 2.
  expect(bodies.get(id)!.flowOneStatus).toBe(2)
  // The remark was written for the first step and must not slip into the second.
  expect(page.get('textarea').element.value).toBe('')
})

// For both words, '取消' leaves the status at 5 and '确定' takes it to 3.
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

it('still has its photos when the camera has ended the app, until the dealer has sent them', async () => {
  await signInAs(cast.serviceAdvisor)
  const { id } = bodies.only({ flowOneStatus: 3 })
  const open = () => mountPage(Apply, { id: String(id) })
  // Gives the address of the first photo in each grid, or undefined where a grid is empty.
  const photosIn = (page: Awaited<ReturnType<typeof open>>) =>
    page.findAllComponents(PhotoGrid).map(grid => grid.props('photos')![0]?.url)
  const page = await open()
  // Stands in for the camera by raising the grid's own event; nothing is submitted, so the photo
  // exists on the device alone.
  page.findAllComponents(PhotoGrid)[1].vm.$emit('add', { url: 'left.jpg' })
  await endApp()
  // A newly mounted page must find the photo again, and in the second grid, where it was added.
  expect(photosIn(await open())[1]).toBe('left.jpg')
})
