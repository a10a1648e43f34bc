/*
 * Lets members keep a list of the customers they visit, where an entry pairs a customer with
 * service rights and a fleet. A stored pairing holds the ids of both, its member, number and time;
 * `shownCustomer` joins it with `rightsCustomers`, `policies` and the member for the answer.
 * Requests for stored pairings go through `mine`, so a member reaches his own alone. The two
 * registers are fixed lists derived from the same rows.
 */
import dayjs from 'dayjs'
import { homeStations } from '@/api/audience'
import * as api from '@/api/serviceStation/visitPlan'
import { cast, orgs } from '@server/core/cast'
import { now, nowText } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import { finds, pageOf } from '@server/core/lists'
import { orderNumber } from '@server/core/orderNumbers'
import { members } from '@server/core/people'
import { visible } from '@server/core/records'
import { refuseUnless } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { stations } from '@server/stations/stations'

/** Plays the register of customers with service rights, and of their fleets. */
const register = [
  ['恒远物流有限公司', '恒远干线车队', '张建军', '杭州市萧山区物流大道18号'],
  ['北岭砂石运输有限公司', '北岭砂石车队', '马国强', '杭州市富阳区工业路12号'],
  ['澄湾港务集团有限公司', '港务集卡车队', '何海波', '宁波市北仑区港城大道88号'],
  ['泰田物流有限公司', '泰田冷链车队', '周永福', '杭州市余杭区良运街206号'],
  ['岚川城市配送有限公司', '岚川城配车队', '孙志明', '杭州市西湖区西园八路9号'],
  ['北岭建材集团有限公司', '建材搅拌车队', '刘德胜', '杭州市临安区青山大道51号'],
]

/**
 * The index sets the figures: the second row becomes customer 502 with 86 - 11 = 75 trucks and
 * level B.
 */
export const rightsCustomers: api.RightsCustomer[] = register.map(([customerName, , , place], index) => ({
  customerId: 501 + index,
  customerName,
  address: `浙江省${place}`,
  truckNum: 86 - index * 11,
  rightsLevel: 'ABC'[index % 3],
}))

/**
 * Follows the order of `register` as well, so policy 601 is the fleet of customer 501.
 */
export const policies: api.FleetPolicy[] = register.map(([, fleetName, captainName], index) => ({
  id: 601 + index,
  fleetName,
  captainName,
  captainPhone: String(13_857_160_021 + index * 1357),
  truckTotal: 36 - index * 4,
  franchiseeName: orgs.dealer.name,
}))

/** A customer with service rights whom a member looks after, together with the fleet that the member visits. */
interface Pairing {
  memberId: number
  rigthsCustomerId: number
  strategyId: number
  customerNo: string
  submitTime: string
}

/** The members for whom there are demo working days, customers and visits. */
export const demoStaff = [cast.serviceAdvisor, cast.stationManager, cast.engineer]

export const myCustomers = collection<Pairing>('myCustomers', () =>
  demoStaff.flatMap(({ memberId }) =>
    [0, 1, 2].map(index => {
      // Submitted 120, 111 and 102 days ago, so a member's pairings run from old to new and the
      // reversed list starts with the latest.
      const submitted = dayjs(now()).subtract(120 - index * 9, 'day')
      return {
        memberId,
        rigthsCustomerId: rightsCustomers[index].customerId,
        strategyId: policies[index].id,
        customerNo: orderNumber('KH', submitted),
        submitTime: submitted.format('YYYY-MM-DD 09:30:00'),
      }
    }),
  ),
)
const mine = visible(myCustomers, '客户', (one, { member }) => one.memberId === member.id)

export function shownCustomer({
  id,
  memberId,
  rigthsCustomerId,
  strategyId,
  ...pairing
}: Stored<Pairing>): api.MyCustomerRecord {
  // The assertions on customer and policy hold because `addMyCustomer` checks both ids before
  // storing and the registers don't change.
  const { customerName, address, truckNum, rightsLevel } = rightsCustomers.find(
    one => one.customerId === rigthsCustomerId,
  )!
  const { fleetName, ...policy } = policies.find(one => one.id === strategyId)!
  const { name, orgId } = members.get(memberId)!
  // `id` has to follow `...policy`, which carries the policy's own id: otherwise pairing 1 with
  // policy 601 would go out as 601, and deleting by that id would miss it.
  return {
    ...pairing,
    ...policy,
    id,
    customerName,
    rightsLevel,
    rightsAddress: address,
    rightsTruckNum: truckNum,
    carTeamId: strategyId,
    carTeamName: fleetName,
    typeName: '权益客户',
    submitAccountName: name,
    submitRegionName: stations.get(orgId)?.provinceName ?? '',
  }
}

serve(api.getMyCustomerList, homeStations, (page, call) =>
  pageOf(mine(call).all().toReversed(), page, shownCustomer),
)
serve(api.getMyCustomerDetail, homeStations, ({ id }, call) => shownCustomer(mine(call).need(id)))
serve(api.deleteMyCustomer, homeStations, ({ id }, call) => myCustomers.remove(mine(call).need(id).id))

serve(api.addMyCustomer, homeStations, (pair, call) => {
  refuseUnless(
    rightsCustomers.some(one => one.customerId === pair.rigthsCustomerId),
    '请选择拜访客户',
  )
  refuseUnless(
    policies.some(one => one.id === pair.strategyId),
    '请选择拜访车队',
  )
  // A fleet may appear once in a member's list; other members may have it too, and the same
  // customer may return with another fleet.
  refuseUnless(!mine(call).all(one => one.strategyId === pair.strategyId).length, '该车队已在我的客户中')
  // `memberId` follows the spread, so the caller becomes the owner whatever the form holds.
  myCustomers.insert({
    ...pair,
    memberId: call.member.id,
    customerNo: orderNumber('KH'),
    submitTime: nowText(),
  })
})

serve(api.queryCustomerRigthsList, homeStations, query =>
  pageOf(
    rightsCustomers.filter(one => finds(query.customerName, one.customerName)),
    query,
  ),
)
serve(api.getPolicyList, homeStations, query =>
  pageOf(
    policies.filter(one => finds(query.fleetName, one.fleetName)),
    query,
  ),
)
// Filters after the conversion because a stored pairing has the fleet's id but not its name.
serve(api.queryPlanCustomerlist, homeStations, (query, call) =>
  pageOf(
    mine(call)
      .all()
      .map(shownCustomer)
      .filter(one => finds(query.carTeamName, one.carTeamName)),
    query,
  ),
)
