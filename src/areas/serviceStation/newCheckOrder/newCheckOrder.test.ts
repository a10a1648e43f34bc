import { flushPromises } from '@vue/test-utils'
import { range } from 'es-toolkit'
import { expect, test } from 'vitest'
import { checkStatus, getTaskOrderDetail, startCheck, type CheckTask } from '@/api/serviceStation/checkOrder'
import { getSelfBorrowOrders } from '@/api/serviceStation/borrowOrder'
import { borrowQuery, chosenBorrowings } from '@/areas/serviceStation/components/borrowChoice'
import SearchBox from '@/kit/list/SearchBox.vue'
import { shownChoice, shownToast } from '@/runtime/feedback'
import { chooseInBrowser, photo } from '@/testing/files'
import { endApp, mountPage, switchApps, type Page } from '@/testing/page'
import { cast } from '@server/core/cast'
import { demoPhoto } from '@server/core/files'
import { demoBorrowId } from '@server/serviceStation/borrowOrder/cast'
import { demoCheckCode, demoCheckId } from '@server/serviceStation/checkOrder/cast'
import { checks } from '@server/serviceStation/checkOrder/records'
import { allAnswered, intercept, leaveNull, person, signInAs } from '@server/testing'
import { actionsOf } from './actions'
import AddCheckSheet from './AddCheckSheet.vue'
import type { Side } from './const'
import FindingCard from './FindingCard.vue'
import borrowOrderSelect from './borrowOrderSelect.vue'
import changePopup from './changePopup.vue'
import factoryIndex from './factoryIndex.vue'
import preDetail from './preDetail.vue'
import { draftOf, sentItem, withEntries } from './proof'
import UsageRows from './UsageRows.vue'

const viewer = { orgExtId: 7, phone: '138', hasMenu: () => true }
const mine = { customerId: 7, examinerTel: '138' }

test.each<[Side, Partial<CheckTask>, string]>([
  ['factory', { busiCategory: 7, status: 0, customerId: 7 }, '取消分配 派工'],
  ['factory', { busiCategory: 4, status: 0, customerId: 8 }, '取消分配 派工'],
  ['factory', { busiCategory: 9, status: 10 }, '分配站'],
  ['factory', { ...mine, busiCategory: 1, status: 2 }, '异常完工 改派 开始检查'],
  ['factory', { ...mine, busiCategory: 3, status: 11, isStart: 1 }, '上传证明'],
  ['factory', { ...mine, busiCategory: 1, status: 4, withdrawFlag: true }, '撤回'],
  ['station', { ...mine, busiCategory: 8, status: 13, isStart: 1 }, '异常完工 上传维修证明 联系他'],
  ['station', { busiCategory: 9, status: 2, examinerTel: '139' }, '维修改派 联系他'],
])('the buttons of a row at the %s: %o', (side, task, texts) => {
  const actions = actionsOf({ isStart: 0, ...task } as CheckTask, side, viewer)
  expect(actions.map(({ text }) => text).join(' ')).toBe(texts)
})

const load = async () =>
  (await person(cast.headquarters)(getTaskOrderDetail, { taskCode: demoCheckCode('shipping') })).data!

test('entries on the phone count in their status and after a refused abnormal finish', async () => {
  const task = await load()
  const photosIn = (status: number) =>
    withEntries({ ...task, status }, task.examinerTel).issueRecords[0].issuePhotos
  const items = withEntries(await load())
  items.issueRecords[0].issuePhotos.push('a.png')
  draftOf(task).set({ status: task.status, items })
  expect([2, 11, 3, 12].map(photosIn)).toEqual([['a.png'], [], [], ['a.png']])
})

test('a check that is to have used material, but none of it, is marked there', async () => {
  await signInAs(cast.serviceAdvisor)
  const page = await mountPage(preDetail, { id: demoCheckCode('charging'), isSubmitShow: '1' })
  await flushPromises()
  for (const finding of page.findAllComponents(FindingCard))
    Object.assign(finding.props('item'), { qualified: 1, issuePhotos: ['a.png'] })
  const { usage } = page.getComponent(UsageRows).props()
  usage.materialFlag = true
  for (const material of usage.checkTaskMaterialList) material.quantityReal = 0
  await page.tap('提交')
  await expect.poll(() => page.find('[data-wrong]').exists()).toBe(true)
  expect(page.get('[data-wrong]').text()).toContain('使用物料')
})

test('a check doesn’t go out without a photo that still stands there as failed', async () => {
  const statuses = [500, 400] // after a 500, the photo is sent once more
  intercept((_, { body }) =>
    body instanceof FormData ? new Response('{}', { status: statuses.shift() }) : undefined,
  )
  await signInAs(cast.serviceAdvisor)
  const page = await mountPage(preDetail, { id: demoCheckCode('charging'), isSubmitShow: '1' })
  await flushPromises()
  for (const finding of page.findAllComponents(FindingCard))
    Object.assign(finding.props('item'), { qualified: 1, issuePhotos: ['a.png'] })
  await flushPromises()
  await page.getComponent(FindingCard).get('[aria-label=添加照片]').trigger('click')
  shownChoice.value!.answer(1)
  await flushPromises()
  await chooseInBrowser(photo())
  const says = (text: string) => expect.poll(() => shownToast.value?.message).toContain(text)
  await says('图片上传失败')
  await page.tap('提交')
  await expect.poll(() => statuses).toEqual([])
  await page.tap('提交')
  await says('第2张检查证明图片未上传成功')
})

test('what was entered about a defect stays behind once the item is qualified', async () => {
  const [item] = (await load()).issueRecords
  const defect = { problemDesc: '渗漏', repairDesc: '已换', isHandle: 0, dealPhotos: ['b.png'] }
  expect(sentItem({ ...item, ...defect, qualified: 0 })).toMatchObject(defect)
  expect(sentItem({ ...item, ...defect, qualified: 1 })).toMatchObject({
    problemDesc: '',
    repairDesc: '',
    isHandle: '',
    dealPhotos: [],
  })
})

test('the form that corrects a rejected result begins with its remark', async () => {
  const { id, taskCode } = checks.get(demoCheckId('charging'))!
  checks.update(id, { status: checkStatus.rejected, remark: '左后轮胎偏磨' })
  await signInAs(cast.serviceAdvisor)
  const page = await mountPage(preDetail, { id: taskCode, isSubmitShow: '1' })
  await flushPromises()
  expect(page.get<HTMLTextAreaElement>('[placeholder=请输入备注]').element.value).toBe('左后轮胎偏磨')
})

test('a check that a colleague has called off says so after the refusal, and keeps its entries for the case that the factory refuses that', async () => {
  const [id, query] = [demoCheckId('charging'), { id: demoCheckCode('charging'), isSubmitShow: '1' }]
  const photosOn = (page: Page) =>
    page.findAllComponents(FindingCard).map(card => card.props('item').issuePhotos)
  await signInAs(cast.serviceAdvisor)
  const page = await mountPage(preDetail, query)
  await expect.poll(() => photosOn(page).length).toBeGreaterThan(0)
  for (const photos of photosOn(page)) photos.push('a.png')
  checks.update(id, { status: checkStatus.abnormalInApproval })
  await page.tap('提交')
  await page.tap('确定')
  await page.shows('异常完工-审批中')
  expect(page.find('.action-bar').exists()).toBe(false)

  checks.update(id, { status: checkStatus.abnormalRejected })
  const again = await mountPage(preDetail, query)
  await expect.poll(() => photosOn(again)[0]).toEqual(['a.png'])
})

test('a check that a colleague has called off tells why, though nothing was entered yet', async () => {
  await signInAs(cast.serviceAdvisor)
  const page = await mountPage(preDetail, { id: demoCheckCode('charging'), isSubmitShow: '1' })
  await expect.poll(() => page.findComponent(FindingCard).exists()).toBe(true)
  checks.update(demoCheckId('charging'), { status: checkStatus.abnormalInApproval, abnormalType: 2 })
  await switchApps()
  await page.shows('电话指导完成')
})

test('a check that a colleague has submitted shows what he has found, and one that he has wrongly called off the own entries again', async () => {
  const id = demoCheckId('charging')
  await signInAs(cast.serviceAdvisor)
  const page = await mountPage(preDetail, { id: demoCheckCode('charging'), isSubmitShow: '1' })
  const found = () => page.findComponent(FindingCard).props('item').problemDesc
  await expect.poll(() => page.findComponent(FindingCard).exists()).toBe(true)
  Object.assign(page.getComponent(FindingCard).props('item'), { qualified: 0, problemDesc: '漆面划伤' })
  for (const [status, shown] of [
    [checkStatus.abnormalInApproval, undefined],
    [checkStatus.abnormalRejected, '漆面划伤'],
  ] as const) {
    checks.update(id, { status })
    await switchApps()
    await expect.poll(found).toBe(shown)
  }
  const issueRecords = checks
    .get(id)!
    .issueRecords.map(one => ({ ...one, qualified: 0, problemDesc: '管路渗漏' }))
  checks.update(id, { status: checkStatus.inApproval, issueRecords })
  await switchApps()
  await expect.poll(found).toBe('管路渗漏')
})

test('a check that a manager has given to somebody else meanwhile is no longer offered after the refusal', async () => {
  await signInAs(cast.serviceAdvisor)
  const page = await mountPage(preDetail, { id: demoCheckCode('preDelivery') })
  await page.shows('开始检查')
  checks.update(demoCheckId('preDelivery'), { examinerId: cast.engineer.memberId })
  await page.tap('开始检查')
  await page.shows(`检查员${cast.engineer.name}`)
  expect(page.find('.action-bar').exists()).toBe(false)
})

test('a check that a manager has started from the list goes on after the refusal', async () => {
  await signInAs(cast.serviceAdvisor)
  const taskCode = demoCheckCode('preDelivery')
  const page = await mountPage(preDetail, { id: taskCode })
  await page.shows('开始检查')
  await person(cast.stationManager)(startCheck, { taskCode })
  await page.tap('开始检查')
  await expect.poll(() => page.findAll('button').some(one => one.text() === '上传证明')).toBe(true)
})

test('a check of which the server tells neither station nor examiner can be given out and begun on its page', async () => {
  leaveNull('customerId', 'examinerTel', 'isStart')
  await signInAs(cast.stationManager)
  const page = await mountPage(preDetail, { id: demoCheckCode('patrol') })
  await page.tap('派工')
  await page.shows(cast.stationManager.name)
  await page.choice(cast.stationManager.name).trigger('click')
  await page.tap('确认')
  await page.shows('已派工')
  await page.tap('开始检查')
  await page.shows('提交')
  await switchApps()
  await allAnswered()
  expect(page.texts('button')).toContain('提交')
})

test('whoever gives a check to somebody else sees who has it', async () => {
  await signInAs(cast.stationManager)
  const page = await mountPage(changePopup)
  const { data } = await getTaskOrderDetail({ taskCode: demoCheckCode('preDelivery') })
  await page.getComponent(changePopup).vm.open(data!, 'station', 1)
  expect(page.get('[role=option][aria-selected=true]').text()).toContain(cast.serviceAdvisor.name)
  await page.tap('确认')
  await page.shows('请选择派工人员')
  await page.choice(cast.engineer.name).trigger('click')
  await page.tap('确认')
  await page.shows('操作成功')
  expect(checks.get(demoCheckId('preDelivery'))?.examinerId).toBe(cast.engineer.memberId)
})

test("a colleague's borrow orders stay chosen until they are unticked", async () => {
  await signInAs(cast.serviceAdvisor)
  const chosen = { borrowIds: [demoBorrowId('lent', cast.stationManager)], borrowNos: 'JJ1' }
  const query = borrowQuery({ ...chosen, supplierStorehouseId: 7 })
  const page = await mountPage(borrowOrderSelect, { ...query, storehouseId: '7' })
  await page.shows('JJ1')
  await page.tap('确认 (1)')
  expect(chosenBorrowings.take()).toEqual({
    ids: chosen.borrowIds,
    borrowNos: 'JJ1',
    supplierStorehouseId: 7,
  })
  await page.get('[aria-label=JJ1]').trigger('click')
  await page.tap('确认 (0)')
  expect(chosenBorrowings.take()).toEqual({ ids: [], borrowNos: '', supplierStorehouseId: '' })
})

test('a borrow order stays chosen where its user searches before the first list has come', async () => {
  await signInAs(cast.serviceAdvisor)
  const isFirst = (url: string) => url.includes(getSelfBorrowOrders.path) && !url.includes('KV1')
  intercept(url => (isFirst(url) ? new Promise(() => {}) : undefined))
  const page = await mountPage(borrowOrderSelect, { nos: 'JJ1', ids: '77', storehouseId: '7' })
  page.getComponent(SearchBox).vm.$emit('update:modelValue', 'KV1')
  await page.tap('确认 (1)')
  expect(chosenBorrowings.take()).toMatchObject({ ids: [77], borrowNos: 'JJ1' })
})

test('kinds of a new check that failed to load come with another try', async () => {
  await signInAs(cast.headquarters)
  let fails = true
  intercept(url =>
    fails && url.includes('check_busi_type') ? new Response('{}', { status: 500 }) : undefined,
  )
  const page = await mountPage(factoryIndex)
  await page.tap('新增')
  const sheet = page.getComponent(AddCheckSheet)
  await expect.poll(() => sheet.text()).toContain('加载失败')
  fails = false
  await page.tap('重试')
  await expect.poll(() => sheet.text()).toContain('出库检查')
})

test('whoever goes back from a refused check finds his findings, remark and costs there again, until he has sent them', async () => {
  const id = demoCheckId('charging')
  checks.update(id, { status: checkStatus.rejected })
  await signInAs(cast.serviceAdvisor)
  async function open() {
    const page = await mountPage(preDetail, { id: demoCheckCode('charging'), isSubmitShow: '1' })
    await flushPromises()
    return {
      page,
      item: page.findComponent(FindingCard).props('item'),
      cost: page.findComponent(UsageRows).props('usage').checkTaskCostList[0],
      remark: page.find<HTMLTextAreaElement>('[placeholder=请输入备注]'),
    }
  }
  const entered = { qualified: 0, isHandle: 0, problemDesc: '偏磨' }
  const first = await open()
  await first.remark.setValue('左后轮胎偏磨')
  Object.assign(first.item, entered)
  first.cost.quantity = 3
  checks.update(id, { examinerId: cast.stationManager.memberId })
  expect((await open()).item.problemDesc).not.toBe('偏磨')
  checks.update(id, { examinerId: cast.serviceAdvisor.memberId })
  const second = await open()
  expect(second.item).toMatchObject(entered)
  expect([second.cost.quantity, second.remark.element.value]).toEqual([3, '左后轮胎偏磨'])
  await second.remark.setValue('右后轮胎偏磨')
  await switchApps()
  await second.remark.setValue('左后轮胎偏磨')
  const third = await open()
  expect(third.remark.element.value).toBe('左后轮胎偏磨')

  for (const card of third.page.findAllComponents(FindingCard)) {
    const item = card.props('item')
    Object.assign(item, { qualified: 1, issuePhotos: [demoPhoto('漆面')] })
  }
  await third.page.tap('提交')
  await third.page.tap('确定')
  await expect.poll(() => third.page.text()).toContain('完工-审批中')
  expect(draftOf({ id }).get()).toBeUndefined()
})

test('findings without a photo, remark and costs of a check are there again after the phone has ended the app, as long as they can be entered', async () => {
  await signInAs(cast.serviceAdvisor)
  const query = { id: demoCheckCode('charging'), isSubmitShow: '1' }
  const open = async () => {
    const page = await mountPage(preDetail, query)
    await flushPromises()
    return page
  }
  const remark = '[placeholder=请输入备注]'
  const usage = (page: Awaited<ReturnType<typeof open>>) => page.findComponent(UsageRows).props('usage')
  const page = await open()
  await page.get(remark).setValue('左后轮胎偏磨')
  usage(page).checkTaskCostList[0].quantity = 3
  const finding = (page: Awaited<ReturnType<typeof open>>) => page.findComponent(FindingCard).props('item')
  Object.assign(finding(page), {
    qualified: 0,
    problemDesc: '偏磨',
    uploading: { issuePhotos: 1, dealPhotos: 0 },
  })
  await endApp()
  const again = await open()
  expect(again.get<HTMLTextAreaElement>(remark).element.value).toBe('左后轮胎偏磨')
  expect(usage(again).checkTaskCostList[0].quantity).toBe(3)
  expect(finding(again)).toMatchObject({ qualified: 0, problemDesc: '偏磨', uploading: { issuePhotos: 0 } })
  await endApp()
  checks.update(demoCheckId('charging'), { status: checkStatus.abnormalInApproval })
  expect(usage(await open()).checkTaskCostList[0].quantity).toBe(0)
})

test('whoever took photos when the phone ended the app goes on entering, also where he had only looked at the check first', async () => {
  await signInAs(cast.serviceAdvisor)
  const open = () => mountPage(preDetail, { id: demoCheckCode('charging') })
  const page = await open()
  await page.tap('上传证明')
  page.findComponent(FindingCard).props('item').issuePhotos.push(demoPhoto('漆面'))
  await endApp()
  const again = await open()
  await expect.poll(() => again.texts('button')).toContain('提交')
})

test('the filter of checks opens as it is in force', async () => {
  await signInAs(cast.headquarters)
  const page = await mountPage(factoryIndex)
  const toggle = () => page.get('[aria-label=筛选]').trigger('click')
  const chosen = () => page.texts('[aria-pressed=true]')
  await toggle()
  const before = chosen()
  await page.tap('是')
  expect(chosen()).not.toEqual(before)
  await toggle()
  await toggle()
  expect(chosen()).toEqual(before)
})

test('a check with many items shows the first at once, and soon all', async () => {
  const { id, taskCode, issueRecords } = checks.get(demoCheckId('charging'))!
  checks.update(id, { issueRecords: range(60).map(index => ({ ...issueRecords[0], id: index + 1 })) })
  await signInAs(cast.serviceAdvisor)
  const page = await mountPage(preDetail, { id: taskCode })
  const shown = () => page.findAllComponents(FindingCard).length
  await expect.poll(shown).toBeGreaterThan(0)
  expect(shown()).toBeLessThan(60)
  await expect.poll(shown).toBeGreaterThanOrEqual(60)
})
