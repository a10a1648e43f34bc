/*
 * Keeps the orders for the first start of trucks that partners have received. An accepted truck
 * gets an order through addBootOrder; the partner then submits the customer, the day and the
 * photos, which starts an approval request. The outcome of that request comes back through the
 * handlers of the approval kind: passing completes the order and writes the buyer to the truck,
 * while a refusal or a withdrawal lets the partner submit again. The order stores the request's id
 * and the request stores the order's, so each side can find the other. The acceptance code shares
 * the staff rule, the visibility rule and the demo shipments.
 */
import { omit } from 'es-toolkit'
import { anyOf, factory, factoryService, signedIn } from '@/api/audience'
import {
  bootStatus,
  deskHandovers,
  partners,
  stationHandovers,
  type BootOrderRecord,
  type PhotoGroup,
} from '@/api/handovers'
import { approvalKind, backdate, seedsWithRequests } from '@server/core/approvals'
import { at, cast, orgs } from '@server/core/cast'
import { isDay, inDays, nowText, timeAgo } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import { stationDictionaries } from '@server/core/dictionaries'
import { translated } from '@server/core/english'
import { demoPhoto, requireFile } from '@server/core/files'
import { finds, latestFirst, pageOf } from '@server/core/lists'
import { orderNumber } from '@server/core/orderNumbers'
import { members, organisations } from '@server/core/people'
import { steps, visible } from '@server/core/records'
import { refuseWrong } from '@server/core/refusal'
import { isIn, serve, type Call } from '@server/core/serve'
import { reviewerId } from '@server/stations/headquarters'
import { demoVin, trucks, truckWithVin } from '@server/trucks/trucks'

const { toStart, inApproval, rejected, completed } = bootStatus
stationDictionaries.add({
  startup_order_status: {
    [toStart]: '待开机',
    [inApproval]: '审批中',
    [rejected]: '已驳回',
    [completed]: '已完成',
  },
})

export const handoverStaff = anyOf(partners, factoryService)
/**
 * Partners see what goes to their own organisation; the factory sees everything. It says nothing
 * about a caller's role, which has to be checked separately.
 */
export const maySeeHandover = ({ organizationId }: { organizationId: number }, call: Call) =>
  organizationId === call.org.id || isIn(factory, call)

/** A truck on its way to a partner. */
export interface Shipment extends Pick<
  BootOrderRecord,
  'organizationId' | 'vin' | 'regionName' | 'countryName' | 'createTime'
> {
  /** The time of the last refusal, since which the partner has to correct the order. */
  waitsSince?: string
}

const destinations = [
  ['拉美大区', '巴西'],
  ['中亚大区', '哈萨克斯坦'],
  ['东南亚大区', '泰国'],
  ['拉美大区', '智利'],
]

/**
 * The index decides everything: 5 gives the second destination, as 5 % 4 is 1, an age of six days
 * and demoVin(305). The acceptances use indexes 0 to 7 and the boot orders 10 to 15, so the two
 * never share an index.
 */
export function demoShipment(index: number): Shipment {
  const [regionName, countryName] = destinations[index % destinations.length]
  const createTime = timeAgo(1 + index, 'day')
  return { organizationId: orgs.abroad.id, vin: demoVin(300 + index), regionName, countryName, createTime }
}

/**
 * The two names left out here are worked out by shownOrder for each answer and are not stored.
 */
type BootOrder = Omit<BootOrderRecord, 'id' | 'franchiseeName' | 'type'> &
  Shipment & {
    photos: PhotoGroup[]
    /**
     * Absent until an approval is asked for. It stays after a refusal or a withdrawal, and the
     * next submit replaces it.
     */
    approvalId?: number
  }

const approval = approvalKind<{ id: number }>('交机单审批', {
  passed({ data }) {
    // The update returns the changed order, from which the truck's new data is read.
    const { vin, plate, customName, startTime } = bootOrders.update(data.id, {
      status: completed,
      finishTime: nowText(),
    })
    const { id, plate: known } = truckWithVin(vin)!
    // An empty plate on the order leaves the plate that the truck already has. The day of the
    // first start becomes the day of delivery.
    trucks.update(id, { plate: plate || known, ownerName: customName, deliveredOn: startTime })
  },
  rejected({ data, log }) {
    // The last entry of the log is the refusal itself: its comment is shown to the partner as the
    // reason, and its time is when the partner's wait begins again.
    const { comment: rejectedReason, time: waitsSince } = log.at(-1)!
    bootOrders.update(data.id, { status: rejected, rejectedReason, waitsSince })
  },
  // Back to the first status, from which the order can be submitted anew.
  withdrawn: ({ data }) => void bootOrders.update(data.id, { status: toStart }),
})

/**
 * Starts a request with a single step for one reviewer and returns its id. The request carries
 * just the order's id, so the handlers above work on the order as it is when the decision falls.
 * The title contains the code and the VIN, by which the tests find it.
 */
const askForApproval = (
  { id, code, vin }: Pick<Stored<BootOrder>, 'id' | 'code' | 'vin'>,
  memberId: number,
) =>
  approval.start({
    title: `交机单 ${code} ${vin}`,
    applicant: members.get(memberId)!,
    steps: { 厂家审批: [reviewerId()] },
    data: { id },
    appUrl: `/svcdesk/bootOrder/detail?id=${id}`,
  }).id

export const bootOrders = collection<BootOrder>('bootOrders', (): BootOrder[] =>
  [toStart, toStart, toStart, inApproval, rejected, completed].map((status, index) => {
    // Starts at 10 to keep clear of the indexes that the demo acceptances use.
    const shipment = demoShipment(10 + index)
    const order = {
      ...shipment,
      id: 8201 + index,
      code: orderNumber('JJD', shipment.createTime),
      status,
      photos: [],
    }
    // Orders that wait for their start have no customer data yet. The rest have indexes 3 to 5,
    // for which index % 3 gives 0 to 2. Their shipments, 13 to 15, go to Kazakhstan, Thailand and
    // Chile, so the dialling codes must stay in that order. The one in approval gets a real
    // request, dated back to the order's creation, so that it can be decided like any other.
    if (status === toStart) return order
    return {
      ...order,
      ...(status === inApproval && {
        approvalId: backdate(
          askForApproval(order, at(cast.headquarters, orgs.abroad).memberId),
          order.createTime,
        ),
      }),
      customName: ['Altyn Logistics', 'Siam Freight', 'Andes Cargo'][index % 3],
      nationCode: ['+7', '+66', '+56'][index % 3],
      customPhone: String(912_340_000 + index * 1111),
      startTime: shipment.createTime.slice(0, 10),
      plate: `KV-${2040 + index}`,
      photos: [
        { attachCode: 'truckNameplates', attachUrlList: [demoPhoto('整车铭牌')] },
        { attachCode: 'salesNameplates', attachUrlList: [demoPhoto('交车合影')] },
      ],
      ...(status === rejected && { rejectedReason: '铭牌照片不清晰' }),
      ...(status === completed && { finishTime: timeAgo(10 + index, 'day') }),
    }
  }),
)
// Creating these seeds also starts an approval request, which is why the collection is registered
// here.
seedsWithRequests.push(bootOrders)

/** Adds the order for the first start of an accepted truck. */
export const addBootOrder = (shipment: Omit<Shipment, 'createTime'> & Pick<BootOrder, 'customName'>) =>
  bootOrders.insert({
    ...shipment,
    code: orderNumber('JJD'),
    status: toStart,
    createTime: nowText(),
    photos: [],
  })

/**
 * The staff check is part of this rule because the detail and the photos are served to anyone
 * signed in. The last argument names the order's request: through readableBy, someone who has to
 * decide on it can read the order without being handover staff.
 */
const seen = visible(
  bootOrders,
  '交机单',
  (order, call) => isIn(handoverStaff, call) && maySeeHandover(order, call),
  order => order.approvalId,
)
/**
 * A refused order can be submitted again, but one in approval or completed can't.
 */
const step = steps(bootOrders, 'status', { submit: [[toStart, rejected], inApproval, '该交机单已提交'] })

/**
 * The photos have an operation of their own, so they are left out here, along with the internal
 * fields.
 */
const shownOrder = (order: Stored<BootOrder>, { http }: Call): BootOrderRecord => ({
  ...omit(order, ['photos', 'approvalId', 'waitsSince']),
  regionName: translated(http, order.regionName),
  countryName: translated(http, order.countryName),
  type: translated(http, '交机单'),
  franchiseeName: organisations.get(order.organizationId)!.name,
})

for (const api of [stationHandovers, deskHandovers]) {
  serve(api.getBootOrderList, handoverStaff, ({ vin, status, ...page }, call) => {
    // An empty string for the status means all of them; otherwise it has to match exactly.
    const found = seen(call).all(order => finds(vin, order.vin) && (status === '' || order.status === status))
    return pageOf(found.sort(latestFirst), page, order => shownOrder(order, call))
  })
  serve(api.getBootOrderDetail, signedIn, ({ id }, call) => shownOrder(seen.readableBy(call).need(id), call))
  serve(api.getBootOrderAttch, signedIn, ({ id }, call) => seen.readableBy(call).need(id).photos)

  serve(api.submitBootOrder, handoverStaff, ({ id, attachList: photos, ...start }, call) => {
    const order = seen(call).need(id)
    // A group that is there but has no pictures counts as lacking too.
    const lacks = (code: string) => !photos.some(one => one.attachCode === code && one.attachUrlList.length)
    refuseWrong([
      [!start.customName.trim(), '请输入客户姓名'],
      [!start.customPhone.trim(), '请输入联系电话'],
      [!isDay(start.startTime), '请选择开机日期'],
      // Abroad, it may be tomorrow already.
      [start.startTime > inDays(1), '开机日期不能晚于今天'],
      [lacks('truckNameplates'), '请上传整车铭牌照片'],
      [lacks('salesNameplates'), '请上传销售照片'],
    ])
    photos.flatMap(group => group.attachUrlList).forEach(requireFile)
    const approvalId = askForApproval(order, call.member.id)
    // Moves the order into approval and stores the id of the new request. The reason of an earlier
    // refusal is cleared, as it no longer applies.
    step.submit(order, { ...start, photos, approvalId, rejectedReason: undefined })
  })
}
