/*
 * Makes the demo trucks and service orders. Each job in `demoJobs` becomes one order per demo
 * station, and its type, status and progress decide which crew, marks, photos and settlement the
 * order has. Times count back from now, so the data stays recent. Trucks and orders share one
 * numbering, by which an order finds its truck and the fleet that owns it.
 */
import dayjs from 'dayjs'
import { range } from 'es-toolkit'
import { photoCodeOf, type OrderStatus, type OrderType } from '@/api/serviceStation/serviceOrder'
import { at, cast } from '@server/core/cast'
import { now, timeText } from '@server/core/clock'
import { demoPhoto } from '@server/core/files'
import { orderNumber } from '@server/core/orderNumbers'
import { engineersOf, siteOf, stations } from '@server/stations/stations'
import { demoTruck, demoTrucks, demoVin } from '@server/trucks/trucks'
import { demoJobs, demoOrderId, demoStations, type DemoJob } from './cast'
import type { Order } from './kinds'
import { photoKinds } from './photoKinds'

/**
 * The part before the blank becomes the owner of the truck, and the whole text the contact of the
 * order. Both are picked by the same number, so they belong together.
 */
const fleets = [
  '恒达物流 张师傅',
  '顺通运输 刘经理',
  '北岭车队 马队长',
  '泰田物流 周师傅',
  '远航冷链 孙经理',
  '临港集运 何师傅',
]
const firstTruck = 7100
/**
 * The position of a job here sets its truck, its age and the place of its rescue, so reordering
 * `demoJobs` changes all three.
 */
const jobs = Object.keys(demoJobs) as DemoJob[]

const ago = (hours: number) => dayjs(now()).subtract(hours, 'hour')

// Forty trucks serve two stations with twenty numbers each. Truck 10 was produced 320 days ago and
// delivered 290 days ago, as each is delivered 30 days after its production.
demoTrucks('in service', () =>
  range(40).map(index =>
    demoTruck(firstTruck + index, {
      stage: 'delivered',
      producedOn: ago(24 * (230 + index * 9)).format('YYYY-MM-DD'),
      deliveredOn: ago(24 * (200 + index * 9)).format('YYYY-MM-DD'),
      mileage: 26_000 + index * 1900,
      plate: `浙${index < 20 ? 'A' : 'B'}${52_700 + index * 311}D`,
      ownerName: fleets[index % fleets.length].split(' ')[0],
    }),
  ),
)

/** The orders for the truck of `repairWaits`. Starting a repair warns of the truck's other open orders. */
const onOneTruck: DemoJob[] = ['repairWaits', 'upgrade', 'inspection', 'toEvaluate']

function demoOrder(job: DemoJob, orgId: number): Order & { id: number } {
  const [type, status, techDesc, progress]: readonly [
    OrderType,
    OrderStatus,
    string,
    Order['repairStatusCode']?,
  ] = demoJobs[job]
  const index = jobs.indexOf(job)
  // The second station's job at position 3 gets number 23, hence truck 7123 and the sixth fleet.
  // Jobs in `onOneTruck` all take the position of its first entry. Positions have to stay below
  // 20, or the stations would share trucks.
  const number =
    demoStations.indexOf(orgId) * 20 + (onOneTruck.includes(job) ? jobs.indexOf(onOneTruck[0]) : index)
  const station = stations.get(orgId)!
  const home = siteOf(station)
  const isRescue = type === 'OUT_REPAIR'
  // A rescue lies west and south of the station, and further west with each position, so that no
  // two of one station coincide.
  const place = isRescue
    ? {
        longitude: home.longitude - 0.05 - index * 0.004,
        latitude: home.latitude - 0.03,
        address: `${station.cityName}绕城高速 K${28 + index} 服务区`,
      }
    : home
  // The newest order is four hours old, which keeps its finish, 180 minutes after submission, in
  // the past.
  const submitted = ago(index * 5 + 4)
  const after = (minutes: number) => timeText(submitted.add(minutes, 'minute'))
  // Progress 0 already means that a crew was sent, so a missing progress is told apart by
  // `undefined` and not by being falsy. Departure is 1, arrival 2, start 3 and finish 4.
  const reached = (step: number) => progress !== undefined && progress >= step
  const crew = reached(0)
    ? engineersOf(orgId)
        .slice(0, 2)
        .map(one => one.userId)
    : []
  const dispatcherId = at(cast.stationManager, { id: orgId }).memberId
  const photos = photoKinds(photoCodeOf(type)).filter(({ remark }) => remark === '1')

  // Conditional fields are spread in, so an order that has not come that far lacks them
  // altogether. The first of the crew leads it, and `leaderId` is `undefined` without a crew.
  return {
    id: demoOrderId(job, orgId),
    orgId,
    orderNo: orderNumber(type === 'PATROL_INSPECTION' ? 'CK' : 'WO', submitted),
    type,
    status,
    repairStatusCode: progress,
    contactMan: fleets[number % fleets.length],
    contactPhone: String(13_857_100_000 + number * 1111),
    truckVin: demoVin(firstTruck + number),
    submitTime: timeText(submitted),
    techDesc,
    isFirstMaintain: job === 'paid' ? 1 : 0,
    truckLocation: isRescue ? place : undefined,
    leaderId: crew[0],
    workerIdList: crew,
    dispatches: crew.length ? [{ workerIdList: crew, dispatcherId, time: after(10) }] : [],
    marks: {
      ...(isRescue && reached(1) && { depart: { ...home, time: after(25) } }),
      ...(isRescue && reached(2) && { arrive: { ...place, time: after(60) } }),
      ...(reached(3) && { start: { ...place, time: after(70) } }),
      ...(reached(4) && { finish: { ...place, time: after(180) } }),
    },
    photos: reached(4)
      ? photos.map(({ dicCode, dicValue }) => ({ attachCode: dicCode, attachUrlList: [demoPhoto(dicValue)] }))
      : [],
    ...(isRescue && reached(1) && { actualMileage: 8.6 + index }),
    ...(job === 'rescueRepairs' && { gpsId: orgId * 10 + 5 }),
    ...(job === 'batterySwap' && { powerExchangeFlag: true, copyType: type }),
    ...(status.startsWith('ABNORMAL') && { abnormalOption: '1', abnormalDesc: '客户已自行恢复行驶' }),
    ...(reached(4) && {
      settleNo: orderNumber('SP', submitted),
      settleStatusName: job === 'paid' ? '已结算' : '已创建',
    }),
  }
}

/** An order for which the factory has proposed a station, and still has to confirm it. */
const unconfirmedOrder = (job: DemoJob, orgId: number): Order & { id: number } => ({
  ...demoOrder('antirust', orgId),
  id: demoOrderId(job, orgId) + 50,
  type: demoJobs[job][0],
  techDesc: demoJobs[job][2],
  status: 'NO_CONFIRM',
})

/**
 * The unconfirmed orders come on top of the ordinary ones for the same two jobs. Their ids are
 * raised by 50 to keep the two apart.
 */
export const demoOrders = () => [
  ...jobs.flatMap(job => demoStations.map(orgId => demoOrder(job, orgId))),
  ...(['upgrade', 'inspection'] as const).flatMap(job =>
    demoStations.map(orgId => unconfirmedOrder(job, orgId)),
  ),
]
