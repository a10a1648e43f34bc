import dayjs from 'dayjs'
import { pick, range } from 'es-toolkit'
import { orgCategory } from '@/api/login'
import * as api from '@/api/svcdesk/exclusive'
import { contactStates } from '@/api/svcdesk/exclusive'
import { issueStatusNames } from '@/api/svcdesk/workOrders'
import { listedActors } from '@server/core/cast'
import { now, timeText } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import { orderNumber } from '@server/core/orderNumbers'
import { isWorking, members, nameOf, organisations } from '@server/core/people'
import { truckWithVin } from '@server/trucks/trucks'
import { standInsOf } from './authorizations'
import { demoOwner, owners, type Owner } from './customers'
import { typeNames } from './problemTypes'
import { minute } from './kinds'
import { workOrders } from './workOrders'

/** A talk that a member of the exclusive service has to have with a customer. Times are in milliseconds. */
export interface Contact extends Pick<api.Contact, 'state' | 'commentFlag' | 'commentContent'> {
  no: string
  memberId: number
  ownerId: number
  /** The time for which a return visit is planned, or at which a request came. */
  at: number
  /** The reason for a visit that was agreed on. Such a visit is due at that hour, any other on that day. */
  reason?: string
  /** The first call, and who made it. */
  called?: number
  callerId?: number
  /** The time at which the talk's result was last recorded. */
  recorded?: number
  /** The next talk, if one was agreed on. */
  next?: { at: number; reason: string; id?: number }
  /** For a return visit: how many days after the delivery it is due. */
  node?: number
  /** The text of a request. */
  content?: string
}

const hour = 60 * minute
const day = 1440 * minute
const { waiting, called, done, dropped } = contactStates
const { inTime, soonOverdue, overdue } = api.overTimeFlags

const isListed = (userId: number) => listedActors().some(one => one.userId === userId)
const agents = () =>
  members.all(
    one =>
      isListed(one.userId) &&
      isWorking(one) &&
      organisations
        .get(one.orgId)!
        .categorys.some(({ orgCategoryId }) => orgCategoryId === orgCategory.exclusiveService),
  )

export const returnVisits = collection<Contact>('returnVisits', () =>
  agents().flatMap(({ id: memberId }) =>
    range(14).map(index => {
      const at = now() + (index - 9) * day
      const state = index === 0 ? dropped : index < 6 ? done : index === 6 ? called : waiting
      return {
        no: orderNumber('HF', at),
        memberId,
        ownerId: demoOwner(index).id,
        node: [7, 30, 60][(index + 1) % 3],
        at,
        state,
        ...((state === called || state === done) && { called: at }),
        ...(state === done && {
          commentFlag: api.commentFlags.satisfied,
          commentContent: index % 2 ? '车辆运行正常，客户认可能耗表现' : '',
        }),
      }
    }),
  ),
)

const requests = [
  '想预约下周的两万公里保养',
  '咨询冬季电池保温的注意事项',
  '行车记录仪无法回放',
  '申请补寄随车工具',
]

export const serviceRecords = collection<Contact>('exclusiveServices', () =>
  agents().flatMap(({ id: memberId }) =>
    requests.map((content, index) => {
      const at = now() - (index * 13 + 1) * hour
      return {
        no: orderNumber('ZS', at),
        memberId,
        ownerId: demoOwner(index).id,
        content,
        at,
        ...(index < 3
          ? { state: waiting }
          : { state: done, called: at + hour, commentFlag: api.commentFlags.satisfied }),
      }
    }),
  ),
)

/**
 * The members who may talk to the customer: his agent, and the agent's stand-ins. Those who have recorded the result
 * still see the contact.
 */
export const callersOf = (contact: Contact) => [
  contact.memberId,
  ...standInsOf(contact.memberId, api.isOpenContact(contact) ? undefined : contact.recorded),
]

export const ownerOf = ({ ownerId }: Contact) => owners.get(ownerId)!

export const trucksOf = ({ vins, area }: Owner): api.CaredTruck[] =>
  vins.map(deviceCode => {
    const { modelName, plate, deliveredOn } = truckWithVin(deviceCode)!
    return { deviceCode, modelName, plate, deliverDate: deliveredOn, position: area }
  })

/** When a return visit is due: at the hour that was agreed on, or by the end of its day. */
export const visitDue = ({ at, reason }: Contact) => (reason ? at : +dayjs(at).endOf('day'))
/** When a request is due: at the next talk that was agreed on, or a day after it came. */
export const serviceDue = ({ at, next }: Contact) => next?.at ?? at + day

/**
 * Whether a contact waits for its first talk or for the next one. The next talk of a return visit is a visit of its
 * own.
 */
const waits = ({ state, next }: Contact) => state === waiting || (state === called && next && !next.id)

/** Whether a contact is in time, soon overdue or overdue. On its last day it is "soon overdue". */
function timeliness(contact: Contact, due: number) {
  const talked = waits(contact) ? undefined : contact.called
  const left = due - (talked ?? (contact.state === dropped ? due : now()))
  const hours = Math.ceil(Math.abs(left) / hour)
  return {
    overTimeFlag: left < 0 ? overdue : waits(contact) && left < day ? soonOverdue : inTime,
    overTime: hours > 24 ? `${Math.floor(hours / 24)}天` : `${hours}小时`,
  }
}

const shownNext = ({ at, reason }: { at: number; reason: string }) => ({
  nextVisitTime: timeText(at),
  nextVisitReason: reason,
})

function shownContact(
  contact: Stored<Contact>,
  thirdBizType: api.DerivedOrder['thirdBizType'],
  due: number,
): api.Contact {
  const { name, phone } = ownerOf(contact)
  const { memberId, callerId = memberId } = contact
  return {
    ...pick(contact, ['state', 'commentFlag', 'commentContent']),
    ...timeliness(contact, due),
    custName: name,
    custPhone: phone,
    managerId: memberId,
    managerName: nameOf(memberId),
    ...(contact.next && shownNext(contact.next)),
    actualVisitTime: contact.called ? timeText(contact.called) : undefined,
    callerName: callerId === memberId ? undefined : nameOf(callerId),
    issueList: workOrders
      .where('thirdBizId', contact.id)
      .filter(order => order.thirdBizType === thirdBizType)
      .map(order => ({
        ...pick(order, ['id', 'code', 'content']),
        ...typeNames(order.issueTypeId),
        statusName: issueStatusNames.text(order.status),
        currentOperatorId: order.handlerId,
        currentOperatorName: nameOf(order.handlerId),
      })),
  }
}

/** A return visit as pages show it. One that was agreed on has its own hour and reason. */
export const shownVisit = (visit: Stored<Contact>): api.ReturnVisit => ({
  ...shownContact(visit, 'EXCLUSIVE_VISIT', visitDue(visit)),
  ...(visit.reason &&
    !visit.next &&
    api.isOpenContact(visit) &&
    shownNext({ at: visit.at, reason: visit.reason })),
  visitId: visit.id,
  visitNo: visit.no,
  visitNode: visit.node!,
  planVisitTime: timeText(visit.at),
  visitStatus: visit.state,
  deviceList: trucksOf(ownerOf(visit)).map(truck => ({ ...truck, ...ownerOf(visit).spot })),
})

export const shownService = (record: Stored<Contact>): api.ExclusiveServiceRecord => ({
  ...shownContact(record, 'EXCLUSIVE_ISSUE', serviceDue(record)),
  ...trucksOf(ownerOf(record))[0],
  businessId: record.id,
  businessNo: record.no,
  applyTime: timeText(record.at),
  content: record.content!,
})
