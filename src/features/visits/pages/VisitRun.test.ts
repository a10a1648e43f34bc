import { emptyRegion } from '@/utils/regions'
import { salesVisits } from '@/features/visits/markets/sales'
import { defaultTransport } from '@/features/customerBook/customerForm'
import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { defineComponent, h } from 'vue'
import {
  visitStatuses,
  visitTypes,
  type VisitOperations,
  type VisitRecord,
  type VisitSave,
} from '@/api/visits'
import { simulate } from '@/device/platform'
import CardPainPoint from '@/features/customerBook/cards/cardPainPoint.vue'
import VisitCustomerRequirement from '@/features/visits/cards/VisitCustomerRequirement.vue'
import SummaryCard from '@/features/visits/earlier/SummaryCard.vue'
import { cards } from '@/features/visits/forms'
import { provideVisitMarket, type VisitMarket } from '@/features/visits/market'
import type { VisitForm } from '@/features/visits/useVisitRun'
import { emptyAddress, emptyIntention } from '@/features/visits/visitRecord'
import type { PlaceSource } from '@/services/location'
import { shownModals } from '@/runtime/feedback'
import { pressBack } from '@/runtime/stack'
import { endApp, mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import VisitRun from './VisitRun.vue'

/** Runs a visit in a market without notices and questions, and with an operation of its own for the end. */
async function run(
  record: Partial<VisitRecord>,
  shown: VisitForm['cards'] = {},
  differences: Partial<VisitMarket> = {},
  source: PlaceSource = async () => ({ code: 404 }),
) {
  await signInAs(cast.salesperson)
  let held = { id: 7, version: 3, visitType: 2, status: 2, ...record }
  const calls: string[] = []
  const saves: VisitSave[] = []
  const step = (name: string) => async () => void (calls.push(name), held.status++)
  const api = {
    newVisitDetail: async () => structuredClone(held),
    async newVisitUpdate(save: VisitSave) {
      calls.push('save')
      saves.push(JSON.parse(JSON.stringify(save)))
      held = { ...held, ...(saves.at(-1) as object) }
    },
    checkReturnTrip: async () => ({ isLastVisit: true }),
    newVisitDepart: step('depart'),
    newVisitFinish: step('finish'),
  } as unknown as VisitOperations
  const market: VisitMarket = {
    ...salesVisits,
    api,
    isLocked: visit => !visit.canEdit,
    clock: () => '2030-01-01 03:00:00',
    checksNotice: false,
    asksForTrips: false,
    listsAfterEnd: visit => calls.push(`ended with ${visit.status}`) > 0,
    ...differences,
  }
  const none = () => []
  const form: VisitForm = {
    cards: shown,
    checks: {
      setOut: none,
      start: none,
      end: none,
      save: () => Object.keys(shown).filter(name => name !== 'visitSummary'),
    },
    position: { limit: 100, source },
  }
  const page = await mountPage(
    defineComponent(() => {
      provideVisitMarket(market)
      return () => h(VisitRun, { id: '7', form })
    }),
  )
  async function tap(...texts: string[]) {
    for (const text of texts) {
      const button = await vi.waitUntil(() => page.findAll('button').find(one => one.text() === text))
      await button.trigger('click')
      await flushPromises()
    }
  }
  return { page, tap, calls, saves, api, held: () => held }
}

test('another market departs and ends by its own definition', async () => {
  const departing = await run({ visitType: 1, status: 0 })
  await departing.tap('出发拜访', '确定')
  expect(departing.calls).toEqual(['save', 'depart'])
  expect(departing.saves[0]).toMatchObject({
    selfDrive: 1,
    departAddress: { actTime: '2030-01-01 03:00:00' },
  })

  const ending = await run({})
  await ending.tap('拜访结束')
  expect(ending.calls).toEqual(['save', 'finish', 'ended with 3'])
  expect(ending.saves[0].finishVisit).toBeUndefined()
})

test('the phone is located while the server says whether one may set out', async () => {
  const source = vi.fn<PlaceSource>(async () => ({ code: 404 }))
  const { api, tap } = await run({ visitType: 1, status: 0 }, {}, { checksNotice: true }, source)
  let mayGo!: () => void
  const answer = { flag: true, msg: '', type: 0, visitIds: [] }
  api.checkVisitNotice = (() => new Promise(resolve => (mayGo = () => resolve(answer)))) as never
  source.mockClear()
  await tap('出发拜访', '确定')
  expect(source).toHaveBeenCalledOnce()
  mayGo()
})

test.each([
  ['自驾', 1],
  ['非自驾', 0],
])('who sets out with the answer %s drives himself: %i', async (answer, selfDrive) => {
  const { tap, saves } = await run({ visitType: 1, status: 0 }, {}, { asksForTrips: true })
  await tap('出发拜访', '确定', answer)
  await expect.poll(() => saves).toMatchObject([{ selfDrive }])
})

test.each([
  ['a call asks for no trip home', visitTypes.phone, [], 0],
  ['a visit on site asks for one', visitTypes.offline, ['是'], 1],
])('at its end, %s', async (_, visitType, answers, isLastVisit) => {
  const { tap, saves } = await run({ visitType }, {}, { asksForTrips: true })
  await tap('拜访结束', ...answers)
  await expect.poll(() => saves).toMatchObject([{ isLastVisit }])
})

test('a user is asked for his trip home, and warned, also when the server fails to say whether he had one', async () => {
  const { api, page, tap, saves } = await run({ visitType: visitTypes.offline }, {}, { asksForTrips: true })
  Object.assign(api, { checkReturnTrip: () => Promise.reject(new TypeError()) })
  await tap('拜访结束')
  await page.shows('新的回程记录将会替换上一次的回程记录')
  await tap('是')
  await expect.poll(() => saves).toMatchObject([{ isLastVisit: 1 }])
})

test('who comes back to the page after the way sees when and where the coming step will be', async () => {
  let [time, address] = ['08:00', '环城西路20号']
  const startAddress = {
    view: ({ params: { startAddress: point } }: { params: VisitRecord }) =>
      `${point.actTime} ${point.address}`,
  }
  const data = { ...emptyRegion, country: '', cityValue: '', longitude: 120, latitude: 30 }
  const source = async () => ({ code: 200, data: { ...data, address } }) as const
  const { page } = await run({ visitType: 1, status: 1 }, { startAddress }, { clock: () => time }, source)
  await switchApps()
  expect(page.text()).toContain('08:00 环城西路20号')
  ;[time, address] = ['09:30', '江陵路1号']
  await switchApps()
  expect(page.text()).toContain('09:30 江陵路1号')
})

test('a departure that was entered by hand is there again after the phone has ended the app', async () => {
  const setOut = () => run({ visitType: 1, status: 0 }, { departAddress: cards.departAddress })
  simulate({ position: { longitude: 120.2, latitude: 30.2 } })
  const street = ({ page }: Awaited<ReturnType<typeof run>>) =>
    page.get('textarea').element as HTMLTextAreaElement
  const before = await setOut()
  await vi.waitUntil(() => street(before).value)
  await before.page.get('textarea').setValue('江陵路口的停车场')
  await endApp()
  const after = await setOut()
  await flushPromises()
  expect(street(after).value).toBe('江陵路口的停车场')
})

test('so is the place of a midway clock, however often that happens', async () => {
  simulate({ position: { longitude: 120.2, latitude: 30.2 } })
  async function begin() {
    const { page, tap } = await run({ visitType: 1, canEdit: true }, { midPoints: cards.midPoints })
    await tap('添加中途打卡点')
    const street = page.get('textarea').element as HTMLTextAreaElement
    await vi.waitUntil(() => street.value)
    await flushPromises()
    return { page, street }
  }
  const { page } = await begin()
  await page.get('textarea').setValue('江陵路口的停车场')
  for (const _ of ['first', 'second']) {
    await endApp()
    expect((await begin()).street.value).toBe('江陵路口的停车场')
  }
})

test('a completed visit gets no times that it never had', async () => {
  const { tap, saves } = await run({ status: 3 })
  await tap('保存')
  expect(saves[0].endAddress!.actTime).toBe('')
})

test('the summary follows the other rows until the user types in it', async () => {
  const { page, tap, saves } = await run({}, { visitSummary: cards.visitSummary })
  const [deal, summary] = page.findAll('textarea')
  await deal.setValue('送保养')
  expect(summary.element.value).toBe('成交条件诉求：送保养；')
  await summary.setValue('我的总结')
  await deal.setValue('降首付')
  await tap('保存')
  expect(saves[0]).toMatchObject({ dealRequest: '降首付', visitedRemark: '我的总结' })
})

test('a stored summary outlives a voice that is taken back', async () => {
  const voiceRow = defineComponent(
    (props: { params: VisitRecord }) => () =>
      h(
        'button',
        { onClick: () => (props.params.customerSound = props.params.customerSound ? 0 : 1) },
        '声音',
      ),
    { props: ['params'] },
  )
  const { page, tap } = await run(
    { visitedRemark: '我的总结', visitContent: '续航下降' },
    { visitSummary: cards.visitSummary, voiceRow: { view: voiceRow } },
  )
  const summary = page.findAll('textarea')[1].element
  await tap('声音')
  expect(summary.value).toBe('续航下降')
  await tap('声音')
  expect(summary.value).toBe('我的总结')
})

test.each([
  [['否'], { nextVisit: 0, nextStepsContent: '' }],
  [['否', '是'], { nextVisit: 1, nextStepsContent: '报价' }],
])('what is to be done at the next visit stays only with that: %j', async (taps, saved) => {
  const { view } = cards.visitNextSteps
  const { tap, saves } = await run(
    { nextVisit: 1, nextStepsContent: '报价', customerSound: 1 },
    { visitNextSteps: { view } },
  )
  await tap(...taps, '保存')
  expect(saves[0]).toMatchObject(saved)
})

const detailedCost = { ...cards.todayCost, props: () => ({ isDetailed: true }) }
test.each([
  ['an expense', { hasExpense: 1, visitExpenseList: [{ amount: 5, isAdd: true }] }, { detailedCost }],
  [
    'a pain point',
    { hasBlock: 1, customerBlockList: [{ category: '1', blockDesc: '排队', resolveCase: '' }] },
    { painPoint: { view: CardPainPoint } },
  ],
])('%s is there again after a tap on 否 by mistake', async (_, record, shown) => {
  const { page, tap } = await run(record as Partial<VisitRecord>, shown)
  const typed = () => page.findAll('input, textarea').map(one => (one.element as HTMLInputElement).value)
  const before = typed()
  await tap('否')
  expect(typed()).toEqual([])
  if (shownModals[0]) shownModals[0].answer(true)
  await tap('是')
  expect(typed()).toEqual(before)
})

test.each(['无意向', '暂定'])('a requirement is there again after a tap on %s by mistake', async answer => {
  const { page, tap } = await run({}, { customerRequirement: cards.customerRequirement })
  await tap('有意向')
  await page.get('input').setValue('9')
  await tap(answer, '有意向')
  expect(page.get('input').element.value).toBe('9')
})

test('a deleted expense stays deleted', async () => {
  const { page, tap, saves } = await run(
    { visitExpenseList: [{ amount: 5, remark: '停车' }] },
    { todayCost: cards.todayCost },
  )
  expect(page.text()).toContain('合计 5元')
  await tap('删除', '拜访结束')
  expect(saves[0].visitExpenseList).toEqual([])
})

test('a requirement being edited is saved on a question, and the reload ends the editing', async () => {
  const intentionTruckRef = [{ predictBuyCarId: 'A', predictBuyCarName: '牵引车', buyNum: 2 }]
  const intention = { ...emptyIntention(), id: 1, predictBuyTime: '2030-05', intentionTruckRef }
  const { page, tap, saves } = await run({ intention }, { customerRequirement: cards.customerRequirement })
  await tap('编辑')
  await page.get('input').setValue('9')
  await tap('取消', '编辑')
  expect(page.get('input').element.value).toBe('2')
  await page.get('input').setValue('5')
  await tap('保存', '确定')
  expect(saves).toMatchObject([
    { intention: { intentionTruckRef: [{ buyNum: '5' }], competitivenessFlag: 0 } },
  ])
  expect(page.text()).toContain('5台')
})

test("what a colleague's customer wants to buy can be corrected after a save", async () => {
  const { page, tap, saves } = await run({ owner: false }, { customerRequirement: cards.customerRequirement })
  await tap('有意向')
  await page.get('input').setValue('20')
  const { intention } = page.getComponent(VisitCustomerRequirement).props('params')
  const truck = { predictBuyCarId: 'A', predictBuyCarName: '牵引车' }
  Object.assign(intention, { predictBuyTime: '2030-05' })
  Object.assign(intention.intentionTruckRef[0], truck)
  await tap('保存')
  await page.get('input').setValue('2')
  await tap('保存')
  expect(saves[1]).toMatchObject({ buyWill: 1, intention: { intentionTruckRef: [{ buyNum: '2' }] } })
})

test('what was answered or edited about a requirement is there again after the phone has ended the app', async () => {
  const customerRequirement = { customerRequirement: cards.customerRequirement }
  const answering = await run({}, customerRequirement)
  await answering.page.findAll('[role=radio]')[0].trigger('click')
  await endApp()
  const answered = await run({}, customerRequirement)
  expect(answered.page.findAll('[aria-checked=true]').map(one => one.text())).toEqual(['无意向'])

  const intentionTruckRef = [{ predictBuyCarId: 'A', predictBuyCarName: '牵引车', buyNum: 2 }]
  const intention = { ...emptyIntention(), id: 1, predictBuyTime: '2030-05', intentionTruckRef }
  const editing = await run({ intention }, customerRequirement)
  await editing.tap('编辑')
  await editing.page.get('input').setValue('9')
  await endApp()
  const { page, tap } = await run({ intention }, customerRequirement)
  expect(page.get('input').element.value).toBe('9')
  await tap('取消')
  expect(page.text()).toContain('2台')
})

test("a colleague's change of a requirement outlives an editing that is given up", async () => {
  const trucks = (buyNum: number) => [{ predictBuyCarId: 'A', predictBuyCarName: '牵引车', buyNum }]
  const intention = { ...emptyIntention(), id: 1, predictBuyTime: '2030-05', intentionTruckRef: trucks(2) }
  const { page, tap, held, saves } = await run(
    { intention },
    { customerRequirement: cards.customerRequirement },
  )
  await tap('编辑')
  held().intention = { ...intention, intentionTruckRef: trucks(7) }
  await switchApps()
  await tap('取消')
  expect(page.text()).toContain('7台')
  await tap('拜访结束')
  expect(saves).toMatchObject([{ intention: { intentionTruckRef: [{ buyNum: 7 }] } }])
})

test('whether the customer wants to buy is a question only while his own page has no answer', async () => {
  const intention = { ...emptyIntention(), id: 1, predictBuyTime: '2030-05' }
  const { page, held } = await run({ intention }, { customerRequirement: cards.customerRequirement })
  held().intention = emptyIntention()
  await switchApps()
  expect(page.text()).toContain('是否有购车意愿')
  held().intention = intention
  await switchApps()
  expect(page.text()).toMatch(/^(?!.*是否有购车意愿).*2030-05.*编辑/s)
})

test('a visit that has gone on from another phone does so here, and keeps what was typed', async () => {
  const { page, held } = await run(
    { visitType: 1, status: 0 },
    { visitSummary: { view: cards.visitSummary.view } },
  )
  await page.get('textarea').setValue('江陵路口的停车场')
  held().status = 2
  await switchApps()
  expect(page.text()).toContain('拜访详情（进行中）')
  expect(page.get('textarea').element.value).toBe('江陵路口的停车场')
})

test('after a departure, the next step looks for its place once all has loaded again', async () => {
  const events: string[] = []
  const view = defineComponent(() => (events.push('place'), () => null))
  const { tap, api } = await run({ status: 0 }, { place: { view, shows: visit => visit.status === 1 } })
  const load = api.newVisitDetail
  vi.spyOn(api, 'newVisitDetail').mockImplementation(query => (events.push('load'), load(query)))
  await tap('出发拜访', '确定')
  await vi.waitUntil(() => events.includes('place'))
  await flushPromises()
  expect(events.indexOf('place')).toBe(events.length - 1)
})

test('where only the reload has failed, a step is not offered again, and nothing counts as unsaved', async () => {
  const { page, tap, api } = await run(
    { visitType: 1, status: 0 },
    { visitSummary: { view: cards.visitSummary.view } },
  )
  await page.get('textarea').setValue('带上报价单')
  const beforeStep = await api.newVisitDetail({ id: 7 })
  vi.spyOn(api, 'newVisitDetail').mockRejectedValue({}).mockResolvedValueOnce(beforeStep)
  await tap('出发拜访', '确定')
  expect(page.texts('button')).toContain('开始拜访')
  pressBack()
  await flushPromises()
  expect(page.text()).not.toContain('有未保存的数据')
})

test('whoever goes back from a visit that was cancelled on another phone is asked nothing about it', async () => {
  const { page, held } = await run({}, { visitSummary: cards.visitSummary })
  await page.get('textarea').setValue('送保养')
  Object.assign(held(), { status: visitStatuses.cancelled, canEdit: false })
  await switchApps()
  await page.shows('已取消')
  expect(pressBack()).toBe(false)
})

test('a save after the end of a visit keeps what was changed on the page to which the end has led', async () => {
  const { tap, held, saves } = await run({})
  await tap('拜访结束')
  held().transport = { ...defaultTransport(), transportScale: '30' }
  await switchApps()
  await tap('保存')
  expect(saves[1].transport).toMatchObject({ transportScale: '30' })
})

test('a visit that has timed out tells its goals once, and takes no text that nobody could save', async () => {
  const { page } = await run(
    {
      visitType: visitTypes.offline,
      status: 5,
      goalList: [{ goal: '看车' }],
      startAddress: { ...emptyAddress(), actTime: '2029-12-31 09:00:00' },
    },
    { commonModule: cards.commonModule, visitPurpose: cards.visitPurpose },
  )
  expect(page.text().match(/看车/g)).toHaveLength(1)

  const call = await run({ source: 2, status: 5 }, { summary: { view: SummaryCard } })
  expect(call.page.text()).toContain('今日拜访总结')
  expect(call.page.findAll('textarea')).toEqual([])
})

test('a place that is found late does not replace that of a step which another phone has taken meanwhile', async () => {
  simulate({ position: { longitude: 120.2, latitude: 30.2 } })
  const data = {
    ...emptyRegion,
    country: '',
    cityValue: '',
    longitude: 120,
    latitude: 30,
    address: '江陵路1号',
  }
  let find!: () => void
  const source = () =>
    new Promise<{ code: 200; data: typeof data }>(resolve => (find = () => resolve({ code: 200, data })))
  const view = ({ params }: { params: VisitRecord }) => params.departAddress.address
  const { page, held } = await run({ visitType: 1, status: 0 }, { departAddress: { view } }, {}, source)
  const address = '环城西路20号'
  const departAddress = { ...emptyAddress(), address, positioningAddress: address }
  await switchApps(() => Object.assign(held(), { status: 1, departAddress }))
  find()
  await flushPromises()
  expect(page.text()).toContain(address)
})

test('an answer from before a step that comes after it does not take the page back', async () => {
  const { page, tap, api } = await run({ visitType: 1, status: 0 })
  let answer!: () => void
  const before = await api.newVisitDetail({ id: 7 })
  api.newVisitDetail = (() => new Promise(resolve => (answer = () => resolve(before)))) as never
  await switchApps()
  vi.spyOn(api, 'newVisitDetail').mockRejectedValue({}).mockResolvedValueOnce(before)
  await tap('出发拜访', '确定')
  await page.shows('拜访详情（出发中）')
  answer()
  await flushPromises()
  expect(page.text()).toContain('拜访详情（出发中）')
})
