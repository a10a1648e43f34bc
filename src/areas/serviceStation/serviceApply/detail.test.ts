/*
 * Tests the page of a single application: saving, handing in, cancelling, and taking over costs
 * from the claim. `openRefused` opens an existing outing that was refused, while `openNew` opens
 * an empty form for a repair. Many tests let a colleague act through `person` while the page is
 * open, or use `loseAnswer` so that the server acts but the page hears nothing. The outcome is
 * then read from the page or directly from the server.
 */
import { mapValues } from 'es-toolkit'
import { beforeEach, expect, test, vi } from 'vitest'
import {
  applyDetailFranchisees,
  applyKinds,
  applyList,
  applyStates,
  applySubmit,
  newSaveApply,
} from '@/api/serviceStation/serviceApply'
import { mapLocationData } from '@/kit/places/chosenPlace'
import { shownToast } from '@/runtime/feedback'
import { topPopup } from '@/runtime/popups'
import { endApp, mountPage, switchApps, testRouter } from '@/testing/page'
import { emptyRegion } from '@/utils/regions'
import { cast } from '@server/core/cast'
import { demoOrderId } from '@server/serviceStation/serviceOrder/cast'
import { decideApproval, loseAnswer, person, signInAs } from '@server/testing'
import detail from './detail.vue'

/**
 * Page queries carry strings, so the numeric kind is converted once here.
 */
const outing = String(applyKinds.outing)

/** The page of an outing that the factory has refused, and that can be corrected. */
async function openRefused(isEdit = '1') {
  const refused = { orderType: applyKinds.outing, orderStatus: applyStates.rejected, pageNum: 1, pageSize: 1 }
  const { id, workOrderId, mileage } = (await applyList(refused)).list[0]
  const query = { applyOrderId: String(id), workOrderId: String(workOrderId), orderType: outing, isEdit }
  return { id, workOrderId, mileage, page: await mountPage(detail, query) }
}

const workOrderId = demoOrderId('rescueArrived')
/** Opens the form for a new outing to a repair. */
const openNew = () => mountPage(detail, { workOrderId: String(workOrderId), orderType: outing, isEdit: '1' })
/**
 * The entries of a new outing have type 0 and no id. The test that reuses them for an existing
 * application overrides the type with 1 and adds the id.
 */
const begun = {
  type: 0 as const,
  workOrderId,
  mileage: '12',
  reason: '车辆抛锚',
  workerDepartAddress: '服务站',
}
/**
 * Reads the outing back from the server, and fails if the repair has more than one. Each test that
 * uses it thereby also proves that a retry has stored no duplicate.
 */
async function storedOuting() {
  const { list } = await applyList({ orderType: applyKinds.outing, pageNum: 1, pageSize: 99 })
  const [{ id }, ...others] = list.filter(one => one.workOrderId === workOrderId)
  expect(others).toEqual([])
  return applyDetailFranchisees({ applyOrderId: id, workOrderId })
}

beforeEach(() => signInAs(cast.engineer))

test('a save keeps what a colleague has changed meanwhile', async () => {
  const { id, workOrderId, mileage, page } = await openRefused()
  const place = { longitude: 120.2, latitude: 30.2, workerDepartAddress: '货运大道208号' }
  const theirs = {
    type: 1 as const,
    id,
    workOrderId,
    reason: '客户等待救援',
    mileage: String(mileage),
    ...place,
  }
  // The colleague saves after the page has loaded, so the page still holds the old reason and
  // address.
  await person(cast.secondEngineer)(newSaveApply, theirs)
  await page.get('[placeholder=请输入外出单程里程数]').setValue('44')
  await page.tap('保存')
  // Only the mileage was edited on the page, so 44 comes from this user, while the address and the
  // reason remain the colleague's.
  expect(await applyDetailFranchisees({ applyOrderId: id, workOrderId })).toMatchObject({
    baseInfo: { workerDepartAddress: '货运大道208号' },
    outgoingInfo: { originalMileage: 44, reason: '客户等待救援' },
  })
})

test('who cancels an application that a colleague has handed in hears why not, and the question closes', async () => {
  const { id, page } = await openRefused('0')
  await page.tap('取消')
  // The application is handed in while the question is still open, so the cancellation is refused
  // only on confirmation.
  await person(cast.secondEngineer)(applySubmit, { id })
  await page.tap('确定')
  await page.shows('该申请单当前不能取消')
  await expect.poll(() => topPopup()).toBeUndefined()
})

test('the reason that is being typed stays when the claim’s costs come in, also if that takes a second try', async () => {
  const saved = { orderType: applyKinds.outBuy, orderStatus: applyStates.saved, pageNum: 1, pageSize: 1 }
  const { id, workOrderId, orderType } = (await applyList(saved)).list[0]
  const query = { applyOrderId: id, workOrderId, orderType, isEdit: 1 }
  const page = await mountPage(detail, mapValues(query, String))
  const reason = page.get<HTMLTextAreaElement>('[placeholder=请输入原因]')
  await reason.setValue('车间无此配件')
  // Only the first answer gets lost: the first pass reports a failure and the second brings the
  // costs.
  loseAnswer(/outBuyFranchisees/)
  for (const told of ['从索赔单替换失败', '从索赔单替换成功']) {
    await page.tap('从索赔单替换')
    await page.tap('确定')
    await expect.poll(() => shownToast.value?.message).toBe(told)
  }
  // Shows that the costs have really arrived, without which the unchanged reason would prove
  // nothing.
  expect(page.text()).toContain('离合器更换工时')
  expect(reason.element.value).toBe('车间无此配件')
})

test.each([
  ['handed in', false],
  ['corrected and handed in', true],
])(
  'what somebody has written into an application that a colleague has %s stays to be read',
  async (_, corrects) => {
    const { id, workOrderId, mileage, page } = await openRefused()
    // This reason is typed but never saved, so no reload can bring it back from the server.
    await page.get('[placeholder=请输入原因]').setValue('车辆停在隧道里，须尽快拖离')
    const colleague = person(cast.secondEngineer)
    const theirs = { ...begun, type: 1 as const, id, workOrderId, mileage: String(mileage) }
    if (corrects) await colleague(newSaveApply, theirs)
    await colleague(applySubmit, { id })
    await switchApps()
    await page.shows('审批中')
    // A page's text doesn't include what is typed into a textarea, so the reason must be rendered
    // as plain text once the form is closed.
    expect(page.text()).toContain('车辆停在隧道里，须尽快拖离')
  },
)

test.each([
  ['a look at another app', switchApps],
  ['a restart', endApp],
])('an outing that was handed in without an answer shows so after %s', async (_, meanwhile) => {
  const { id, workOrderId, page } = await openRefused()
  // The server has accepted the application although the page reports a failure. Only a fresh look
  // can reveal its real state.
  loseAnswer(/applySubmit/)
  await page.tap('提交审批')
  await page.tap('确定')
  await page.shows('提交审批失败')
  await meanwhile()
  const query = { applyOrderId: String(id), workOrderId: String(workOrderId), orderType: outing, isEdit: '1' }
  // After a restart the old page is gone and a new one is mounted with the same query. After a
  // mere switch of apps the same page must correct itself.
  const later = meanwhile === endApp ? await mountPage(detail, query) : page
  await later.shows('审批中')
  expect(later.texts('button')).not.toContain('提交审批')
})

test('a place that is chosen after the phone has ended the app is where the crew departs', async () => {
  // The place is put in storage before the page opens, as it would be found after a restart.
  mapLocationData.set({ ...emptyRegion, longitude: 120.2, latitude: 30.2, address: '货运大道208号' })
  const { page } = await openRefused()
  await page.shows('货运大道208号')
})

test('an outing that has been handed in stays on its page, from which the way back leads to the repair', async () => {
  const page = await openNew()
  // The spy is set once the form is open, so it would catch any page that is opened by handing in.
  const open = vi.spyOn(testRouter, 'push')
  await page.get('[placeholder=请输入原因]').setValue('车辆抛锚')
  await page.tap('提交审批')
  await page.tap('确定')
  await page.shows('审批中')
  expect(page.find('textarea').exists()).toBe(false)
  expect(open).not.toHaveBeenCalled()
})

test('a new outing whose answer got lost is stored once, and the next save changes it', async () => {
  const page = await openNew()
  const reason = page.get('[placeholder=请输入原因]')
  await reason.setValue('车辆抛锚')
  loseAnswer(/newSaveApply/)
  // The first save is stored without the page knowing. The second must find that outing instead of
  // adding another, and the third save below changes the same one.
  for (const told of ['页面保存失败：没有收到答复', '页面保存成功！']) {
    await page.tap('保存')
    await expect.poll(() => shownToast.value?.message).toBe(told)
  }
  await reason.setValue('无法拖行')
  await page.tap('保存')
  await expect.poll(async () => (await storedOuting()).outgoingInfo!.reason).toBe('无法拖行')
})

test('an outing that was refused before its user could try again still says so', async () => {
  const page = await openNew()
  await page.get('[placeholder=请输入原因]').setValue('车辆抛锚')
  loseAnswer(/applySubmit/)
  await page.tap('提交审批')
  await page.tap('确定')
  await page.shows('提交审批失败')
  // The lost submission had reached the server, so there is an approval to reject before the user
  // tries again.
  decideApproval('外出申请', 'reject')
  await page.tap('提交审批')
  await page.tap('确定')
  await page.shows('提交审批成功')
  // The second try reports success but must not hand the outing in again, which would put it back
  // in review.
  expect((await storedOuting()).baseInfo.orderStatus).toBe(applyStates.rejected)
})
