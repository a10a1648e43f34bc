/*
 * Exercises the energy calculation through its API calls, as a salesperson who owns the demo
 * conditions and as a province manager who can see them. The tests mostly start from the
 * salesperson's first condition and the truck E440, change something and query the outcome.
 * Forecasts and reports finish as the clock advances, so a test calls wait between starting one
 * and reading it. The figures expected of the cost and payback tests can be worked out by hand
 * from their inputs.
 */
import { expect, it } from 'vitest'
import * as api from '@/api/marketing/energyCalculation'
import { plus } from '@/utils/money'
import { cast } from '@server/core/cast'
import { now, setClock } from '@server/core/clock'
import { http, person, refused } from '@server/testing'

const [chen, zhou] = [person(cast.salesperson), person(cast.provinceManager)]
const longRoute = async () => (await chen(api.ownConditions))![0]
const demoPair = async () => ({ conditionId: (await longRoute()).id!, vehicleModel: 'E440' })
/**
 * Moves the clock instead of sleeping, which is enough for a started calculation or report to be
 * finished at the next query.
 */
const wait = () => setClock(now() + 5000)
/**
 * A null start stands for a segment whose beginning hasn't been given; roadAt passes over such
 * segments in its search.
 */
const segment = (startMileage: number | null, endMileage: number) => ({
  startMileage,
  endMileage,
  pavementCondition: 1,
})

it.each<Partial<api.ConditionRecord>>([
  { outTotalWeight: 60 },
  { outAtmosphereTemperature: -20 },
  { outWindSpeed: 10 },
  { outPavementCondition: 4 },
  { trailerType: 2 },
])('needs more energy with %o', async change => {
  const [condition, pair] = [await longRoute(), await demoPair()]
  // Read before the update, because changing any of these values removes the stored prediction.
  const [before] = (await chen(api.predictionQuery, pair))!
  await chen(api.updateCondition, { ...condition, ...change })
  await chen(api.predictionForecast, pair)
  // Right after the start the record exists with result 0, not yet done.
  expect(await chen(api.predictionQuery, pair)).toMatchObject([{ result: 0 }])
  wait()
  expect((await chen(api.predictionQuery, pair))![0].outEnergyConsumption).toBeGreaterThan(
    before.outEnergyConsumption!,
  )
})

// In the two rows on mixed roads, the first has segments that overlap between kilometres 5 and 10,
// and the second has a single segment that ends at kilometre 10.
it.each<[Partial<api.ConditionRecord>, string]>([
  [{ name: '北岭砂石-北岭矿区-临港搅拌站' }, '同名'],
  [{ outTotalWeight: 0 }, '货重'],
  [{ backAtmosphereTemperature: 50 }, '返程气温'],
  [{ outGpx: '../../package.json' }, '路线文件'],
  [
    { outPavementCondition: 0, outMixedDetails: [segment(0, 10), segment(5, 15), segment(null, 1)] },
    '混合路况',
  ],
  [{ outPavementCondition: 0, outMixedDetails: [segment(0, 10)] }, '混合路况'],
])('refuses a condition with %o', async (change, message) => {
  // The new name keeps the other rows from failing as duplicates of the condition they are copied
  // from. The change is spread last, so the first row can still put a taken name back.
  await refused(
    chen(api.saveCondition, { ...(await longRoute()), name: '甲-乙-丙', ...change }),
    new RegExp(message),
  )
})

it('samples a short and a long trip at the same distances', async () => {
  const [[long, short], pair] = [(await chen(api.ownConditions))!, await demoPair()]
  // Just the file of the way back is replaced; its mileage is measured again on the server, as the
  // last checks show.
  await chen(api.updateCondition, { ...long, backGpx: short.backGpx })
  await chen(api.predictionForecast, pair)
  wait()
  const [prediction] = (await chen(api.predictionQuery, pair))!
  const [out, back] = [prediction.outMileEnergy!, prediction.backMileEnergy!].map(text => JSON.parse(text))
  // The last sample of a trip lies at its own end rather than on a common step, so it is left out
  // for the shorter way back.
  expect(back.mileage.slice(0, -1)).toEqual(out.mileage.slice(0, back.mileage.length - 1))
  // The curve is in metres and the condition in kilometres.
  expect(out.mileage.at(-1) / 1000).toBeCloseTo(long.outMileage!, 1)
  expect(back.mileage.at(-1) / 1000).toBeCloseTo(short.backMileage!, 1)
  // The last energy value is the total for the trip, so dividing it by the kilometres must give
  // the average consumption, apart from rounding.
  expect(back.energy.at(-1) / short.backMileage!).toBeCloseTo(prediction.backEnergyConsumption!, 2)
})

it('finds one’s own condition before a colleague’s of the same name', async () => {
  const [{ name }] = (await zhou(api.ownConditions))!
  // Accepted although the name is taken, since names are unique per member.
  await chen(api.saveCondition, { ...(await longRoute()), name })
  // Asking as both members matters: whatever order the conditions are stored in, one of the two
  // would get the wrong one first without the sorting.
  for (const asker of [chen, zhou])
    expect(await asker(api.conditionsByName, { name })).toMatchObject([{ isOwner: true }, { isOwner: false }])
})

it.each([
  ['track', ['trkpt']],
  ['route', ['rtept']],
  ['route and a track', ['rtept', 'trkpt']],
])('measures the way once of a file with a %s', async (_, tags) => {
  // The two points are 0.1 degrees of latitude apart on one meridian, about 11.12 km. A file that
  // holds both a route and a track describes this way twice, and counting both would at least
  // double the distance.
  const points = tags.flatMap(tag => [50, 50.1].map(lat => `<${tag} lat="${lat}" lon="8"/>`))
  const path = await chen(api.uploadGpxFileBase64, { name: 'a.gpx', data: btoa(points.join('')) })
  expect(await chen(api.getGpxInfo, { gpxFilePath: path! })).toMatchObject({
    totalDistance: expect.closeTo(11.12, 1),
  })
})

it('refuses a file without a track', async () => {
  await refused(chen(api.uploadGpxFileBase64, { name: 'a.gpx', data: btoa('<gpx/>') }), /轨迹/)
})

it('calculates only for the trucks of the condition’s country', async () => {
  const condition = await longRoute()
  const predict = () => chen(api.predictionForecast, { conditionId: condition.id!, vehicleModel: 'D420' })
  // This must succeed first. It shows that the truck is offered in the original country, so the
  // refusal below can only come from the change.
  await predict()
  await chen(api.updateCondition, { ...condition, country: 'Thailand' })
  await refused(predict(), /没有该车型/)
})

it('has demo calculations, also after a second route of the same customer was saved', async () => {
  const pair = await demoPair()
  await chen(api.saveCondition, { ...(await longRoute()), name: '恒远物流-澄湾港-临港码头' })
  expect(await chen(api.predictionQuery, pair)).toHaveLength(1)
})

// Results are shared between members, while usages belong to one member, and this test depends on
// both.
it('lets a colleague predict, but neither change nor calculate nor delete', async () => {
  const [condition, pair] = [await longRoute(), await demoPair()]
  expect(await zhou(api.conditionsByName, { name: '恒远' })).toMatchObject([{ isOwner: false }])
  await refused(zhou(api.updateCondition, condition), /自己创建/)
  await refused(zhou(api.tcoForecast, (await zhou(api.tcoQuery, pair))![0]), /自己创建/)
  await zhou(api.predictionForecast, pair)
  // One entry is a condition of the colleague's own, the other the one just used for a prediction.
  expect(await zhou(api.getHistorycondition)).toHaveLength(2)
  await zhou(api.deleteHistoryCondtion, pair)
  expect(await zhou(api.getHistorycondition)).toHaveLength(1)
  // The colleague's deletion took away neither the owner's usage nor the results. The prediction
  // shows as not done because it was started anew and the clock hasn't moved since.
  expect((await chen(api.getHistorycondition))![0].vmList).toMatchObject([{ isEcp: false, isTco: true }])
})

it('plans stops that keep the battery from running low, within the route', async () => {
  const [condition, pair] = [await longRoute(), await demoPair()]
  const plan = (distance: number) =>
    chen(api.replenishmentForecast, {
      ...pair,
      regionalExtremeTemperature: -20,
      refuelPointList: [{ name: '1', type: 0, distance }],
    })
  await refused(plan(999), /超出/)
  await plan(30)
  wait()
  const [{ refuelPointDataList: stops = [], refuelPointList }] = (await chen(api.replenishmentQuery, pair))!
  // The first stop is the start, and mileage counts from the previous stop in metres, so the
  // designated charge at 30 km comes second.
  expect(stops[1].mileage).toBe(30_000)
  // A preset of 0 marks a charge that the planner added by itself.
  expect(refuelPointList.map(point => point.isPreset)).toContain(0)
  // The charge of a stop is the one on arrival, before charging, and 15 percent is the reserve
  // below which planStops sends no truck on.
  expect(Math.min(...stops.map(stop => stop.soc!))).toBeGreaterThanOrEqual(15)
  // The distances between stops add up to the whole journey; doubling the way out works because
  // this route is about as long in both directions.
  expect(plus(...stops.map(stop => stop.mileage)) / 1000).toBeCloseTo(2 * condition.outMileage!, 1)
})

it('compares the costs of both fleets', async () => {
  const [stored] = (await chen(api.tcoQuery, await demoPair()))!
  // 600 trips a year, each of 70 l at 7, or of 250 kWh at 0.8.
  const tco = (await chen(api.tcoForecast, {
    ...stored,
    vehicleNum: 2,
    oilOutMileage: 100,
    oilBackMileage: 100,
    oilOutEnergyConsumption: 0.4,
    oilBackEnergyConsumption: 0.3,
    oilEnergyPrice: 7,
    oilVehiclePrice: 400_000,
    electricOutMileage: 100,
    electricBackMileage: 100,
    electricOutEnergyConsumption: 1.5,
    electricBackEnergyConsumption: 1,
    electricEnergyPrice: 0.8,
    electricVehiclePrice: 600_000,
  }))!
  const lists = [
    tco.oilCostList,
    tco.electricCostList,
    tco.electricCarbonBenefitList,
    tco.oilCarbonBenefitList,
  ]
  // The electric trucks cost 400,000 more and save 294,000 - 120,000 = 174,000 a year, so they
  // break even after 2.3 years.
  expect(tco).toMatchObject({ differenceBackPeriod: 2.3, carbonBenefit: 3 })
  // Amounts are in units of 10,000. The cost lists begin with the purchase in year 0 and have six
  // entries; the benefit lists begin with year 1 and have five.
  expect(lists.map(list => list!.map(({ cost }) => cost))).toEqual([
    [80, 109.4, 138.8, 168.2, 197.6, 227],
    [120, 132, 144, 156, 168, 180],
    [17.4, 34.8, 52.2, 69.6, 87],
    [0.6, 1.2, 1.8, 2.4, 3],
  ])
})

it('works out the payback from amounts without tax', async () => {
  const [stored] = (await chen(api.investmentPaybackResultGet, await demoPair()))!
  // Ten trucks make 500 trips a month.
  const payback = await chen(api.investmentPaybackForecast, {
    ...stored,
    vehiclePrice: 565_000,
    yearInterestRate: 12,
    repaymentPeriod: 12,
    hangCarPrice: 113_000,
    buyCarHangCarFirstPay: 100,
    chargePileSingleBuildPrice: 109_000,
    siteCost: 109_000,
    electricityPrice: 1,
    servicePrice: 0.13,
    lineTotalMileage: 200,
    tirpNum: 2,
    freightPrice: 43.6,
    energyConsumption: 1.5,
    tirpDriverSalary: 200,
    vehicleInsuranceYear: 25_440,
    vehicleTireChangeFee: 2260,
  })
  // The trucks cost 10 × 565,000 / 1.13 = 5,000,000, shown as 500. Electricity is 500 trips × 200
  // km × 1.5 kWh = 150,000 kWh at 1.13 with tax, which leaves 15. The payback period is 655 / (12
  // × 23.81) = 2.29 years.
  expect(payback).toMatchObject({
    investment: { trucks: 500, trailers: 100, purchaseTax: 5, charging: 50 },
    totalInvestment: 655,
    costs: { drivers: 10, electricity: 15, insurance: 2, interest: 2.49, tires: 2, tax: 1.8 },
    totalCost: 36.19,
    monthIncome: 60,
    monthProfit: 23.81,
    paybackPeriod: 2.29,
  })
})

it('knows no break-even for a truck that costs more to run', async () => {
  const [tco] = (await chen(api.tcoQuery, await demoPair()))!
  // Makes sure that the demo data has a break-even to lose.
  expect(tco.differenceBackPeriod).toBeGreaterThan(0)
  const dearer = await chen(api.tcoForecast, { ...tco, electricEnergyPrice: 9 })
  expect(dearer!.electricEnergyPrice).toBe(9)
  // compareCosts gives null when nothing is saved, and the caller receives the field as undefined.
  expect(dearer!.differenceBackPeriod).toBeUndefined()
})

it.each(Object.values(api.entrances))(
  'writes the report of entrance %i as slides and PDF',
  async entrance => {
    const asked = { ...(await demoPair()), entrance, language: 'ar-CN' as const }
    await chen(api.createSolutionFile, asked)
    // An empty list means that the files are still being written.
    expect(await chen(api.getSolutionResult, asked)).toEqual({ fileUrl: [] })
    wait()
    const { fileUrl = [] } = (await chen(api.getSolutionResult, asked))!
    const files = await Promise.all(
      fileUrl.map(async address =>
        (await http(address, { method: 'GET', headers: {}, timeOut: 1000 })).text(),
      ),
    )
    // Slides are a ZIP archive, which starts with "PK", and a PDF starts with "%PDF".
    expect(files.map(file => file.slice(0, 2))).toEqual(['PK', '%P'])
  },
  30_000,
)

it('drops the results that other loads have made old, and keeps the prices that were entered', async () => {
  const [condition, pair] = [await longRoute(), await demoPair()]
  const known = async () => ({
    prediction: (await chen(api.predictionQuery, pair))!.length,
    stops: (await chen(api.replenishmentQuery, pair))!.length,
    tco: (await chen(api.tcoQuery, pair))![0],
    payback: (await chen(api.investmentPaybackResultGet, pair))![0],
    done: (await chen(api.getHistorycondition))!.find(one => one.id === condition.id)!.vmList![0],
  })
  const before = await known()
  // Neither the logo nor rtSameRoad is among the values that demandsOf compares, so everything
  // must stay the same.
  await chen(api.updateCondition, { ...condition, logo: '/新标志.png', rtSameRoad: 0 })
  expect(await known()).toEqual(before)
  await chen(api.updateCondition, { ...condition, outTotalWeight: 31 })
  // The cost and payback records survive with their prices, but with the route's figures at 0 they
  // no longer count as done.
  expect(await known()).toMatchObject({
    prediction: 0,
    stops: 0,
    tco: {
      oilEnergyPrice: before.tco.oilEnergyPrice,
      electricOutMileage: 0,
      electricOutEnergyConsumption: 0,
    },
    payback: { vehiclePrice: before.payback.vehiclePrice, lineTotalMileage: 0, energyConsumption: 0 },
    done: { isEcp: false, isErpp: false, isTco: false, isBcc: false },
  })
  expect(await chen(api.tcoHistory, pair)).toEqual([])
  const report = { ...pair, entrance: api.entrances.payback, language: 'zh-CN' as const }
  // A report needs valid results, so it is refused although the payback record still exists.
  await expect(chen(api.createSolutionFile, report)).rejects.toThrow('还没有计算结果')
})
