/*
 * Tests the list of applications and the sheet on which a decision is made. The rows come from the
 * test server, and the page is compared with what the server holds or with what another person has
 * just changed there. Cards are looked up anew at each poll, because the list loads late and may
 * be rendered again.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { h, ref } from 'vue'
import { myTodoList } from '@/api/office/myTodo'
import { applyCancel, applyKinds, applyList, applyStates } from '@/api/serviceStation/serviceApply'
import ReasonSheet from '@/kit/sheets/ReasonSheet.vue'
import { mountPage, switchApps } from '@/testing/page'
import { allApprovals } from '@server/core/approvals'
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
  // The colleague cancels behind the page's back. The card changes only because the page loads
  // again when the user returns to the app.
  await person(cast.secondEngineer)(applyCancel, { id: list[0].id, reason: '' })
  await switchApps()
  await expect.poll(() => card().text()).toContain('已取消')
})

test('whoever takes back an application sees which', async () => {
  await signInAs(cast.engineer)
  const { list } = await applyList({ orderStatus: applyStates.inReview, pageNum: 1, pageSize: 10 })
  const page = await mountPage(index, { orderStatus: String(applyStates.inReview) })
  await page.tap('撤回')
  await page.tap('确定')
  // The page may hold several reason sheets, of which only the open one counts.
  const sheet = () => page.findAllComponents(ReasonSheet).find(one => one.props('show'))
  await expect.poll(() => sheet()?.text()).toContain(list.findLast(one => one.canWithDraw)!.orderNo)
})

test('an outing of no distance shows 0 with its unit', async () => {
  await signInAs(cast.headquarters)
  const { id, orderNo } = applications.find(one => one.orderType === applyKinds.outing)!
  // Zero is a valid distance and must not be taken for a missing one.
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
  // The query in the to-do's address is handed to the page as it stands, so the address and the
  // page's query names must agree.
  const page = await mountPage(index, Object.fromEntries(new URLSearchParams(appUrl!.split('?')[1])))
  // Comparing the whole array proves that the application is the only one listed.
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
  // Agreeing begins with a ready opinion and rejecting with an empty one. Each outcome keeps its
  // own text, so going to 同意 and back doesn't lose what was typed.
  expect(opinion()).toBe('同意')
  await page.tap('驳回')
  expect(opinion()).toBe('')
  await page.get('textarea').setValue('里程与照片不符')
  await page.tap('同意')
  await page.tap('驳回')
  expect(opinion()).toBe('里程与照片不符')
})
