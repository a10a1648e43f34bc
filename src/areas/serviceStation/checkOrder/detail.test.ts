import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, test } from 'vitest'
import { checkStatus, startCheck, subMitCheck } from '@/api/serviceStation/checkOrder'
import { isHandedOver } from '@/areas/serviceStation/components/checkHandover'
import ItemVerdict from '@/areas/serviceStation/components/ItemVerdict.vue'
import { simulate } from '@/device/platform'
import { shownToast } from '@/runtime/feedback'
import { endApp, mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { demoCheckCode } from '@server/serviceStation/checkOrder/cast'
import { checks } from '@server/serviceStation/checkOrder/records'
import { allAnswered, http, intercept, loseAnswer, signInAs } from '@server/testing'
import detail from './detail.vue'

beforeEach(() => signInAs(cast.engineer))

test('whoever judged items when the phone ended the app goes on judging at once', async () => {
  const open = () => mountPage(detail, { taskCode: demoCheckCode('antirust'), ifEdit: '0' })
  const page = await open()
  const buttons = (shown: typeof page) => shown.texts('button')
  await expect.poll(() => buttons(page)).toContain('开始检查')
  await page.tap('开始检查')
  await expect.poll(() => buttons(page)).toContain('提交')
  page.findComponent(ItemVerdict).props('item').qualified = 1
  await endApp()
  const again = await open()
  await expect.poll(() => buttons(again)).toContain('提交')
})

test('a check that was begun without an answer has its items once its user is back from another app', async () => {
  const page = await mountPage(detail, { taskCode: demoCheckCode('antirust'), ifEdit: '0' })
  loseAnswer(/startCheck/)
  await page.tap('开始检查')
  await allAnswered()
  await switchApps()
  await expect.poll(() => page.findAllComponents(ItemVerdict).length).toBeGreaterThan(0)
})

test('a check goes on in any status that isn’t known as an end, also where the server doesn’t say whose it is', async () => {
  const taskCode = demoCheckCode('antirust')
  await startCheck({ taskCode })
  intercept(async (url, call) => {
    if (!url.includes(taskCode)) return
    const { data } = await (await http(url, call)).json()
    return Response.json({ code: 200, data: { ...data, customerId: null, status: 1 } })
  })
  const page = await mountPage(detail, { taskCode, ifEdit: '1' })
  await page.shows('提交')
  expect(await isHandedOver(taskCode)).toBe(false)
})

test('a check that a colleague has submitted shows what he has found, not what its user had entered by then', async () => {
  const taskCode = demoCheckCode('antirust')
  const page = await mountPage(detail, { taskCode, ifEdit: '0' })
  await page.tap('开始检查')
  await page.shows('提交')
  Object.assign(page.getComponent(ItemVerdict).props('item'), { qualified: 0, problemDesc: '漆面划伤' })
  await flushPromises()
  const { id, issueRecords } = checks.find(one => one.taskCode === taskCode)!
  const judged = issueRecords.map(one => ({ ...one, qualified: 0, problemDesc: '管路渗漏' }))
  checks.update(id, { status: checkStatus.inApproval, issueRecords: judged })
  await switchApps()
  await page.shows('管路渗漏')
  expect(page.text()).not.toContain('漆面划伤')
})

test('a result that a colleague has sent shows once it is rejected, also to a user whose own never arrived', async () => {
  const taskCode = demoCheckCode('antirust')
  const page = await mountPage(detail, { taskCode, ifEdit: '0' })
  await page.tap('开始检查')
  await page.shows('提交')
  for (const verdict of page.findAllComponents(ItemVerdict))
    Object.assign(verdict.props('item'), { qualified: 1, issuePhotos: ['a.png'] })
  intercept(url =>
    url.includes(subMitCheck.path) ? Promise.reject(new TypeError('Failed to fetch')) : undefined,
  )
  await page.tap('提交')
  await page.shows('提交时报错')
  const { id, issueRecords } = checks.find(one => one.taskCode === taskCode)!
  const judged = issueRecords.map(one => ({ ...one, qualified: 1, issuePhotos: ['b.png'] }))
  checks.update(id, { status: checkStatus.rejected, rejectedReason: '缺少照片', issueRecords: judged })
  await switchApps()
  await page.shows('缺少照片')
  expect(page.getComponent(ItemVerdict).props('item').issuePhotos).toEqual(['b.png'])
})

test('a place that was not found when the page opened goes with the check once the user is back', async () => {
  simulate({ position: 'lost' })
  const taskCode = demoCheckCode('antirust')
  const page = await mountPage(detail, { taskCode, ifEdit: '0' })
  await page.tap('开始检查')
  await page.shows('提交')
  simulate({ position: { longitude: 120.08, latitude: 30.32 } })
  await switchApps()
  for (const verdict of page.findAllComponents(ItemVerdict))
    Object.assign(verdict.props('item'), { qualified: 1, issuePhotos: ['a.png'] })
  await page.tap('提交')
  const check = () => checks.find(one => one.taskCode === taskCode)!
  await expect.poll(() => check().status).toBe(checkStatus.inApproval)
  expect(check().location).toBeTruthy()
})

test.each([
  ['合格与否', {}, '有待检项未选择是否合格', '检查结果'],
  ['维修类型', { qualified: 0, problemDesc: '渗漏' }, '有待检项未选择类型', '维修类型'],
  ['检查图片', { qualified: 1 }, '有待检项未上传检查图片', '检查图片'],
])('the last item without %s is marked in its own card', async (_, entered, complaint, row) => {
  const page = await mountPage(detail, { taskCode: demoCheckCode('antirust'), ifEdit: '0' })
  await page.tap('开始检查')
  await page.shows('提交')
  const [first, second, third] = page.findAllComponents(ItemVerdict).map(one => one.props('item'))
  for (const item of [first, second]) Object.assign(item, entered)
  Object.assign(third, { qualified: 1, issuePhotos: ['a.png'] })
  await page.tap('提交')
  await expect.poll(() => page.find('[data-wrong]').exists()).toBe(true)
  expect(shownToast.value?.message).toBe(complaint)
  expect(page.get('.card:has([data-wrong]) h2').text()).toBe(`2. ${second.problemPart}`)
  expect(page.get('[data-wrong]').text()).toContain(row)
})
