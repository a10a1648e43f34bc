/*
 * Runs the tool pages against a server whose answers differ from the usual ones: it refuses long
 * pages, leaves fields null, or names a category by its code. Most tests bend the answers first,
 * through intercept or leaveNull, and then mount the page. Figures to compare with are read before
 * the page limit is set or with pages of one row.
 */
import { expect, test } from 'vitest'
import { getInventoryMainTasks } from '@/api/toolManagement/inventory'
import {
  getCompensationOrdersMe,
  getHandoverOrdersMe,
  getScrapOrdersMe,
  saveHandoverOrderDraft,
} from '@/api/toolManagement/orders'
import { getToolInstanceListMe } from '@/api/toolManagement/tools'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { materials } from '@server/serviceStation/catalogue'
import { takeIn } from '@server/serviceStation/toolManagement/warehouse'
import { http, intercept, leaveNull, person, signInAs } from '@server/testing'
import CompensationDetail from './common/compensation/detail.vue'
import HandoverDetail from './common/handover/detail.vue'
import HandoverForm from './common/handover/new.vue'
import ScrapDetail from './common/scrap/detail.vue'
import MyTools from './myTool/index.vue'
import Overview from './toolManagement/index.vue'
import InventoryDetail from './toolManagement/inventory/detail.vue'

const first = { pageNum: 1, pageSize: 1 }
/**
 * Gives a function instead of a promise, because the table of cases is built before anyone has
 * signed in. The list is asked when the test calls it.
 */
const firstOf = (list: (query: typeof first) => Promise<{ list: object[] }>) => async () => ({
  data: JSON.stringify((await list(first)).list[0]),
})

/** The server refuses more than 100 rows a page. */
const limitPages = () =>
  intercept((url, { body }) => {
    // Looks in address and body alike: "pageSize=200" and {"pageSize":200} both give 200. Without
    // a match the size is 0 and the request passes, as does exactly 100.
    const [, size = 0] = `${url} ${String(body)}`.match(/size\W+(\d+)/i) ?? []
    if (Number(size) > 100) return Response.json({ code: 400, message: '每页最多100条' }, { status: 400 })
  })

test.each([
  ['a scrap order', ScrapDetail, cast.engineer, firstOf(getScrapOrdersMe), '报废单号'],
  ['a compensation', CompensationDetail, cast.engineer, firstOf(getCompensationOrdersMe), '赔偿金额'],
  ['an inventory', InventoryDetail, cast.headquarters, firstOf(getInventoryMainTasks), '子任务明细 · 共'],
])('%s opens where the server limits its pages', async (_, view, who, query, text) => {
  await signInAs(who)
  const given = await query()
  limitPages()
  await (await mountPage(view, given)).shows(text)
})

test('an engineer sees all his tools, and can hand them over, though the server gives 100 at once', async () => {
  await signInAs(cast.engineer)
  const { materialNo } = materials.only({ materialName: '扭矩扳手' })
  // Added to what he already holds, so that his tools don't fit on one page.
  for (let one = 0; one < 100; one++) takeIn(person(cast.engineer).member.workNo, materialNo)
  // The total counts all matches, whatever the size of the page.
  const { total } = await getToolInstanceListMe(first)
  const { total: inUse } = await getToolInstanceListMe({ ...first, status: 'IN_USE' })
  limitPages()
  await (await mountPage(MyTools)).shows(`${total} 累计领用`)
  const form = await mountPage(HandoverForm)
  await form.tap('全选')
  await form.shows(`共 ${inUse} 件`)
  // A refused page would show as a failure to load, so the figures alone aren't enough.
  expect(form.text()).not.toContain('加载失败')
})

test('where engineers have no numbers, each goes on with his own hand-over, and finds the others', async () => {
  // Set before signing in, so the engineer's own record comes without a number, too.
  leaveNull('workNo', 'fromEmployeeNo', 'toEmployeeNo')
  const { name } = await signInAs(cast.engineer)
  const order = {
    fromKeeper: '',
    fromEmployeeNo: '',
    toKeeper: '',
    toEmployeeNo: '',
    toPhone: '',
    reason: '',
  }
  const form = { ...order, handoverType: '离职', planHandoverDate: '2030-01-31', remark: '', items: [] }
  const id = await saveHandoverOrderDraft(form)
  const open = () => mountPage(HandoverDetail, { type: 'me', id: String(id) })
  // Submitting is offered to the giver alone, so the button shows that the order is recognised as
  // his.
  expect((await open()).texts('button')).toContain('提交')

  const chips = (await mountPage(HandoverForm)).texts('.chip')
  expect(chips).toContain(person(cast.secondEngineer).member.name)
  // With all numbers null, a comparison by number would take everyone for the giver; he must be
  // missing here and his colleague present.
  expect(chips).not.toContain(name)

  await signInAs(cast.secondEngineer)
  // The other way round, null must not make a colleague's order look like one's own.
  expect((await open()).texts('button')).not.toContain('提交')
})

test('a hand-over whose date comes with a time goes back with the day alone', async () => {
  await signInAs(cast.engineer)
  const draft = JSON.stringify({ id: 1, planHandoverDate: '2030-01-31 10:00:00', items: [] })
  await (await mountPage(HandoverForm, { draft })).tap('暂存')
  await expect
    .poll(async () => (await getHandoverOrdersMe(first)).list[0].planHandoverDate)
    .toBe('2030-01-31')
})

test('figures of which the server tells nothing are 0', async () => {
  leaveNull('totalTools', 'inUseTools', 'inUseRatio')
  await signInAs(cast.headquarters)
  const page = await mountPage(Overview)
  await page.shows('占比 0%')
  await page.shows('工具 0 件 · 在用 0')
})

test('a tool has the colour of its category, which the server may name by its code', async () => {
  await signInAs(cast.engineer)
  intercept(async (url, call) => {
    if (!url.includes(getToolInstanceListMe.path)) return
    const answer = await (await http(url, call)).text()
    // Replaces the name in the raw text, so it is changed wherever it occurs in the answer.
    return Response.json(JSON.parse(answer.replaceAll('功能类', 'FUNCTION')))
  })
  const page = await mountPage(MyTools)
  await expect.poll(() => page.find('article .tone-violet').exists()).toBe(true)
})
