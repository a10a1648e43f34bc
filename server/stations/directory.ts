/*
 * Answers the app's questions about stations and moves a work order from one station to another.
 * The list and the detail share `answerOf`, which takes the score from the reviews; the list then
 * adds the distance from the user, by which it filters and sorts. A transfer checks the order and
 * its target before it changes anything, and tells the service centre last.
 */
import { round, sortBy } from 'es-toolkit'
import { signedIn, withCode } from '@/api/audience'
import { orderCodes } from '@/api/serviceStation/serviceOrder'
import * as api from '@/api/serviceStation/station'
import { distance } from '@/utils/coordinates'
import { loadRegions, type Region } from '@/utils/regions'
import { nowText } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { stationDictionaries } from '@server/core/dictionaries'
import { demoPhoto } from '@server/core/files'
import { finds, pageOf } from '@server/core/lists'
import { refuseUnless } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { seenOrders, serviceOrders } from '@server/serviceStation/serviceOrder'
import { noteForCentre } from '@server/svcdesk/stationJobs'
import { gradeIcon, stationScore } from './reviews'
import { stations, type Station } from './stations'

// The keys are single bits, so a station's code is a sum of them: 5 means 动力电池 and 变速箱. A further
// entry needs the next power of two.
stationDictionaries.add({
  franchisee_assembly: { 1: '动力电池', 2: '驱动电机', 4: '变速箱', 8: '车桥' },
  franchisee_special_equip: { 1: '救援车', 2: '举升机', 4: '绝缘检测仪' },
})

function stationWith(id: number | string | undefined) {
  const station = stations.get(id)
  refuseUnless(station, '服务站不存在', 404)
  return station
}

function answerOf(station: Stored<Station>, call: Call): api.FranchiseeStation {
  const { id, name, type, address, bd09, hotline1, cityName, assemblyCode, specialEquipmentCode } = station
  // Undefined for a station without reviews. The icon then takes 0 and lights no star.
  const score = stationScore(id)
  return {
    id,
    subFranchiseeId: id,
    stationType: type === 'FRANCHISEE' ? 1 : 2,
    name,
    address,
    ...bd09,
    icon: demoPhoto(name),
    score,
    gradeIcon: gradeIcon(score ?? 0, call),
    hotline1,
    description: `${name}为${cityName}及周边的卡友提供维修、保养和全天候外出救援，使用原厂配件。`,
    assemblyCode,
    specialEquipmentCode,
  }
}

/** For each order of the list, the value by which it sorts the stations, the smallest first. */
const sortKeys = {
  // Without the user's position the distances are undefined and count as 0, so this order leaves
  // the stations as they were found.
  DISTANCE: ({ distance = 0 }: api.FranchiseeStation) => distance,
  // Negated, because the sort puts the smallest value first.
  SCORE: ({ score = 0 }: api.FranchiseeStation) => -score,
  /** One point of the score counts as much as two kilometres. */
  SMART: ({ distance = 0, score = 0 }: api.FranchiseeStation) => distance - 2 * score,
}

/** Whether a sum of bit values contains all those of another sum. */
const hasAll = (sum: number, wanted?: number | string) => (sum & Number(wanted || 0)) === Number(wanted || 0)

serve(api.getFranchiseesList, signedIn, (query, call) => {
  // A missing coordinate becomes NaN and an empty one 0. Both are falsy, so `kilometres` then
  // gives undefined instead of a wrong distance.
  const user = { longitude: Number(query.userLongitude), latitude: Number(query.userLatitude) }
  const kilometres = ({ bd09 }: Station) =>
    user.longitude && user.latitude
      ? round(distance({ ...user, datum: 'GCJ-02' }, { ...bd09, datum: 'BD-09' }) / 1000, 1)
      : undefined
  // The narrowest area code given decides, as a district's code begins with those of its city and
  // province. A wanted sum of 5 accepts a station with 15, but not one with 3, since 3 & 5 is 1.
  // An unknown distance counts as 0 and passes any radius.
  const found = stations
    .all(
      one =>
        finds(query.keyword, one.name, one.address) &&
        one.districtCode.startsWith(query.districtCode || query.cityCode || query.provinceCode || '') &&
        hasAll(one.assemblyCode, query.assemblyCode) &&
        hasAll(one.specialEquipmentCode, query.specialEquipmentCode) &&
        1000 * (kilometres(one) ?? 0) <= (query.searchRadius || Infinity),
    )
    .map(one => ({ ...answerOf(one, call), distance: kilometres(one) }))
  // Under SMART, a station 10 km away with a score of 90 gets -170 and precedes one 2 km away with
  // 80, which gets -158.
  return pageOf(sortBy(found, [sortKeys[query.sort ?? 'SMART']]), query)
})

serve(api.getFranchiseesDetail, signedIn, ({ id }, call) => answerOf(stationWith(id), call))

/**
 * Calls itself for the regions below; a region without `childs` gets undefined as its children,
 * not an empty list.
 */
const asNode = ({ code, name, childs }: Region): api.AreaNode => ({
  value: code,
  label: name,
  children: childs?.map(asNode),
})
serve(api.getAreaList, signedIn, async () => (await loadRegions()).map(asNode))

serve(
  api.transWorkOrder,
  withCode(orderCodes.transfer),
  ({ workOrderId, serviceStationId, type, changeReason }, call) => {
    const order = seenOrders(call).need(workOrderId)
    refuseUnless(order.status === 'NO_DISPATCHED', '该工单当前不能转派')
    const station = stationWith(serviceStationId)
    refuseUnless(station.id !== order.orgId, '不能转派给本服务站')
    // The order may keep its present type, whichever that is, or become one of the two repair
    // types.
    refuseUnless([order.type, 'OUT_REPAIR', 'IN_REPAIR'].includes(type), '工单类型有误')
    serviceOrders.update(order.id, { orgId: station.id, type, changeReason, handedOn: nowText() })
    // Comes after the update, so that the centre hears only of a transfer that has taken place.
    noteForCentre(order, `已转派给${station.name}`, call)
  },
)
