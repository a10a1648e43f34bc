import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { defineComponent, h, reactive, ref, type VNode } from 'vue'
import { visitTypes, type Goal } from '@/api/visits'
import { onUse } from '@/device/permissions'
import { simulate } from '@/device/platform'
import { provideVisitMarket, type VisitMarket } from '@/features/visits/market'
import { internationalVisits } from '@/features/visits/markets/international'
import { salesVisits } from '@/features/visits/markets/sales'
import { tenantVisits } from '@/features/visits/markets/tenant'
import ColdCustomer from '@/features/visits/cards/ColdCustomer.vue'
import IntentionRows from '@/features/visits/cards/IntentionRows.vue'
import VisitMiddlewayClock from '@/features/visits/cards/VisitMiddlewayClock.vue'
import NextVisitRows from '@/features/visits/earlier/NextVisitRows.vue'
import ReplacementCardSheet from '@/features/visits/ReplacementCardSheet.vue'
import VisitCard from '@/features/visits/VisitCard.vue'
import { newContact } from '@/features/customerBook/customerForm'
import { emptyIntention, interviewee, type Visit } from '@/features/visits/visitRecord'
import { mountGrid } from '@/kit/media/testing'
import { shownToast } from '@/runtime/feedback'
import { mountPage, testRouter } from '@/testing/page'
import { maskMiddle } from '@/utils/format'
import { internationalCast } from '@server/gcustomer/cast'
import { truckModels } from '@server/marketing/dictionaries'
import { holdUp, intercept, signInAs } from '@server/testing'
import { tenantCast } from '@server/tenantMarketing/cast'
import ActivityRow from './ActivityRow.vue'
import ActivityRows from './ActivityRows.vue'
import ContactRow from './ContactRow.vue'
import GoalRow from './GoalRow.vue'
import WorldPhotoGrid from './WorldPhotoGrid.vue'

const mountIn = (market: VisitMarket, view: () => VNode) =>
  mountPage(defineComponent(() => (provideVisitMarket(market), view)))

async function openSheet(row: () => VNode) {
  const page = await mountIn(internationalVisits, row)
  await page.get('.row').trigger('click')
  const options = () => page.findAll('[role=option]')
  await expect.poll(() => options().length).toBeGreaterThan(1)
  async function confirm() {
    await page.get('.van-popup footer .van-button:last-child').trigger('click')
    await flushPromises()
  }
  return { page, options, confirm }
}

test('the goal "其他" needs its text, which takes its place', async () => {
  await signInAs(internationalCast.representative)
  const goals = ref<Goal[]>([])
  const { page, options, confirm } = await openSheet(() =>
    h(GoalRow, {
      visitType: visitTypes.innerWork,
      modelValue: goals.value,
      'onUpdate:modelValue': chosen => (goals.value = chosen),
    }),
  )
  const [first, other] = [options()[0], options().find(one => one.text() === '其他')!]
  await other.trigger('click')
  await first.trigger('click')
  await confirm()
  expect([shownToast.value?.message, goals.value]).toEqual(['请输入其他目的内容', []])

  await page.get('textarea').setValue('盘点')
  await confirm()
  expect(goals.value).toEqual([{ goal: '盘点' }, { goal: first.text() }])
})

test.each([
  ['leaves the answer whether they were reached', { goal: '试驾邀约', flag: 1 }, { flag: 1 }],
  ['leaves one that the dictionary no longer has', { goal: '老客户回访' }, {}],
])('another goal %s', async (_, stored: Goal, answer) => {
  await signInAs(internationalCast.representative)
  const goals = ref([stored])
  const { options, confirm } = await openSheet(() =>
    h(GoalRow, {
      visitType: visitTypes.offline,
      modelValue: goals.value,
      'onUpdate:modelValue': chosen => (goals.value = chosen),
    }),
  )
  await options()[0].trigger('click')
  await confirm()
  expect(goals.value).toEqual([stored, { goal: '了解用车需求', ...answer }])
})

test('of two namesakes one tap chooses the other, and only an optional row can be cleared', async () => {
  const contactInfos = [1, 2].map(id => ({ ...newContact(), id, name: '王师傅', phone: `1390000000${id}` }))
  const params = reactive({ customerId: 1, customerCate: '2', contactInfos, ...interviewee(contactInfos[1]) })
  const required = ref(true)
  const { page, options } = await openSheet(() => h(ContactRow, { params, required: required.value }))
  expect(options().map(one => one.attributes('aria-selected'))).toEqual(['false', 'true'])
  await options()[0].trigger('click')
  expect(params.intervieweeId).toBe(1)

  const mark = () => page.find('[aria-label=清除]')
  expect(mark().exists()).toBe(false)
  required.value = false
  await flushPromises()
  await mark().trigger('click')
  expect(params).toMatchObject(interviewee())
})

test('a visited person who is none of the contacts stays until one is chosen', async () => {
  const contactInfos = [1, 2].map(id => ({ ...newContact(), id, name: `联系人${id}`, phone: '' }))
  const caller = { ...interviewee(), intervieweeName: '来电人', intervieweePhone: '13900000009' }
  const params = reactive({ customerId: 1, customerCate: '2', contactInfos, ...caller })
  const { page, options } = await openSheet(() => h(ContactRow, { params }))
  expect(page.find('[aria-label=清除]').exists()).toBe(false)
  await options()[1].trigger('click')
  expect(params.intervieweeId).toBe(2)
})

test("a look at the contacts of a colleague's customer, whose numbers are hidden, keeps the known one", async () => {
  const person = { ...newContact(), id: 1, name: '王师傅', phone: '13900000001' }
  const contactInfos = [
    { ...person, phone: maskMiddle(person.phone) },
    { ...newContact(), id: 2, name: '李师傅' },
  ]
  const params = reactive({ customerId: 1, customerCate: '2', contactInfos, ...interviewee(person) })
  const { options } = await openSheet(() => h(ContactRow, { params }))
  await options()[0].trigger('click')
  expect(params).toMatchObject(interviewee(person))
})

test('what was done is chosen from entries that come while the sheet is open', async () => {
  await signInAs(internationalCast.representative)
  const answer = holdUp(/queryByDictTypeList/)
  setTimeout(answer, 50)
  const { options } = await openSheet(() => h(ActivityRow, { modelValue: [] }))
  expect(options().map(one => one.text())).toContain('商务洽谈')
})

test('the way to a replacement card waits for the number that the month has left', async () => {
  await signInAs(tenantCast.officer)
  const answer = holdUp(/getMonthTimesLeft/)
  const page = await mountIn(tenantVisits, () => h(ReplacementCardSheet, { show: true }))
  expect(page.text()).toContain('当月剩余补卡次数：-')
  await page.get('[role=option]').trigger('click')
  answer()
  await expect
    .poll(() => testRouter.currentRoute.value.path)
    .toBe('/tenantMarketing/visit/replacementCardRecord/index')
})

test("a truck's model is searched for among those of no other truck, and a look at it changes nothing", async () => {
  await signInAs(internationalCast.representative)
  const intentionTruckRef = truckModels.slice(0, 2).map(({ modelCode, modelName }) => ({
    predictBuyCarId: modelCode,
    predictBuyCarName: modelName,
    buyNum: 2,
  }))
  const intention = reactive({ ...emptyIntention(), intentionTruckRef })
  const page = await mountIn(internationalVisits, () => h(IntentionRows, { intention, isEdit: true }))
  const { modelCode, modelName } = truckModels[1]
  await page
    .findAll('.row')
    .find(one => one.text().includes(modelName))!
    .trigger('click')
  const offered = () => page.texts('[role=option]')
  await expect.poll(offered).toEqual(truckModels.slice(1).map(one => one.modelName))
  await page.get('input[type=search]').setValue('kd5')
  expect(offered()).toEqual(['KD5 纯电自卸车 423kWh'])
  expect(intention.intentionTruckRef[1].predictBuyCarId).toBe(modelCode)
})

test("without a rival's offer there is no competition", async () => {
  await signInAs(tenantCast.officer)
  const visitCompetitiveness = [{ brand: '远航重卡', policy: '首付三成，送两年保养' }]
  const intention = reactive({ ...emptyIntention(), competitivenessFlag: 1, visitCompetitiveness })
  const page = await mountIn(tenantVisits, () => h(IntentionRows, { intention, isEdit: true }))
  await page.tap('删除')
  expect(intention).toMatchObject({ competitivenessFlag: 0, visitCompetitiveness: [] })
})

test('a next visit that is switched off and on again keeps its kind and day', async () => {
  await signInAs(tenantCast.officer)
  const visit = reactive<Pick<Visit, 'nextVisit' | 'nextVisitType' | 'nextVisitTime'>>({
    nextVisit: 0,
    nextVisitType: 0,
    nextVisitTime: '',
  })
  const page = await mountIn(tenantVisits, () => h(NextVisitRows, { visit }))
  const turn = () => page.get('[role=switch]').trigger('click')
  await turn()
  expect(visit).toMatchObject({ nextVisit: 1, nextVisitType: visitTypes.offline })
  const chosen = { nextVisitType: visitTypes.phone, nextVisitTime: '2030-03-01 08:00' }
  Object.assign(visit, chosen)
  await turn()
  expect(visit).toEqual({ nextVisit: 0, nextVisitType: 0, nextVisitTime: '' })
  await turn()
  expect(visit).toEqual({ nextVisit: 1, ...chosen })
})

test('a further model can be noted while the list of models is on its way', async () => {
  await signInAs(tenantCast.officer)
  intercept(() => new Promise(() => {}))
  const intention = reactive(emptyIntention())
  const page = await mountIn(tenantVisits, () => h(IntentionRows, { intention, isEdit: true }))
  await page.tap('添加需求车型')
  expect(intention.intentionTruckRef).toHaveLength(1)
})

test.each([
  ['at home', salesVisits, 4, '汽贸客户'],
  ['abroad', internationalVisits, 4, '代理商'],
  ['leasing', tenantVisits, 5, '政府客户'],
  ['by the dictionary', tenantVisits, 2, '承运车队'],
])(
  "a listed visit tells its customer's category as the dictionary has it, or else the book: %s",
  async (_, market, customerCate, name) => {
    const row = {
      id: 1,
      visitType: visitTypes.offline,
      visitStatus: 1,
      customerName: '安途',
      customerCate,
    } as const
    const names = {
      customerType: [],
      customerCate: [{ dicCode: 2, dicValue: '承运车队' }],
      visit_type: [],
    }
    const page = await mountIn(market, () => h(VisitCard, { row, names }))
    expect(page.text()).toContain(name)
  },
)

test('a stop shows the time at its place, not that of the server', async () => {
  const address = { actTime: '2026-12-26 16:30:00', actTimeLocalStr2: '2026-12-26 11:30:00' }
  const params = { timeZone: 'UTC+3', midPoints: [{ address, attachments: [] as object[] }] } as Visit
  const page = await mountIn(internationalVisits, () => h(VisitMiddlewayClock, { params }))
  expect(page.row('打卡时间').text()).toContain('11:30')
})

test.each([
  ['abroad', internationalVisits, '企业'],
  ['at home', salesVisits, '车队'],
])(
  'the customer of a cold visit has the category that his market gives him: %s',
  async (_, market, category) => {
    const params = { customerId: 1, customerName: '红河联运', customerCate: 2, isSave: true } as Visit
    const page = await mountIn(market, () => h(ColdCustomer, { params }))
    expect(page.get('.row').text()).toMatch(new RegExp(`^客户${category}\\s*红河联运$`))
  },
)

test('abroad, too, whoever has refused his position is asked once only for his photos', async () => {
  const asked = vi.fn()
  onUse('ACCESS_FINE_LOCATION', asked)
  simulate({ position: 'refused', camera: 'refused' })
  const { add } = await mountGrid(WorldPhotoGrid, {
    title: '照片',
    clock: () => '',
    photos: [],
    watermark: true,
  })
  for (let times = 1; times <= 2; times++) {
    await add()
    await expect.poll(() => shownToast.value?.message).toContain('相机')
    shownToast.value = undefined
  }
  expect(asked).toHaveBeenCalledOnce()
})

test('an activity that is over is told with the time at which it began', async () => {
  vi.setSystemTime('2026-12-16 16:20')
  await signInAs(internationalCast.representative)
  const visit = reactive({ visitContents: { items: [], startTime: '', endTime: '' } }) as unknown as Visit
  const page = await mountIn(internationalVisits, () => h(ActivityRows, { params: visit }))
  await page.row('活动开始时间').trigger('click')
  await page
    .findAll('.van-picker-column__item')
    .find(one => one.text() === '13时')!
    .trigger('click')
  await page.tap('确定')
  expect(visit.visitContents.startTime).toBe('13:20')
})
