import dayjs from 'dayjs'
import { attempt, omit } from 'es-toolkit'
import { customerCates } from '@/api/customerBook'
import { internationalForce } from '@/api/gcustomer/crm'
import {
  checkSound,
  checkSoundQuality,
  homeZone,
  hoursToEdit,
  internationalVisitApi,
  queryEngineerList,
  asksForVoice,
  servicePerson,
} from '@/api/gcustomer/visits'
import {
  isToCustomer,
  stepPoints,
  talkCheck,
  visitTypes,
  type NewVisit,
  type VisitReport,
  type VisitSave,
} from '@/api/visits'
import { readAlike } from '@/utils/format'
import { convertZoneTime, instantOf } from '@/utils/timeZones'
import { now } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { pageOf } from '@server/core/lists'
import type { Member } from '@server/core/people'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { admitVisitor, canModify, customerToRead } from '@server/marketing/customerBook/customers'
import { createCustomer } from '@server/marketing/customerBook/saving'
import { salesDictionaries, tablesOf } from '@server/marketing/dictionaries'
import '@server/marketing/salesVisits'
import { serveVisits } from '@server/marketing/visits'
import {
  endTimeOf,
  isCompleted,
  isDayOver,
  visitMarketOf,
  type Visit,
  type VisitMarket,
} from '@server/marketing/visits/visits'
import { localTimeAt } from '@server/marketing/visits/zones'
import { judgeTopicAndLength, judgeTopic } from '@server/marketing/voices'
import { findEngineers } from '@server/stations/stations'
import { internationalCast } from './cast'
import { internationalMarket as book } from './customers'
import { demoVisits } from './demoVisits'
import { internationalDictionaries } from './dictionaries'
import { masterCustomers } from './masterData'

internationalDictionaries.add(
  tablesOf(
    salesDictionaries,
    'visitGoalOffline',
    'visitGoalCustomerTransactionWork',
    'visitGoalInnerTransactionWork',
    'visitGoalStranger',
    'visit_option',
    'customer_role',
    'predict_buy_time',
    'reportDailyExpenseType',
    'travel_expenses',
    'inspection_fee',
  ),
)

/** Whether a visit has time zones, voices and trips home, which came with version 3. */
const isCurrent = ({ version }: Visit) => version === 3

const hasReturnTrip = (visit: Visit) =>
  isCurrent(visit) && (visit.visitType === visitTypes.offline || visit.visitType === visitTypes.cold)

/** What the customer has said about products. A visit has at most one entry. */
const voiceOf = ({ customerVoiceList }: Partial<VisitReport>) => customerVoiceList?.[0] ?? {}

/** The customer of a new visit. A company from the master data is looked up in the book, or added as the member's. */
function customerOf({ customerId, sapNumber }: NewVisit, member: Stored<Member>): Partial<Visit> {
  if (customerId) return { customerId: customerToRead(book, customerId, member).id }
  const master = masterCustomers.find(one => one.mcs_sapnumber === sapNumber)
  refuseUnless(master, '请选择客户名称')
  const name = master.mcs_name || master.mcs_englishname || master.mcs_sapnumber
  const known = book.customers.find(
    one => String(one.customerCate) !== customerCates.person && readAlike(one.name, name),
  )
  if (known && !canModify(known, member)) admitVisitor(book, known, member)
  const { id } = known ?? createCustomer(book, { name, customerCate: customerCates.fleet }, member)
  return { customerId: id, mcsId: master.mcs_id }
}

function checkZone(zone: string | undefined) {
  const [unreadable] = attempt(() => convertZoneTime(now(), 0, zone))
  refuseUnless(!unreadable, '时区格式无效')
}

/** The fields that a new visit has beside the usual ones. */
function readPlan(plan: NewVisit, member: Stored<Member>) {
  const timeZone = plan.address.timezone
  checkZone(timeZone)
  return { timeZone, ...(isToCustomer(plan.visitType) && customerOf(plan, member)) }
}

/** The voices to store. After the end, only a voice that was left for later can be added, without files. */
function voicesOf(save: VisitSave, visit: Visit) {
  if (!isCompleted(visit)) return save.customerVoiceList ?? visit.customerVoiceList
  const { filled, attachments } = voiceOf(visit)
  if (filled === 1 || !save.customerVoiceList) return visit.customerVoiceList
  return [{ ...voiceOf(save), filled, attachments }]
}

/**
 * The save with the fields that the server knows better: whether there is a voice follows from its type, and the time
 * of a step is the server's.
 */
function readSave(save: VisitSave, visit: Visit): VisitSave {
  const point = stepPoints[visit.status]
  const zone = point && save[point]?.timezone
  if (zone) checkZone(zone)
  return {
    ...omit(save, ['customerSound']),
    customerVoiceList: voicesOf(save, visit),
    ...(point && save[point] && { [point]: { ...save[point], actTime: localTimeAt(visit) } }),
  }
}

/** Refuses the end of a visit whose report isn't complete. */
function checkEnd(visit: Visit) {
  if (!isCurrent(visit)) return
  if (visit.visitType !== visitTypes.phone) refuseWrong([talkCheck(visit)])
  if (!asksForVoice(visit)) return
  const { filled, content = '' } = voiceOf(visit)
  refuseUnless(filled !== undefined, '请选择是否补录')
  const { flag, message } = judgeTopicAndLength(content)
  refuseUnless(!filled || flag, message)
}

/** The planned time, in milliseconds. */
const planTime = ({ planAddress, timeZone }: Visit) => instantOf(planAddress!.actTime!, timeZone ?? homeZone)

/** Whether the planned day has ended in all time zones. The visit's own zone is known only from its first step on. */
const isOverEverywhere = (visit: Visit) => dayjs(now()).diff(planTime(visit), 'day') >= 1

export const internationalVisits: VisitMarket = serveVisits(
  visitMarketOf({
    name: 'international',
    api: internationalVisitApi,
    book,
    audience: internationalForce,
    rules: {
      isLocked: visit => dayjs(localTimeAt(visit)).diff(endTimeOf(visit), 'hour') >= hoursToEdit,
      hasOwnReturns: true,
      hasReturn: hasReturnTrip,
      returnDatum: 'GCJ-02',
      returnNeedsPhoto: true,
      timesOut: visit => !isCurrent(visit),
      expires: visit => (isCurrent(visit) ? isOverEverywhere(visit) : isDayOver(visit)),
      readPlan,
      readSave,
      checkEnd,
      shownOf: visit => ({
        mcsName: book.customers.get(visit.customerId)?.name,
        ...(isCurrent(visit) && {
          hasReturnTrip: hasReturnTrip(visit) ? 1 : 0,
          customerSound: asksForVoice(visit) ? 1 : 0,
          planVisitTime: planTime(visit),
        }),
      }),
    },
    seed: demoVisits,
  }),
)

/** Only 顾远航 adds visits from the list of visits. All others start from a customer. */
serve(
  servicePerson,
  internationalForce,
  (_, { member }) => member.id === internationalCast.representative.memberId,
)

serve(queryEngineerList, internationalForce, ({ userName, ...page }) => pageOf(findEngineers(userName), page))

serve(checkSound, internationalForce, visit =>
  [judgeTopic(voiceOf(visit).content ?? '')].filter(one => !one.flag),
)
serve(checkSoundQuality, internationalForce, visit => [judgeTopicAndLength(voiceOf(visit).content ?? '')])
