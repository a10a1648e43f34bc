/*
 * Runs the energy, replenishment, TCO and payback pages against the project's test server and
 * checks what they show, send and remember. A typical test signs in, hands a stored route
 * condition and truck to a page through `historyData`, mounts the page and then drives its inputs
 * and buttons. Requests are recorded, held back, failed or replaced through `intercept`, so a test
 * can decide when an answer arrives and what it says. Restarts are played by `endApp` followed by
 * a new `mountPage`, and polling is run through with fake timers that are switched on once the
 * page has opened. Order matters throughout: shared state such as `historyData` or `viewData` has
 * to be set before the mount that reads it.
 */
import { flushPromises, type VueWrapper } from '@vue/test-utils'
import { mapValues } from 'es-toolkit'
import { expect, it, vi } from 'vitest'
import { h } from 'vue'
import {
  allTruckType,
  getGpxInfo,
  predictionForecast,
  predictionQuery,
  queryCondition,
  replenishmentForecast,
  taskResults,
  tcoForecast,
  tcoQuery,
  updateCondition,
  updateCondtionName,
} from '@/api/marketing/energyCalculation'
import * as localFiles from '@/device/localFiles'
import { setLanguage } from '@/locale'
import { shownModals } from '@/runtime/feedback'
import { pressBack } from '@/runtime/stack'
import { endApp, lookElsewhere, mountPage, switchApps, testRouter } from '@/testing/page'
import { cast } from '@server/core/cast'
import { intercept, refused, signInAs } from '@server/testing'
import { getPlaceHolderText, historyData, type EnergyText } from './common'
import PairFields from './component/PairFields.vue'
import TruckSelector from './component/truckSelector.vue'
import History from './condition/myHistoryCondition.vue'
import Payback from './investmentPayback/index.vue'
import { getInvestmentPaybackData } from './investmentPayback/investmentPayback'
import Prediction from './prediction.vue'
import TruckType from './prediction/truckType.vue'
import DesignatedPoints from './replenishment/DesignatedPoints.vue'
import Stops from './replenishmentPlanning.vue'
import TcoHistory from './tco/tcoHistory.vue'
import { viewData } from './tco/tcoViewData'
import Tco from './tcoPrediction.vue'

/** Opens a page as the history does, with the pair that has all four results. */
async function openFromHistory(
  view: typeof Tco,
  user = cast.salesperson,
  answer?: Parameters<typeof intercept>[0],
) {
  // Signing in comes first because the condition and truck queries below already go to the server
  // as this user.
  await signInAs(user)
  const [condition] = await queryCondition({ name: '恒远' })
  const truckType = (await allTruckType({ country: '' }))!.find(truck => truck.modelId === 'E440')
  historyData.set({ condition, truckType })
  // The answer is put in place after the two queries above and before the mount, so it meets the
  // page's own first requests without spoiling the preparation.
  if (answer) intercept(answer)
  const page = await mountPage(view)
  await page.shows(truckType!.name)
  // Waiting for the truck's name first shows that the page has rendered; the absence of the
  // loading text alone would also hold for a page that has not drawn anything yet.
  await expect.poll(() => page.text()).not.toContain('加载中')
  // Takes the last button whose text starts with the given words, so `一键` fits pages whose labels
  // go on differently. When there is no such button the call throws at once, which is why tests
  // wrap it in `vi.waitFor` where the button may still be on its way.
  const tap = (text: string) =>
    page
      .findAll('button')
      .findLast(button => button.text().startsWith(text))!
      .trigger('click')
  return { page, tap }
}

/**
 * Notes the address of each request that passes and hands it to `answer`. An answer of undefined
 * replaces nothing, so with the default the requests are merely watched.
 */
function recordRequests(answer: (url: string) => Promise<Response> | void = () => {}) {
  const urls: string[] = []
  // The address is pushed before the answer is asked for, so requests that are rejected or held
  // open count as sent too.
  intercept(url => (urls.push(url), answer(url)))
  // Filters the live array at the time of the call, so one recorder can be asked repeatedly as
  // more requests come in. The path is matched as a plain substring.
  return (path: string) => urls.filter(url => url.includes(path))
}

/**
 * Each entry is a name with its component; the name fills `%s` in the test titles.
 */
const ownersOnly = Object.entries({ Stops, Tco, Payback })

it.each(ownersOnly)('%s sends nothing for a colleague’s condition', async (_, view) => {
  const { page, tap } = await openFromHistory(view, cast.provinceManager)
  // Recording starts after the page has loaded, so what it holds can only stem from the tap and
  // what follows it.
  const sent = recordRequests()
  await tap('一键')
  await page.shows('只能计算自己创建的工况')
  expect(sent('forecast')).toEqual([])
})

it.each([...ownersOnly, ['Prediction', Prediction] as const])(
  '%s sends no typed name with the former condition’s id',
  async (_, view) => {
    const { page, tap } = await openFromHistory(view)
    const sent = recordRequests()
    // Typing without picking from the list changes only the text, while the pair still holds the
    // condition that was handed over. Sending now would combine the new name with the old id.
    await page.get('.combo-box input').setValue('别的工况')
    await tap('一键')
    await page.shows('工况名称与所选工况不一致')
    expect(sent('forecast')).toEqual([])
  },
)

// Each row gives the request that starts a task, the one that polls for it, the page and the
// buttons to press. The question mark in `ecp?` keeps the poll apart from `ecp/forecast`, which
// would otherwise match as well.
it.each([
  ['ecp/forecast', 'ecp?', Prediction, ['一键']],
  ['erpp/forecast', 'erpp?', Stops, ['一键']],
  ['createFile', 'getPptFtpFile', Stops, ['下载方案', '确认']],
])('doesn’t poll when %s answers after its page has closed', async (start, poll, view, taps) => {
  const { page, tap } = await openFromHistory(view)
  const held: (() => void)[] = []
  const sent = recordRequests(url => {
    if (url.includes(start))
      return new Promise(answer => held.push(() => answer(Response.json({ code: 200 }))))
  })
  for (const text of taps) await vi.waitFor(() => tap(text))
  await expect.poll(() => held).toHaveLength(1)
  // The page has to be gone before the answer is released; the other way round the test would only
  // show that a running poll stops.
  page.unmount()
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  held[0]()
  // Lets the handlers of the released answer run, so that a timer they might start exists before
  // the clock is moved.
  await flushPromises()
  // The polling tests below see a request within 5.5 seconds, so 20 seconds leave room for several
  // rounds.
  await vi.advanceTimersByTimeAsync(20_000)
  expect(sent(poll)).toEqual([])
})

it('keeps what was typed for another truck, and nothing else of the one before', async () => {
  const { page } = await openFromHistory(Tco)
  const valueOf = (label: EnergyText) =>
    page.find<HTMLInputElement>(`input[placeholder="${getPlaceHolderText(label)}"]`)
  const valuesOf = (...labels: EnergyText[]) => labels.map(label => valueOf(label).element.value)
  await expect.poll(() => valueOf('goEnergy').element.value).not.toBe('')
  const known = ['electricTruckPrice', 'electricityPricePerUnit', 'goFuel'] as const
  // Without filled boxes at the start, finding them empty after the change of truck would prove
  // nothing.
  expect(valuesOf(...known)).not.toContain('')
  page.findComponent(TruckSelector).vm.$emit('update:modelValue', 'E600')
  await expect.poll(() => valueOf('goEnergy').element.value).toBe('')
  expect(valuesOf(...known)).toEqual(['', '', ''])
  expect(page.text()).toContain('$ - USD')

  await valueOf('fuelPrice').setValue('7.125')
  await valueOf('electricTruckPrice').setValue('700000')
  // The fuel price survives both changes, while the truck price of 700000 must be gone after the
  // first one because it belonged to the truck before.
  for (const truck of ['E350', 'E600']) {
    page.findComponent(TruckSelector).vm.$emit('update:modelValue', truck)
    await flushPromises()
    await expect.poll(() => page.text()).not.toContain('加载中')
    expect(valuesOf('fuelPrice', 'electricTruckPrice')).toEqual(['7.125', ''])
  }

  await valueOf('goMileage').setValue('88')
  await page.tap('去预测')
  // The outward 1.5 is expected back in `goEnergy`. The mileage of 88 was typed before leaving and
  // has to outlast the return.
  const prediction = { result: taskResults.done, outEnergyConsumption: 1.5, backEnergyConsumption: 0.7 }
  const asked = recordRequests(url => {
    if (url.includes(predictionQuery.path))
      return Promise.resolve(Response.json({ code: 200, data: [prediction] }))
  })
  await switchApps() // while the page opens
  expect(asked(predictionQuery.path)).toEqual([])
  // Only now may the prediction be asked for, and just once; the check above makes sure that the
  // switch during the opening did not trigger it.
  await lookElsewhere()
  await expect.poll(() => asked(predictionQuery.path)).toHaveLength(1)
  await expect.poll(() => valueOf('goEnergy').element.value).toBe('1.5')
  expect(valueOf('goMileage').element.value).toBe('88')
  expect(valueOf('returnMileage').element.value).not.toBe('')
})

it('leads to the former results of a route that was handed over', async () => {
  const { tap } = await openFromHistory(Tco)
  await tap('查看历史记录')
  await expect.poll(() => testRouter.currentRoute.value.path).toMatch(/tcoHistory$/)
})

it.each([200, 500])(
  'keeps only what was typed for a payback when another truck is chosen, whose figures answer %i',
  async status => {
    const { page } = await openFromHistory(Payback)
    const valueOf = (label: EnergyText) =>
      page.get<HTMLInputElement>(`input[placeholder="${getPlaceHolderText(label)}"]`)
    await expect.poll(() => valueOf('energyConsumptionPerKilometer').element.value).not.toBe('')
    await valueOf('driverSalary').setValue('455')
    await valueOf('numberOfDailyOperatingTripsPerBicycle').setValue('7')
    // With 500 only the payback query fails; with 200 it takes its usual course. The TCO query
    // answers with 3 trips in both cases, so the typed 7 has to win over a number from the server.
    intercept(url => {
      if (url.includes('bccec?') && status === 500) return new Response('{}', { status })
      if (url.includes('tcoec?'))
        return Response.json({ code: 200, data: [{ tirpNum: 3, currenciesName: 'CNY' }] })
    })
    page.findComponent(TruckSelector).vm.$emit('update:modelValue', 'E600')
    await expect.poll(() => valueOf('energyConsumptionPerKilometer').element.value).toBe('')
    const shown = {
      driverSalary: '455',
      numberOfDailyOperatingTripsPerBicycle: '7',
      vehicleInsurance: '',
      truckUnitPrice: '',
    }
    // Reads the box that belongs to each key and compares the whole record at once, so a failure
    // names the field that differs.
    expect(mapValues(shown, (_, label) => valueOf(label).element.value)).toEqual(shown)
  },
)

it('reports a payback for the truck and the currency that were sent, since the answer only has the result', async () => {
  const { page, tap } = await openFromHistory(Payback)
  await expect.poll(() => page.get('input').element.value).not.toBe('')
  const sent = recordRequests(url => {
    // The answer holds nothing but the period, so E440 and CNY can only come from what the page
    // kept of its own request.
    if (url.includes('bccec/forecast'))
      return Promise.resolve(Response.json({ code: 200, data: { paybackPeriod: 2.5 } }))
  })
  await tap('一键')
  await page.shows('2.5')
  expect(page.text()).toContain('CNY)')
  await tap('下载方案')
  await tap('确认')
  await expect.poll(() => sent('createFile')).toHaveLength(1)
  expect(sent('createFile')[0]).toMatch(/conditionId=\d+.*vehicleModel=E440/)
})

it('takes the trips of each truck, and those that were entered for all on the route', async () => {
  const { page } = await openFromHistory(Payback)
  const trips = () =>
    page.get<HTMLInputElement>(
      `input[placeholder="${getPlaceHolderText('numberOfDailyOperatingTripsPerBicycle')}"]`,
    )
  // Chooses a truck whose TCO figures name the given trips and returns what the box then shows.
  // The payback query answers with an empty list, so no stored payback can supply another number.
  async function choose(vehicleModel: string, tirpNum: number) {
    intercept(url => {
      if (url.includes('tcoec?')) return Response.json({ code: 200, data: [{ tirpNum }] })
      if (url.includes('bccec?')) return Response.json({ code: 200, data: [] })
    })
    page.findComponent(TruckSelector).vm.$emit('update:modelValue', vehicleModel)
    await flushPromises()
    await expect.poll(() => page.text()).not.toContain('加载中')
    return trips().element.value
  }
  // The awaits in the array run one after the other, so the two choices never overlap. The page
  // starts with E440, so beginning with E600 makes each step a real change.
  expect([await choose('E600', 3), await choose('E440', 4)]).toEqual(['3', '4'])
  await trips().setValue('7')
  expect([await choose('E600', 3), await choose('E440', 4)]).toEqual(['7', '7'])
})

// The price is taken only when its currency is the typed one: 450,000 in USD stays 450,000, while
// in CNY it becomes null instead of being shown as dollars. The 3 trips carry no currency and are
// taken in both rows.
it.each([
  ['USD', 450_000],
  ['CNY', null],
])('takes a truck’s price in %s beside what was typed in dollars', async (currenciesName, vehiclePrice) => {
  await signInAs(cast.salesperson)
  const [{ id: conditionId = 0, name: conditionName }] = await queryCondition({ name: '恒远' })
  // The symbol is ¥ in both rows, so it is `currenciesName` that decides, and the typed `$` must
  // remain in the result.
  const tco = { electricVehiclePrice: 450_000, tirpNum: 3, symbol: '¥', currenciesName }
  intercept(url => (url.includes('tcoec?') ? Response.json({ code: 200, data: [tco] }) : undefined))
  const typed = { tirpDriverSalary: 455, symbol: '$', currenciesName: 'USD' }
  expect(
    await getInvestmentPaybackData({ conditionId, conditionName, vehicleModel: 'E600' }, typed),
  ).toMatchObject({ ...typed, tirpNum: 3, vehiclePrice })
})

it('keeps the stops that were entered, and the temperature, for another truck on the same route', async () => {
  const { page } = await openFromHistory(Stops)
  const temperature = () => page.get<HTMLInputElement>('input[maxlength="6"]').element
  await expect.poll(() => temperature().value).not.toBe('')
  // Reads the prop anew at each call, since the list may be replaced in between.
  const stops = () => page.findComponent(DesignatedPoints).props('modelValue')
  page
    .findComponent(DesignatedPoints)
    .vm.$emit('update:modelValue', [{ name: '', type: 0, distance: 120, isPreset: 1 }])
  await page.get('input[maxlength="6"]').setValue('-31')
  page.findComponent(TruckSelector).vm.$emit('update:modelValue', 'E600')
  await flushPromises()
  await expect.poll(() => page.text()).not.toContain('加载中')
  expect(temperature().value).toBe('-31')
  expect(stops()).toMatchObject([{ distance: 120 }])

  const route = page.findComponent(PairFields).props('pair').condition
  // Selects a copy of the route that is already set. A different object with the same content must
  // not count as another route and clear the stops.
  page.getComponent({ name: 'ComboBox' }).vm.$emit('select', { ...route })
  await flushPromises()
  expect(stops()).toMatchObject([{ distance: 120 }])
})

it('loads what is known of a truck that was chosen before the route was confirmed', async () => {
  const { page } = await openFromHistory(Stops)
  const route = page.findComponent(PairFields).props('pair').condition
  // Typing part of a name leaves the route unconfirmed, so the truck chosen next must not cause a
  // request yet.
  await page.get('.combo-box input').setValue('恒')
  const asked = recordRequests()
  page.findComponent(TruckSelector).vm.$emit('update:modelValue', 'E600')
  await flushPromises()
  expect(asked('E600')).toEqual([])
  page.getComponent({ name: 'ComboBox' }).vm.$emit('select', { ...route })
  // The selection completes the pair and has to make up for the load that was held back, with
  // exactly one request for E600.
  await expect.poll(() => asked('E600')).toHaveLength(1)
})

it.each([
  ['Tco', Tco, 'fuelPrice'],
  ['Payback', Payback, 'shippingCostPerTonUnitPriceIncludingTax'],
] as const)('%s has its route, its truck and its prices again after a restart', async (_, view, label) => {
  const boxOn = (page: VueWrapper) =>
    page.get<HTMLInputElement>(`input[placeholder="${getPlaceHolderText(label)}"]`)
  const { page, tap } = await openFromHistory(view)
  await boxOn(page).setValue('7.25')
  await tap('一键')
  await page.shows('下载方案')
  // Typed after the calculation with 7.25, so the box can only show 7.125 later if the restart
  // brings back the latest input and not the calculated one.
  await boxOn(page).setValue('7.125')
  await endApp()
  const again = await mountPage(view)
  await expect.poll(() => boxOn(again).element.value).toBe('7.125')
  expect(again.text()).toContain('E440')
})

it.each([
  ['Tco', Tco, 'fuelPrice'],
  ['Payback', Payback, 'shippingCostPerTonUnitPriceIncludingTax'],
] as const)(
  '%s has what was entered before its route and truck again after a restart',
  async (_, view, label) => {
    const boxOn = (page: VueWrapper) =>
      page.get<HTMLInputElement>(`input[placeholder="${getPlaceHolderText(label)}"]`)
    await signInAs(cast.salesperson)
    const page = await mountPage(view)
    await boxOn(page).setValue('7.125')
    // Going back with unsaved input raises a question, which is left unanswered here. The app ends
    // while it is open, and the input must still be there at the next start.
    pressBack()
    await expect.poll(() => shownModals.at(-1)?.content).toContain('未保存')
    await endApp()
    expect(boxOn(await mountPage(view)).element.value).toBe('7.125')
  },
)

it.each([
  ['ecp?', Prediction],
  ['erpp?', Stops],
])('goes on waiting for the server when the answer of %s gets lost', async (poll, view) => {
  const { page, tap } = await openFromHistory(view)
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  let refusal: Response | undefined
  const sent = recordRequests(url => {
    // A rejection with a TypeError is what fetch gives when the network fails. Once `refusal` is
    // set, the server is reached and says no.
    if (url.includes(poll)) return refusal ? Promise.resolve(refusal) : Promise.reject(new TypeError())
  })
  await tap('一键')
  // Moves the clock by one polling round, lets the answers be handled and tells whether the page
  // still shows that it is calculating.
  const waits = async () => {
    await vi.advanceTimersByTimeAsync(5500)
    await flushPromises()
    return page.text().includes('计算中')
  }
  // Two rounds make 11 seconds and two lost polls, and the page keeps waiting. The 404 in the
  // third round ends the wait and its message reaches the user.
  expect([await waits(), await waits()]).toEqual([true, true])
  expect(sent(poll)).toHaveLength(2)
  refusal = Response.json({ code: 404, message: '工况不存在' }, { status: 404 })
  expect(await waits()).toBe(false)
  expect(shownModals.at(-1)?.content).toBe('工况不存在')
})

it.each([
  ['ecp?', Prediction, '预测失败，请稍后再试'],
  ['erpp?', Stops, '计算失败，请稍后再试'],
])('says so when the server ends %s without a result', async (poll, view, text) => {
  const { tap } = await openFromHistory(view)
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  recordRequests(url => {
    // An empty list means that the server has nothing to wait for, unlike the row with `result: 0`
    // in the next test. The whole list of dialogs is compared, so the message may appear only
    // once.
    if (url.includes(poll)) return Promise.resolve(Response.json({ code: 200, data: [] }))
  })
  await tap('一键')
  await vi.advanceTimersByTimeAsync(5500)
  await flushPromises()
  expect(shownModals.map(({ content }) => content)).toEqual([text])
})

it('goes on waiting for a prediction that names no task yet', async () => {
  const { page, tap } = await openFromHistory(Prediction)
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const sent = recordRequests(url => {
    if (url.includes('ecp?')) return Promise.resolve(Response.json({ code: 200, data: [{ result: 0 }] }))
  })
  await tap('一键')
  // Covers two polling rounds; a second request shows that the first answer was not taken as an
  // end.
  await vi.advanceTimersByTimeAsync(10_500)
  await flushPromises()
  expect(sent('ecp?')).toHaveLength(2)
  expect(page.text()).toContain('计算中')
})

it('shows the map of a route whose track has failed to load, once the line is back', async () => {
  let isDown = true
  // Passed in at the opening so that the page's own first load of the track fails as well;
  // `isDown` later lets the same handler step aside.
  const { page, tap } = await openFromHistory(Stops, cast.salesperson, url => {
    if (isDown && url.includes(getGpxInfo.path)) return Promise.reject(new TypeError())
  })
  const hasMap = () => page.find('.van-popup[aria-label="查看地图"]').exists()
  await tap('查看地图')
  await page.shows('查询失败')
  expect(hasMap()).toBe(false)
  isDown = false
  // The second tap has to ask for the track again; a remembered failure would keep the map from
  // opening.
  await tap('查看地图')
  await expect.poll(hasMap).toBe(true)
})

it('goes on waiting for a report when an answer gets lost, until the server refuses', async () => {
  const { tap } = await openFromHistory(Stops)
  // Functions rather than ready promises, so the rejection comes into being only when a poll asks
  // for it and is not reported as unhandled before that.
  const answers: (() => Promise<Response>)[] = [
    () => Promise.reject(new TypeError()),
    () => Promise.resolve(Response.json({ code: 404, message: '报告不存在' }, { status: 404 })),
  ]
  const sent = recordRequests(url => (url.includes('getPptFtpFile') ? answers.shift()?.() : undefined))
  await vi.waitFor(() => tap('下载方案'))
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  // Under fake timers `vi.waitFor` advances the clock itself between its tries, so it still works
  // after the switch.
  await vi.waitFor(() => tap('确认'))
  await expect.poll(() => sent('createFile')).toHaveLength(1)
  const failsAfterRound = async () => {
    await vi.advanceTimersByTimeAsync(5500)
    await flushPromises()
    return shownModals.some(({ content }) => content?.startsWith('下载失败'))
  }
  // The first round meets the lost answer and stays silent; the second meets the 404 and reports
  // the failure.
  expect([await failsAfterRound(), await failsAfterRound()]).toEqual([false, true])
})

it('fetches a report again after the phone has thrown it away', async () => {
  const { tap } = await openFromHistory(Stops)
  // Both device functions are replaced, so the calls of `downloadFile` count how often the report
  // was really fetched.
  const fetch = vi.spyOn(localFiles, 'downloadFile').mockResolvedValue({ name: '', uri: '' })
  const open = vi.spyOn(localFiles, 'openFile').mockResolvedValue()
  await vi.waitFor(() => tap('下载方案'))
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  async function opens(times: number) {
    await vi.waitFor(() => tap('下载方案'))
    await vi.waitFor(() => tap('确认'))
    // Moves on second by second until the file has been opened the expected number of times, then
    // gives one more second for what follows the opening.
    while (open.mock.calls.length < times) await vi.advanceTimersByTimeAsync(1000)
    await vi.advanceTimersByTimeAsync(1000)
    return fetch.mock.calls.length
  }
  expect(await opens(1)).toBe(1)
  // Fails a single opening; later calls resolve again. The second round thus still counts one
  // download, and only the third, having learnt that the file is gone, makes it two.
  open.mockRejectedValueOnce(new Error('The file does not exist'))
  expect(await opens(2)).toBe(1)
  expect(await opens(3)).toBe(2)
})

it.each([
  ['ecp?', Prediction, '预测结果'],
  ['erpp?', Stops, '下载方案'],
])('offers another try when the answer of %s gets lost at the opening', async (query, view, result) => {
  let isDown = true
  const { page, tap } = await openFromHistory(view, cast.salesperson, url => {
    if (isDown && url.includes(query)) return Promise.reject(new TypeError())
  })
  await page.shows('重试')
  // While the query is unanswered the page must not offer a result, since it cannot know whether
  // there is one.
  expect(page.text()).not.toContain(result)
  isDown = false
  await tap('重试')
  await page.shows(result)
})

it.each([
  ['tcoec?', Tco, 'fuelPrice', 'electricityPricePerUnit'],
  ['bccec?', Payback, 'truckUnitPrice', 'shippingCostPerTonUnitPriceIncludingTax'],
] as const)('fills in what %s tells late, and leaves what was typed', async (query, view, typed, late) => {
  let isDown = true
  const { page, tap } = await openFromHistory(view, cast.salesperson, url => {
    if (isDown && url.includes(query)) return Promise.reject(new TypeError())
  })
  const valueOf = (label: EnergyText) =>
    page.get<HTMLInputElement>(`input[placeholder="${getPlaceHolderText(label)}"]`)
  await page.shows('重试')
  expect(valueOf(late).element.value).toBe('')
  // Typed while the stored figures are still missing. The retry then brings them, and they may
  // fill only boxes the user has not touched: 7.12 stays and the empty one is filled.
  await valueOf(typed).setValue('7.12')
  isDown = false
  await tap('重试')
  await expect.poll(() => valueOf(late).element.value).not.toBe('')
  expect(valueOf(typed).element.value).toBe('7.12')
})

it('takes nothing from a route that has changed since the last calculation, but its prices', async () => {
  await signInAs(cast.salesperson)
  const [condition] = await queryCondition({ name: '恒远' })
  await tcoQuery({ conditionId: condition.id!, vehicleModel: 'E440' })
  // A different weight makes the earlier energy and mileage figures unfit for this route, whereas
  // the fuel price of 6.8 does not depend on it.
  await updateCondition({ ...condition, outTotalWeight: 20 })
  const { page } = await openFromHistory(Tco)
  await page.shows('去预测')
  const valueOf = (label: EnergyText) =>
    page.get<HTMLInputElement>(`input[placeholder="${getPlaceHolderText(label)}"]`).element.value
  expect([valueOf('fuelPrice'), valueOf('goEnergy'), valueOf('goMileage')]).toEqual(['6.8', '', ''])
})

it('refuses in the language of the app', async () => {
  await signInAs(cast.salesperson)
  await setLanguage('en')
  const [one, other] = await queryCondition()
  const point = { name: '', type: 0, distance: 9999 }
  const stops = { vehicleModel: 'E440', regionalExtremeTemperature: 0, refuelPointList: [point] }
  // Puts the first condition's name on the second one's id, so it clashes with the first. The id 0
  // below belongs to no condition, and the stop at 9999 lies beyond the end of the route.
  await refused(updateCondtionName({ ...one, id: other.id! }), /of this name already/)
  await refused(updateCondtionName({ ...one, id: 0 }), /does not exist/)
  await refused(replenishmentForecast({ ...stops, conditionId: one.id! }), /beyond .* at \d+(\.\d+)?km/)
})

it('names the empty fields, in English too', async () => {
  await signInAs(cast.salesperson)
  await setLanguage('en')
  const page = await mountPage(Tco)
  await page.tap('Calculate')
  for (const text of ['Route condition is required', 'Fuel price is required'])
    expect(page.text()).toContain(text)
})

it('names a truck that the country doesn’t offer', async () => {
  await signInAs(cast.salesperson)
  const page = await mountPage(() => h(TruckSelector, { modelValue: 'D420', country: 'Thailand' }))
  await page.shows('D420 8×4')
})

it('shows a stored calculation with its own prices, not with those that wait on the page below, also after a restart', async () => {
  const { page } = await openFromHistory(Tco)
  const price = `input[placeholder="${getPlaceHolderText('fuelPrice')}"]`
  await page.get(price).setValue('9')
  // Ends the app with an unsaved 9 in the box, which leaves a draft that competes with the stored
  // calculation opened below.
  await endApp()
  const [{ id = 0 }] = await queryCondition({ name: '恒远' })
  const [stored] = (await tcoQuery({ conditionId: id, vehicleModel: 'E440' }))!
  viewData.set(stored)
  // `viewData` is set once, before the loop. The second pass therefore has to find the calculation
  // through what outlasted the restart, and still not the draft.
  for (let start = 0; start < 2; start++) {
    const again = await mountPage(Tco)
    await again.shows('差价回收期')
    await expect.poll(() => again.text()).not.toContain('加载中')
    expect(again.get<HTMLInputElement>(price).element.value).toBe(String(stored.oilEnergyPrice))
    await endApp()
  }
})

it('finds a former calculation after a restart as its user has left it, and then as he has made it anew', async () => {
  await signInAs(cast.salesperson)
  const [{ id = 0, name }] = await queryCondition({ name: '恒远' })
  const [stored] = (await tcoQuery({ conditionId: id, vehicleModel: 'E440' }))!
  viewData.set({ ...stored, conditionName: name })
  // Mounts without setting `viewData` again, so the second and third openings rest on what was
  // kept from before.
  const open = async () => {
    const page = await mountPage(Tco)
    await page.shows('差价回收期')
    await expect.poll(() => page.text()).not.toContain('加载中')
    const price = page.get<HTMLInputElement>(
      `input[placeholder="${getPlaceHolderText('electricTruckPrice')}"]`,
    )
    return { page, price }
  }
  const first = await open()
  await first.price.setValue('380000')
  await endApp()
  const again = await open()
  // The box shows thousands separators, so the typed 380000 comes back as 380,000.
  expect(again.price.element.value).toBe('380,000')
  await again.page
    .findAll('button')
    .find(one => one.text().startsWith('一键'))!
    .trigger('click')
  await again.page.shows('0 年')
  await endApp()
  // The recalculated result has to replace the stored one; otherwise this start would show the old
  // period beside the new price.
  const last = await open()
  expect(last.price.element.value).toBe('380,000')
  await last.page.shows('0 年')
})

it('shows the former calculation that was chosen, not one for the same truck over which the phone has ended the app', async () => {
  await signInAs(cast.salesperson)
  const conditions = await queryCondition()
  const known = conditions.find(one => one.name.startsWith('恒远'))!
  const other = conditions.find(one => one.id !== known.id)!
  const [stored] = (await tcoQuery({ conditionId: known.id!, vehicleModel: 'E440' }))!
  // Gives a second route a calculation with the same truck and figures. Both histories then show
  // 1.61 年, and only the condition's name tells the pages apart.
  await tcoForecast({ ...stored, conditionId: other.id!, conditionName: other.name })
  for (const { id, name: conditionName } of [known, other]) {
    const history = await mountPage(TcoHistory, { conditionId: String(id), conditionName })
    await history.shows('1.61 年')
    await history.get('article button').trigger('click')
    await expect.poll(() => testRouter.currentRoute.value.path).toMatch(/tcoPrediction$/)
    const page = await mountPage(Tco, testRouter.currentRoute.value.query as Record<string, string>)
    await page.shows('差价回收期')
    expect(page.get('input').element.value).toBe(conditionName)
    // Ending the app over the first calculation leaves it behind for the second pass, which must
    // open the other one nevertheless.
    await endApp()
    // Leaves the address of the TCO page; otherwise the wait for it in the next pass would succeed
    // before the tap had led anywhere.
    await testRouter.push('/')
  }
})

it('finds both histories as they are now, back from a page that they have opened', async () => {
  await signInAs(cast.salesperson)
  const [{ id = 0, ...condition }] = await queryCondition({ name: '恒远' })
  const history = await mountPage(History)
  await history.shows(condition.name)
  const renamed = { customer: '恒远', start: '港口', dest: '园区', description: '', name: '恒远-港口-园区' }
  await updateCondtionName({ id, ...renamed })
  // Renaming happened directly through the API, so the mounted list can learn of it only by
  // reading again when the user returns.
  await switchApps()
  await history.shows(renamed.name)

  const calculations = await mountPage(TcoHistory, { conditionId: String(id) })
  await calculations.shows('1.61 年')
  const [stored] = (await tcoQuery({ conditionId: id, vehicleModel: 'E440' }))!
  // Equal prices for both vehicles leave no difference to earn back, so the period falls from 1.61
  // to 0 years.
  await tcoForecast({ ...stored, oilVehiclePrice: stored.electricVehiclePrice })
  await switchApps()
  await calculations.shows('0 年')
})

it('no longer shows a condition that a slow line has deleted while its user looked at another app', async () => {
  await signInAs(cast.salesperson)
  const history = await mountPage(History)
  await history.shows('恒远物流')
  let answer = () => {}
  intercept((_, { method }) => {
    // Holds the deletion open until `answer` is called. It resolves with nothing, so the request
    // then goes on to the server as usual.
    if (method === 'DELETE') return new Promise<void>(resolve => (answer = resolve))
  })
  await history.tap('管理')
  await history.get('[aria-label=删除]').trigger('click')
  await history.tap('确认')
  // Coming back while the deletion is pending lets the list be read with the condition still in
  // it. The deletion lands afterwards, and that older list must not keep the entry on screen.
  await switchApps()
  answer()
  await history.shows('删除成功')
  await expect.poll(() => history.text()).not.toContain('恒远物流')
})

it('still leads to a truck’s results when the route has moved to a country that doesn’t offer it', async () => {
  await signInAs(cast.salesperson)
  const [condition] = await queryCondition({ name: '恒远' })
  // The prediction has to exist before the country changes, because it is what ties D420 to this
  // route in the history.
  await predictionForecast({ conditionId: condition.id!, vehicleModel: 'D420' })
  await updateCondition({ ...condition, country: 'Thailand' })
  const history = await mountPage(History)
  // Retries until the list has loaded and has something to unfold, since `get` throws while the
  // element is missing.
  await vi.waitFor(() => history.get('[aria-expanded]').trigger('click'))
  await history.findAll('[aria-label="能耗预测"]').at(-1)!.trigger('click')
  await expect.poll(() => testRouter.currentRoute.value.query.vehicleModel).toBe('D420')

  const truck = await mountPage(TruckType, { vehicleModel: 'D420', country: 'Thailand' })
  await truck.shows('KV-D420-BEV')
})

it('tells whoever has no route condition yet to enter one first', async () => {
  await signInAs(cast.northSalesperson)
  const page = await mountPage(Prediction)
  await page.get('input').trigger('focus')
  await page.shows('暂无工况，请先录入工况')
  // The two messages differ: an empty box asks for a first condition, while a typed name without a
  // match only says that nothing was found.
  await page.get('input').setValue('没有的工况')
  await page.shows('暂无数据')
})
