import { expect, test, vi } from 'vitest'
import { defineComponent, h, type Component } from 'vue'
import { salesReplacementApi as api } from '@/api/marketing/visits'
import type { Id } from '@/api/customerBook'
import { newContact } from '@/features/customerBook/customerForm'
import { provideVisitMarket } from '@/features/visits/market'
import { salesVisits } from '@/features/visits/markets/sales'
import { queryContactSuccess } from '@/features/visits/useNewContact'
import { emptyAddress } from '@/features/visits/visitRecord'
import GoalRow from '@/features/visits/rows/GoalRow.vue'
import RegionPicker from '@/kit/places/RegionPicker.vue'
import { navigation, pressBack } from '@/runtime/stack'
import { endApp, mountPage, switchApps } from '@/testing/page'
import { approvals } from '@server/core/approvals'
import { cast } from '@server/core/cast'
import { salesVisits as stored } from '@server/marketing/salesVisits'
import { decideApproval, intercept, loseAnswer, person, playMap, signInAs } from '@server/testing'
import ReplacementCandidates from './ReplacementCandidates.vue'
import ReplacementDetails from './ReplacementDetails.vue'
import ReplacementForm from './ReplacementForm.vue'

const open = (visitId: Id, view: Component = ReplacementForm) =>
  mountPage(
    defineComponent(() => (provideVisitMarket(salesVisits), () => h(view))),
    { visitId: String(visitId) },
  )

/** Opens the form for a visit whose application was refused. */
async function openRefused() {
  await signInAs(cast.salesperson)
  const [{ id: visitId, customerName, lastVisitTimeStr }] = await api.getVisitBukaList()
  const actTime = `${lastVisitTimeStr.slice(0, 10)} 23:50:00`
  await api.visitBuka({
    visitId,
    customerId: '',
    customerName,
    bukaType: '1',
    intervieweeId: '',
    intervieweeName: '钱卫东',
    intervieweePhone: '13705711111',
    goalList: [{ goal: '看车', flag: '1' }],
    visitContent: '谈了明年的采购',
    visitContents: { items: [{ itemId: '1', item: '商务洽谈' }] },
    endAttachments: [{ url: 'proof.png' }],
    endAddress: {
      ...emptyAddress(),
      provinceName: '江苏省',
      address: '物流园',
      longitude: 118.78,
      latitude: 32.05,
      remark: '手机没电',
      actTime,
    },
  })
  decideApproval(`超时关闭补卡：${customerName}`, 'reject', { comment: '照片不清楚' })
  const back = vi.spyOn(navigation, 'back').mockResolvedValue()
  const page = await open(visitId)
  const texts = () => page.findAll('textarea').map(one => (one.element as HTMLTextAreaElement).value)
  await vi.waitUntil(() => texts().length)
  return { page, texts, back, visitId, customerName, actTime }
}

test('what a refused application said is there again, to be corrected, and its end leads back to the to-dos', async () => {
  const { page, texts, back, actTime } = await openRefused()
  expect(texts()).toEqual(['物流园', '手机没电', '谈了明年的采购'])
  expect(page.text()).toContain(actTime.slice(0, 16))
  expect(page.html()).toContain('proof.png')
  await page.shows('照片不清楚')

  await page.tap('提交')
  await page.tap('确定')
  await expect.poll(() => back).toHaveBeenCalledExactlyOnceWith(1)
})

test('the notice of a refusal that was corrected meanwhile leads to no second application', async () => {
  const { page, visitId } = await openRefused()
  await page.tap('提交')
  await page.tap('确定')
  await expect.poll(async () => (await api.getVisitBukaList()).some(({ id }) => id === visitId)).toBe(false)
  const again = await open(visitId)
  await again.shows('已提交或已结束')
  expect(again.texts('button')).not.toContain('提交')
})

test('whoever corrects an application that he has sent again from another phone reads that it is over', async () => {
  const { page, visitId } = await openRefused()
  const { busiData } = await api.bukaDetails({ visitId })
  await page.findAll('textarea')[1].setValue('手机进水')
  await person(cast.salesperson)(api.visitBuka, { ...busiData!, visitContents: { items: [] } })
  await page.tap('提交')
  await page.tap('确定')
  await page.shows('已提交或已结束')
  expect(pressBack()).toBe(false)
})

test('an application that was stored without an answer shows as it is when the phone has ended the app', async () => {
  const { page, visitId } = await openRefused()
  loseAnswer(new RegExp(api.visitBuka.path))
  await page.tap('提交')
  await page.tap('确定')
  await page.shows('提交失败')
  await page.findAll('textarea')[1].setValue('手机进水')
  await endApp()
  const again = await open(visitId)
  await again.shows('已提交或已结束')
  expect(again.findAll('textarea')[1].element.value).toBe('手机没电')
})

test('whoever applies only after midnight for a visit of the former month reads that it is over', async () => {
  vi.setSystemTime('2026-12-31 23:50')
  const { page } = await openRefused()
  vi.setSystemTime('2027-01-01 00:10')
  await page.tap('提交')
  await page.tap('确定')
  await page.shows('该拜访不能补卡')
  await page.shows('已提交或已结束')
})

test.each([
  [502, ''],
  [503, '{"code":503,"message":"Service Unavailable"}'],
])(
  'a refused application that a proxy answers with %i %s comes with another try, and no empty form in its place',
  async (status, answer) => {
    const { visitId } = await openRefused()
    let isDown = true
    intercept(url => (isDown && url.includes('bukaDetails') ? new Response(answer, { status }) : undefined))
    const page = await open(visitId)
    await page.shows('重试')
    expect(page.find('textarea').exists()).toBe(false)
    isDown = false
    await page.tap('重试')
    await page.shows('照片不清楚')
  },
)

test('the first application for a visit opens, also where the server tells by an error of its own that there is none', async () => {
  vi.setSystemTime('2026-12-16T10:00') // early in a month, no visit has timed out yet
  await signInAs(cast.salesperson)
  const [{ id }] = await api.getVisitBukaList()
  intercept(url =>
    url.includes('bukaDetails')
      ? Response.json({ code: 500, message: '系统异常' }, { status: 500 })
      : undefined,
  )
  await (await open(id)).shows('补卡信息')
})

test('whoever reads an application is told of a visited person only where a customer was visited', async () => {
  const { visitId } = await openRefused()
  const text = async () => (await open(visitId, ReplacementDetails)).text()
  expect(await text()).toContain('拜访对象')
  const { id, data } = approvals.find(({ appUrl }) => String(appUrl).endsWith(`visitId=${visitId}`))!
  approvals.update(id, { data: { ...data, customerId: '' } })
  expect(await text()).not.toContain('拜访对象')
})

test('an application without its contents and the type of its visit shows its own type', async () => {
  const { visitId } = await openRefused()
  const { id, data } = approvals.find(({ appUrl }) => String(appUrl).endsWith(`visitId=${visitId}`))!
  approvals.update(id, { data: { ...data, visitType: undefined, visitContents: undefined } })
  await (await open(visitId, ReplacementDetails)).shows(/拜访类型\s*线下拜访/)
})

test("a contact who was just added to a colleague's customer is the visited person", async () => {
  const { page, visitId } = await openRefused()
  const { customerId } = stored.visits.get(Number(visitId))!
  queryContactSuccess.set({ ...newContact(), id: 7, name: '孙会计', phone: '13705712222', customerId })
  await switchApps()
  await page.shows('孙会计')
})

test('a missed end is where the search has found it, until another city is chosen', async () => {
  const { page, visitId } = await openRefused()
  const poi = { id: 'B1', name: '恒远物流园', address: '港城大道88号', location: '113.75,23.02' }
  const pois = [{ ...poi, pname: '广东省', cityname: '东莞市', adname: '东莞市' }]
  playMap(pois)
  await page.tap('搜索地址')
  await (await vi.waitUntil(() => page.findAll('[role=option]').at(-1))).trigger('click')
  await page.shows(/补卡地址广东省 东莞市补卡/)

  const choose = (...names: string[]) =>
    page.getComponent(RegionPicker).vm.$emit(
      'choose',
      names.map((name, level) => ({ name, code: '441904'.slice(0, 2 * level + 2) })),
    )
  choose('广东省', '东莞市', '长安镇')
  await page.tap('提交')
  await page.tap('确定')
  const { endAddress } = await vi.waitUntil(async () => {
    const { busiData } = await api.bukaDetails({ visitId })
    return busiData!.endAddress.areaName === '长安镇' && busiData
  })
  expect(endAddress).toMatchObject({ longitude: 113.75, address: '港城大道88号' })
})

test('whoever chooses another city for a missed end drops the position that the search has found', async () => {
  const { page, visitId } = await openRefused()
  const regions = ['浙江省', '杭州市', '西湖区'].map(name => ({ code: '33', name }))
  page.getComponent(RegionPicker).vm.$emit('choose', regions)
  await page.tap('提交')
  await page.tap('确定')
  await expect
    .poll(async () => (await api.bukaDetails({ visitId })).busiData!.endAddress)
    .toMatchObject({
      provinceName: '浙江省',
      longitude: '',
    })
})

test('an application for a visit of version 1 begins with what that says of the talk', async () => {
  vi.setSystemTime('2026-12-16T10:00') // early in a month, no visit has timed out yet
  await signInAs(cast.salesperson)
  const [{ id }] = await api.getVisitBukaList()
  stored.visits.update(Number(id), { version: 1, visitedRemark: '谈了明年的采购' })
  const page = await open(id)
  const talk = await vi.waitUntil(() => page.findAll('textarea').at(-1))
  expect(talk!.element.value).toBe('谈了明年的采购')
})

test('a visit that was planned without goals gets them with its missed end, and others after a refusal', async () => {
  await signInAs(cast.salesperson)
  const [{ id }] = await api.getVisitBukaList()
  stored.visits.update(Number(id), { goalList: [] })
  const form = await open(id)
  const goals = await vi.waitUntil(() => form.findAllComponents(GoalRow).at(0))
  form.getComponent({ name: 'ChoiceRow' }).vm.$emit('update:modelValue', '0')
  expect(goals.props('modelValue')).toEqual([{ goal: '', flag: '0' }])

  const { page, visitId } = await openRefused()
  page.getComponent(GoalRow).vm.$emit('update:modelValue', [{ goal: '洽谈报价', flag: '0' }])
  await page.tap('提交')
  await page.tap('确定')
  const goalsOf = async () => (await api.bukaDetails({ visitId })).busiData!.goalList
  await expect.poll(() => goalsOf()).toEqual([{ goal: '洽谈报价', flag: '0' }])
})

test('a timed-out visit without a customer is not labelled like one with', async () => {
  vi.setSystemTime('2026-12-16T10:00') // early in a month, no visit has timed out yet
  await signInAs(cast.salesperson)
  const page = await open('', ReplacementCandidates)
  await vi.waitUntil(() => page.text().includes('内部事务工作'))
  const card = page.card('内部事务工作')
  expect(card.text()).not.toMatch(/类|级/)
})
