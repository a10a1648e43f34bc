/*
 * Keeps the records of trucks damaged in accidents and takes them through numbered stages, from
 * registration to completion. Calls that name an existing accident look it up through `seen`,
 * which decides whose records a caller may reach. The stage in `processStatus` and the times in
 * `progressList` move together: registration writes the first time, and ending a stage raises the
 * status by 10 and appends another. Stored records become answers through `answerOf`, which
 * `rowOf` extends for the list. Registering and updating also write to the operation log, which
 * needs the id of a stored accident.
 */
import dayjs from 'dayjs'
import { omit, range, uniq } from 'es-toolkit'
import { anyOf, factory, homeStations } from '@/api/audience'
import type { DictItem } from '@/api/dictionary'
import * as api from '@/api/serviceStation/accident'
import { photoCheck, type BusiAttach } from '@/api/serviceStation/serviceOrder'
import { now } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import { stationDictionaries } from '@server/core/dictionaries'
import { demoPhoto, requireFile } from '@server/core/files'
import { finds, latestBy, pageOf } from '@server/core/lists'
import { operationLog } from '@server/core/operationLog'
import { orderNumber } from '@server/core/orderNumbers'
import { members } from '@server/core/people'
import { visible } from '@server/core/records'
import { refuseFuture, refuseUnless, refuseWrong } from '@server/core/refusal'
import { isIn, serve, type Call } from '@server/core/serve'
import { crewOf, engineersOf, stations } from '@server/stations/stations'
import { demoVin, trucks, truckWithVin } from '@server/trucks/trucks'
import { ourCustomers } from './customers'
import { shopOrders } from './partStation'
import { demoStations } from './serviceOrder/cast'
import { validSales } from './terminalSales/sales'

const { informationGathering, repair, delivery, completed } = api.stages
const { textOf } = stationDictionaries
const stageName = (stage: number) => textOf('FAULT_CAR_PROCESS_STATUS', stage)!

stationDictionaries.add({
  FAULT_CAR_TYPE: { 1: '碰撞', 2: '侧翻', 3: '涉水', 4: '起火' },
  FAULT_CAR_LEVEL: { 1: '一般故障', 2: '较大故障', 3: '重大事故' },
  FAULT_CAR_PROCESS_STATUS: {
    10: '信息收集',
    20: '保险报案',
    30: '保险查勘',
    40: '保险定损',
    50: '维修',
    60: '质检交车',
    70: '已完结',
  },
  fault_car_photos: [
    ['scene', '事故现场照片', { remark: '1' }],
    ['repaired', '修复后照片', { remark: '1' }],
    ['documents', '定损单据', { remark: '0' }],
    ['videos', '视频', { remark: '0' }],
  ],
})

/**
 * The stored form of an accident: what the station typed in, plus progress, photos and links.
 * `answerOf` takes `orgId` and `linked` out again before a record is sent.
 */
interface Accident
  extends
    api.NewAccident,
    Pick<api.AccidentTruck, 'linkBusiNo' | 'processStatus' | 'progressList' | 'busiAttachDTOList'> {
  /**
   * The station that registered the accident. It decides who sees the record and whose orders can
   * be linked to it.
   */
  orgId: number
  /**
   * Holds the id and number of linked orders by kind, so a link can be kept even when `ordersAt`
   * no longer finds the order.
   */
  linked: Record<api.LinkedKind, api.LinkedOrder[]>
}

const { bought, sold } = api.linkedKinds

/** The orders that can be linked to a station's accidents: its purchases of parts, or its sales. */
const ordersAt = (orgId: number, kind: api.LinkedKind): api.LinkedOrder[] =>
  (kind === bought
    ? shopOrders.all(order => order.purchaserId === orgId)
    : validSales(sale => sale.orgId === orgId)
  ).map(({ id, orderNo }) => ({ id, orderNo }))

/**
 * `days` is how long ago the accident happened. With stages ending two days apart, the row for
 * stage 50 has its last entry on day 8 of 14, so that stage has run for 6 days and is shown in
 * amber.
 */
const examples: [stage: number, days: number, reason: string, description: string][] = [
  [10, 1, '雨天路滑，追尾前车', '前保险杠及左大灯损坏'],
  [30, 6, '转弯车速过快', '车辆侧翻，驾驶室右侧变形'],
  [50, 14, '通过积水路段', '电池包进水，绝缘报警'],
  [60, 21, '倒车时撞上立柱', '车架尾部及尾灯损坏'],
  [70, 40, '避让行人撞上护栏', '右侧车门及后视镜损坏'],
]
/**
 * The seconds are a literal 00, so times are cut to the minute.
 */
const minuteText = (time: dayjs.Dayjs) => time.format('YYYY-MM-DD HH:mm:00')

/**
 * Ids leave ten places per station: the first gets 1 to 5, the second 11 to 15. More than ten
 * examples would make them collide.
 */
export const accidents = collection<Accident>('accidentTrucks', () =>
  demoStations.flatMap((orgId, place) =>
    examples.map(([processStatus, days, faultReason, faultDesc], index) => {
      const happened = dayjs(now()).subtract(days, 'day')
      const { vin, ownerName } = truckWithVin(demoVin(7114 + place * 20 + index))!
      // From the repair stage on, a demo accident links the station's first order of the kind.
      // Before that, or if the station has no such order, the list is empty.
      const linksOf = (kind: api.LinkedKind) =>
        ordersAt(orgId, kind).slice(0, processStatus >= repair ? 1 : 0)
      // The short arrays of types and levels below run parallel to `examples`, so a new example
      // needs an entry in both. The station also needs two engineers, as the examples alternate
      // between them.
      return {
        id: place * 10 + index + 1,
        orgId,
        linkBusiNo: orderNumber('SG', happened),
        vin,
        customerName: ownerName!,
        faultTime: minuteText(happened),
        faultType: [1, 2, 3, 1, 1][index],
        faultLevel: [1, 3, 2, 2, 1][index],
        dutyWorkerNo: engineersOf(orgId)[index % 2].workNo,
        faultReason,
        faultDesc,
        processStatus,
        progressList: range(processStatus / 10).map(index => ({
          finishTime: minuteText(happened.add(index * 2, 'day')),
        })),
        busiAttachDTOList: [{ attachCode: 'scene', attachUrlList: [demoPhoto('事故现场')] }],
        linked: { [bought]: linksOf(bought), [sold]: linksOf(sold) },
      }
    }),
  ),
)

/**
 * A station sees the accidents it registered, while the factory sees those of all stations.
 */
const seen = visible(accidents, '事故车记录', (one, call) => one.orgId === call.org.id || isIn(factory, call))
const readers = anyOf(homeStations, factory)
/**
 * Throws if nobody has this number, which is why registration accepts none but a member of the
 * station's crew.
 */
const workerName = (workNo: string) => members.where('workNo', workNo).at(0)!.name
/**
 * Drops a final 省 or 市 before adding the suffix, so 山东省 gives 山东分公司. Other endings stay, and an
 * unknown station gives the bare suffix.
 */
const regionOf = (orgId: number) => `${stations.get(orgId)?.provinceName.replace(/[省市]$/, '') ?? ''}分公司`

/**
 * The demo entries are derived from `progressList`: an accident at stage 30 has three times, which
 * give the registration, 信息收集已完成 and 保险报案已完成.
 */
const log = operationLog(
  'FAULT_CAR_PROGRESS',
  (id, call) => seen(call).need(id),
  () =>
    accidents.demo().flatMap(({ id, dutyWorkerNo, progressList }) =>
      // The first entry is the registration, and each further one the end of a stage.
      progressList.map(({ finishTime }, index) => ({
        busiId: id,
        operatorName: workerName(dutyWorkerNo),
        operateContent: index ? `${stageName(index * 10)}已完成` : '登记事故车',
        operateTime: finishTime,
      })),
    ),
)

const answerOf = ({ orgId, ...accident }: Stored<Accident>): api.AccidentTruck => ({
  ...omit(accident, ['linked']),
  regionName: regionOf(orgId),
  dutyWorkerName: workerName(accident.dutyWorkerNo),
})

function rowOf(accident: Stored<Accident>) {
  const { processStatus, progressList, faultLevel } = accident
  // The last entry is the end of the previous stage, or the accident itself, so this counts the
  // whole days spent in the current stage.
  const daysInStage = dayjs(now()).diff(progressList.at(-1)!.finishTime, 'day')
  // Up to 3 days is green, 4 to 7 is amber, and 8 or more is red.
  const colour = daysInStage > 7 ? 'red' : daysInStage > 3 ? 'amber' : 'green'
  // The field that carries the colour depends on the stage. A completed accident gets none, as
  // spreading `false` adds nothing.
  return {
    ...answerOf(accident),
    ...(processStatus !== completed && { [api.colourFieldOf(processStatus)]: colour }),
    faultLevelStr: textOf('FAULT_CAR_LEVEL', faultLevel)!,
    processStatusStr: stageName(processStatus),
  }
}

/** The latest accidents first, of the trucks whose VIN contains what was typed. */
const foundByVin = (vin: string, call: Call) =>
  seen(call)
    .all(one => finds(vin, one.vin))
    .sort(latestBy('faultTime'))

serve(api.getAccidentCarList, readers, ({ vin, processStatus = '', ...page }, call) => {
  // Empty text, also the default, lets all stages through. A stage number must match exactly, and
  // 0 selects everything not yet completed.
  const isInStage = (one: Accident) =>
    processStatus === '' ||
    (processStatus ? one.processStatus === processStatus : one.processStatus !== completed)
  return pageOf(foundByVin(vin, call).filter(isInStage), page, rowOf)
})
serve(api.getAccidentCarVinInfoArray, readers, ({ vin, ...page }, call) =>
  pageOf(foundByVin(vin, call), page, one => ({ id: one.id, vin: one.vin, time: one.faultTime })),
)
serve(api.getAccidentCarDetail, readers, ({ id }, call) => answerOf(seen(call).need(id)))
serve(api.getAccidentOrderInfo, readers, ({ faultId }, call) => {
  const { linked } = seen(call).need(faultId)
  return { materialOrderList: linked[bought], sellOrderList: linked[sold] }
})
// The orders offered are those of the accident's own station, the same set that
// `updateAccidentCarInfo` accepts.
serve(api.queryBusinessOrderNo, homeStations, ({ faultId, busiType, orderNo, ...page }, call) =>
  pageOf(
    ordersAt(seen(call).need(faultId).orgId, busiType).filter(one => finds(orderNo, one.orderNo)),
    page,
  ),
)

/**
 * The customers to choose from are the trucks' first owners and the station's customers, who may have bought a used
 * one.
 */
serve(api.getAccidentChoices, homeStations, ({ keyword }, call) => ({
  regionIdName: regionOf(call.org.id),
  engineers: crewOf(call.org.id)
    .filter(one => finds(keyword, one.name))
    .map(({ workNo, name }) => ({ dicCode: workNo, dicValue: name })),
  customers: uniq([
    ...ourCustomers(call)
      .all()
      .map(one => one.customerName),
    ...trucks.all().flatMap(truck => truck.ownerName ?? []),
  ])
    .filter(name => finds(keyword, name))
    .map(name => ({ dicCode: name, dicValue: name })),
}))

serve(api.addAccidentCar, homeStations, (form, { org, member }) => {
  refuseWrong(api.accidentChecks(form))
  const truck = truckWithVin(form.vin)
  refuseUnless(truck, '未查询到该车架号的车辆')
  refuseFuture('事故发生时间', form.faultTime)
  refuseUnless(textOf('FAULT_CAR_TYPE', form.faultType), '请选择事故类型')
  refuseUnless(textOf('FAULT_CAR_LEVEL', form.faultLevel), '请选择事故等级')
  // The number must belong to the caller's own station, not just to some member.
  refuseUnless(
    crewOf(org.id).some(one => one.workNo === form.dutyWorkerNo),
    '请选择工程师名称',
  )
  // The form is spread first, so the fields set here win over it. The accident's time becomes the
  // first progress entry, hence the first stage can't end before the accident happened.
  const { id } = accidents.insert({
    ...form,
    vin: truck.vin,
    orgId: org.id,
    linkBusiNo: orderNumber('SG'),
    processStatus: informationGathering,
    progressList: [{ finishTime: form.faultTime }],
    busiAttachDTOList: [],
    linked: { [bought]: [], [sold]: [] },
  })
  log(id, member, '登记事故车')
  return id
})

/** Refuses to end a stage earlier than the one before it, or the delivery without its photos. */
function refuseWrongEnd({ processStatus, progressList }: Accident, finishTime: string, groups: BusiAttach[]) {
  refuseFuture('完成时间', finishTime)
  // The comparison is strict: a time equal to the previous one is refused too, which keeps
  // `progressList` in ascending order.
  refuseUnless(
    dayjs(finishTime).isAfter(progressList.at(-1)!.finishTime),
    '完成时间必须晚于上一阶段的完成时间',
  )
  // Photos are checked at the end of the delivery stage alone; the other stages can end without
  // them.
  if (processStatus !== delivery) return
  const photosOf = ({ dicCode }: DictItem) => groups.find(one => one.attachCode === dicCode)?.attachUrlList
  refuseWrong(stationDictionaries.get('fault_car_photos')!.map(kind => photoCheck(kind, photosOf(kind))))
}

// Saves a progress report, and ends the current stage if a finish time comes with it. Without one,
// the stage and its times stay as they are.
serve(api.updateAccidentCarInfo, homeStations, (progress, call) => {
  const { processFinishTime: finishTime, faultProgress, busiAttachDTOList } = progress
  const accident = seen(call).need(progress.id)
  const { id, processStatus, progressList } = accident
  const ordersOf = (kind: api.LinkedKind, numbers: string[]) =>
    uniq(numbers).map(orderNo => {
      // Orders already linked are searched first, so saving the form again doesn't fail over an
      // order that has since dropped out of `ordersAt`.
      const order = [...accident.linked[kind], ...ordersAt(accident.orgId, kind)].find(
        one => one.orderNo === orderNo,
      )
      refuseUnless(order, `未查询到订单 ${orderNo}`)
      return order
    })
  // Also keeps the status from being raised past the last stage.
  refuseUnless(processStatus !== completed, '该事故车已完结')
  refuseUnless(faultProgress.trim(), '进展描述不能为空')
  busiAttachDTOList.flatMap(group => group.attachUrlList).forEach(requireFile)
  if (finishTime) refuseWrongEnd(accident, finishTime, busiAttachDTOList)
  // Photos and links are replaced by what was sent, so leaving one out removes it. `ordersOf` runs
  // while the argument is built, so an unknown order number is refused before anything is updated.
  accidents.update(id, {
    busiAttachDTOList,
    linked: {
      [bought]: ordersOf(bought, progress.materialOrderNoList),
      [sold]: ordersOf(sold, progress.sellOrderNoList),
    },
    ...(finishTime && { processStatus: processStatus + 10, progressList: [...progressList, { finishTime }] }),
  })
  // `processStatus` was read before the update, so the entry names the stage that was reported on
  // or ended, not the next one.
  log(id, call.member, `${stageName(processStatus)}${finishTime ? '已完成' : ''}：${faultProgress}`)
})
