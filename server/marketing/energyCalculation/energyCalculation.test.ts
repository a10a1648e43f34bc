import { expect, it } from 'vitest'
import * as api from '@/api/marketing/energyCalculation'
import { plus } from '@/utils/money'
import { cast } from '@server/core/cast'
import { now, setClock } from '@server/core/clock'
import { http, person } from '@server/testing'

const [chen, zhou] = [person(cast.salesperson), person(cast.provinceManager)]
const longRoute = async () => (await chen(api.ownConditions))![0]
const demoPair = async () => ({ conditionId: (await longRoute()).id!, vehicleModel: 'E440' })
const wait = () => setClock(now() + 5000)
const refusal = (message: string) => ({ message: expect.stringContaining(message) })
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
  const [before] = (await chen(api.predictionQuery, pair))!
  await chen(api.updateCondition, { ...condition, ...change })
  await chen(api.predictionForecast, pair)
  expect(await chen(api.predictionQuery, pair)).toMatchObject([{ result: 0 }])
  wait()
  expect((await chen(api.predictionQuery, pair))![0].outEnergyConsumption).toBeGreaterThan(
    before.outEnergyConsumption!,
  )
})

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
  await expect(
    chen(api.saveCondition, { ...(await longRoute()), name: '甲-乙-丙', ...change }),
  ).rejects.toMatchObject(refusal(message))
})

it('refuses a file without a track', async () => {
  await expect(chen(api.uploadGpxFileBase64, { name: 'a.gpx', data: btoa('<gpx/>') })).rejects.toMatchObject(
    refusal('轨迹'),
  )
})

it('calculates only for the trucks of the condition’s country', async () => {
  const condition = await longRoute()
  const predict = () => chen(api.predictionForecast, { conditionId: condition.id!, vehicleModel: 'D420' })
  await predict()
  await chen(api.updateCondition, { ...condition, country: 'Thailand' })
  await expect(predict()).rejects.toMatchObject(refusal('没有该车型'))
})

it('lets a colleague predict, but neither change nor calculate nor delete', async () => {
  const [condition, pair] = [await longRoute(), await demoPair()]
  expect(await zhou(api.conditionsByName, { name: '恒远' })).toMatchObject([{ isOwner: false }])
  await expect(zhou(api.updateCondition, condition)).rejects.toMatchObject(refusal('自己创建'))
  await expect(zhou(api.tcoForecast, (await zhou(api.tcoQuery, pair))![0])).rejects.toMatchObject(
    refusal('自己创建'),
  )
  await zhou(api.predictionForecast, pair)
  expect(await zhou(api.getHistorycondition)).toHaveLength(2)
  await zhou(api.deleteHistoryCondtion, pair)
  expect(await zhou(api.getHistorycondition)).toHaveLength(1)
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
  await expect(plan(999)).rejects.toMatchObject(refusal('超出'))
  await plan(30)
  wait()
  const [{ refuelPointDataList: stops = [], refuelPointList }] = (await chen(api.replenishmentQuery, pair))!
  expect(stops[1].mileage).toBe(30_000)
  expect(refuelPointList.map(point => point.isPreset)).toContain(0)
  expect(Math.min(...stops.map(stop => stop.soc!))).toBeGreaterThanOrEqual(15)
  expect(plus(...stops.map(stop => stop.mileage)) / 1000).toBeCloseTo(2 * condition.outMileage!, 1)
})

it('knows no break-even for a truck that costs more to run', async () => {
  const [tco] = (await chen(api.tcoQuery, await demoPair()))!
  expect(tco.differenceBackPeriod).toBeGreaterThan(0)
  expect(await chen(api.tcoForecast, { ...tco, electricEnergyPrice: 9 })).toMatchObject({
    differenceBackPeriod: null,
  })
})

it.each(Object.values(api.entrances))(
  'writes the report of entrance %i as slides and PDF',
  async entrance => {
    const asked = { ...(await demoPair()), entrance, language: 'ar-CN' as const }
    await chen(api.createSolutionFile, asked)
    expect(await chen(api.getSolutionResult, asked)).toEqual({ fileUrl: [] })
    wait()
    const { fileUrl = [] } = (await chen(api.getSolutionResult, asked))!
    const files = await Promise.all(
      fileUrl.map(async address =>
        (await http(address, { method: 'GET', headers: {}, timeOut: 1000 })).text(),
      ),
    )
    expect(files.map(file => file.slice(0, 2))).toEqual(['PK', '%P'])
  },
  30_000,
)
