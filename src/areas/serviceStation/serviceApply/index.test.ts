import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { h, ref } from 'vue'
import { myTodoList } from '@/api/office/myTodo'
import {
  applyCancel,
  applyKinds,
  applyList,
  applyReturn,
  applyStates,
  applySubmit,
  approveCode,
  newSaveApply,
  saveTypes,
} from '@/api/serviceStation/serviceApply'
import ReasonSheet from '@/kit/sheets/ReasonSheet.vue'
import { useUserStore } from '@/store/modules/user'
import { mountPage, switchApps } from '@/testing/page'
import { allApprovals, approvals } from '@server/core/approvals'
import { cast } from '@server/core/cast'
import { applications } from '@server/serviceStation/serviceApply/records'
import { person, signInAs } from '@server/testing'
import ApprovalSheet from './ApprovalSheet.vue'
import index from './index.vue'

test('the list shows what has become of an application since', async () => {
  await signInAs(cast.engineer)
  const { list } = await applyList({ orderStatus: applyStates.saved, pageNum: 1, pageSize: 1 })
  const page = await mountPage(index)
  const card = () => page.card(list[0].orderNo)
  await expect.poll(() => card().text()).toContain('已保存')
  await person(cast.secondEngineer)(applyCancel, { id: list[0].id, reason: '' })
  await switchApps()
  await expect.poll(() => card().text()).toContain('已取消')
})

test('whoever hands in an outing for which a colleague has entered other kilometres reads them first', async () => {
  await signInAs(cast.engineer)
  const rejected = {
    orderType: applyKinds.outing,
    orderStatus: applyStates.rejected,
    pageNum: 1,
    pageSize: 1,
  }
  const { id, orderNo } = (await applyList(rejected)).list[0]
  const page = await mountPage(index)
  const card = () => page.card(orderNo)
  const handIn = async () => {
    const buttons = card().findAll('button')
    await buttons.find(one => one.text() === '提交审批')!.trigger('click')
    await page.tap('确定')
  }
  await expect.poll(() => card()?.text()).toContain('已驳回')
  applications.update(id, { mileage: 800 })
  await handIn()
  await page.shows('请核对后再提交')
  await expect.poll(() => card().text()).toContain('800km')
  await handIn()
  await expect.poll(() => card().text()).toContain('审批中')
})

test('whoever takes back an application sees which', async () => {
  await signInAs(cast.engineer)
  const { list } = await applyList({ orderStatus: applyStates.inReview, pageNum: 1, pageSize: 10 })
  const page = await mountPage(index, { orderStatus: String(applyStates.inReview) })
  await page.tap('撤回')
  await page.tap('确定')
  const sheet = () => page.findAllComponents(ReasonSheet).find(one => one.props('show'))
  await expect.poll(() => sheet()?.text()).toContain(list.findLast(one => one.canWithDraw)!.orderNo)
})

test('an outing next door has its unit, too', async () => {
  await signInAs(cast.headquarters)
  const { id, orderNo } = applications.find(one => one.orderType === applyKinds.outing)!
  applications.update(id, { mileage: 0 })
  const page = await mountPage(index)
  const card = () => page.card(orderNo)
  await expect.poll(() => card()?.text()).toContain('外出单程里程：0km')
})

test('the to-do of whoever decides leads to its application', async () => {
  await signInAs(cast.headquarters)
  allApprovals()
  const { list } = await myTodoList({
    queryType: 'MY_PENDING',
    condition: '外出申请',
    pageNum: 1,
    pageSize: 1,
  })
  const [{ title, appUrl }] = list
  const page = await mountPage(index, Object.fromEntries(new URLSearchParams(appUrl!.split('?')[1])))
  await expect.poll(() => page.texts('article')).toEqual([expect.stringContaining(title.match(/SQ\d+/)![0])])
})

test('the opinion of whoever decides stays when he changes the outcome', async () => {
  await signInAs(cast.headquarters)
  const sheet = ref<InstanceType<typeof ApprovalSheet>>()
  const page = await mountPage({ render: () => h(ApprovalSheet, { ref: sheet }) })
  const mine = { orderStatus: applyStates.saved, pageNum: 1, pageSize: 1 }
  const [row] = (await person(cast.engineer)(applyList, mine)).list
  sheet.value!.open(row)
  await flushPromises()
  const opinion = () => page.get('textarea').element.value
  expect(opinion()).toBe('同意')
  await page.tap('驳回')
  expect(opinion()).toBe('')
  await page.get('textarea').setValue('里程与照片不符')
  await page.tap('同意')
  await page.tap('驳回')
  expect(opinion()).toBe('里程与照片不符')
})

test('whoever agrees to an application has seen that one, and not a costlier one in its place', async () => {
  await signInAs(cast.headquarters)
  useUserStore().$patch({ menusList: [{ code: approveCode }] })
  const { id, orderNo, approvalId, workOrderId } = applications.find(
    one => one.orderStatus === applyStates.inReview && one.orderType === applyKinds.outing,
  )!
  const station = person({ memberId: approvals.get(approvalId)!.applicantId })
  const page = await mountPage(index)
  const card = () => page.card(orderNo)
  const open = () => card().get('button.van-button').trigger('click')
  const status = () => applications.get(id)!.orderStatus
  await expect.poll(card).toBeTruthy()
  await open()
  await station(applyReturn, { id, reason: '' })
  const outing = { workOrderId, mileage: '980', reason: '夜间救援', workerDepartAddress: '西园路18号' }
  await station(newSaveApply, { ...outing, id, type: saveTypes.update })
  await station(applySubmit, { id })
  await page.tap('确定')
  await page.shows('该申请单已重新提交')
  expect(status()).toBe(applyStates.inReview)
  await expect.poll(() => card().text()).toContain('980')
  await open()
  await page.tap('确定')
  await expect.poll(status).toBe(applyStates.passed)
})
