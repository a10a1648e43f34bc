import { areaList } from '@vant/area-data'
import { uniq } from 'es-toolkit'
import {
  clueStatuses,
  hasCustomer,
  knownPhone,
  type RegionalLeadDetail,
} from '@/api/marketing/regionalLeadPool'
import { joinNames } from '@/utils/regions'
import { nowText } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import { orderNumber } from '@server/core/orderNumbers'
import { members, type Member } from '@server/core/people'
import { refuseUnless } from '@server/core/refusal'
import { Registry } from '@server/core/registry'
import { salesUnits } from '@server/marketing/salesOrganisation'

/** A lead of the sales regions. The stores' consultants have leads of their own. */
export interface SalesLead {
  /** The number that people see. */
  number: string
  name: string
  phone: string
  /** The code of a province, a city or a district. */
  regionCode: string
  /** The region of the sales organisation in whose pool the lead is. */
  unitId?: number
  /** The owner. Without one, the lead waits in the pool. */
  memberId?: number
  /** True while the owner has the lead from somebody else, and hasn't been in contact yet. */
  isHandedOn?: boolean
  reporterId?: number
  status: number
  channelName: string
  modelName?: string
  createTime: string
  /** The time of the last call or visit. */
  contactTime?: string
  customerId?: number
  haveOrderNum?: number
  closing?: { closeReason: number; closeReasonSecond?: number; closeRemark?: string }
  history: RegionalLeadDetail['clueDynamicInfoList']
}

/**
 * Functions that make the demo leads. These name customers, and the customer book needs this module, so they are added
 * from outside.
 */
export const leadSeeds = new Registry<string, () => SalesLead[]>('batch of demo leads')
export const regionalLeads = collection<SalesLead>('regionalLeads', () =>
  [...leadSeeds.values()].flatMap(seed => seed()),
)

export const regionNameOf = (code: string) =>
  joinNames(
    uniq([
      areaList.province_list[`${code.slice(0, 2)}0000`],
      code.length >= 4 ? areaList.city_list[`${code.slice(0, 4)}00`] : '',
      areaList.county_list[code],
    ]),
  )

/** The region that sells in this area. Without one, the lead is for any branch head. */
export function unitServing(regionCode: string) {
  refuseUnless(/^(\d\d){1,3}$/.test(regionCode) && regionNameOf(regionCode), '请选择所在地区')
  return salesUnits.find(one => one.provinceCodes.includes(regionCode.slice(0, 2)))?.id
}

/**
 * Functions that return whether somebody else calls this buyer already, so that he isn't called twice:
 * `calledByOthers.push(phone => …)`.
 */
export const calledByOthers: ((phone: string) => boolean)[] = []

const leadsOf = (phone: string) => regionalLeads.where('phone', phone)
const isClosed = ({ status }: SalesLead) => status === clueStatuses.closed

/** Whether somebody calls this buyer. A buyer whose leads are all closed may be reported again. */
export const isKnownPhone = (phone: string) =>
  !leadsOf(phone).every(isClosed) || calledByOthers.some(calls => calls(phone))

/** Adds a lead, or opens the buyer's closed one. `told` is the entry in its history. */
export function addRegionalLead(
  lead: Pick<SalesLead, 'name' | 'phone' | 'regionCode' | 'channelName'> & Partial<SalesLead>,
  told?: string,
) {
  if (reopenLead(lead.phone, told ?? '再次提报', lead)) return
  refuseUnless(!isKnownPhone(lead.phone), knownPhone)
  const time = nowText()
  regionalLeads.insert({
    ...lead,
    number: orderNumber('XS'),
    unitId: unitServing(lead.regionCode),
    status: clueStatuses.waiting,
    createTime: time,
    history: [{ time, content: told ?? '创建线索', operatorName: members.get(lead.reporterId)?.name }],
  })
}

/** Changes a lead, and adds an entry to its history. */
export const noteOnLead = (
  lead: Stored<SalesLead>,
  content: string,
  memberId: number | undefined,
  changes: Partial<SalesLead>,
) =>
  regionalLeads.update(lead.id, {
    ...changes,
    history: [{ time: nowText(), content, operatorName: members.get(memberId)?.name }, ...lead.history],
  })

/**
 * Opens the closed lead of a buyer who comes back, as if he were new. It goes to the pool if he is now in an area where
 * others sell. Returns false if the buyer has no closed lead.
 */
export function reopenLead(
  phone: string,
  content: string,
  changes: Partial<SalesLead> & Pick<SalesLead, 'regionCode'>,
) {
  const [lead] = isKnownPhone(phone) ? [] : leadsOf(phone)
  if (!lead) return false
  const unitId = unitServing(changes.regionCode)
  noteOnLead(lead, content, changes.reporterId, {
    ...(unitId !== unitServing(lead.regionCode) && { unitId, memberId: undefined }),
    ...changes,
    status: clueStatuses.waiting,
    createTime: nowText(),
    contactTime: undefined,
    closing: undefined,
  })
  return true
}

/** Whether a lead is neither closed nor a customer yet. */
export const isOpenLead = ({ status }: SalesLead) => status <= clueStatuses.followed

/** Whether a sales region calls this buyer. */
export const isCalledInRegion = (phone: string) => leadsOf(phone).some(isOpenLead)

/** Whether the present owner has called or visited the buyer. Only then he may close the lead. */
export const wasContacted = ({ contactTime, isHandedOn }: SalesLead) => Boolean(contactTime && !isHandedOn)

/** The member's own lead, unless it is closed. */
export function ownLead(number: string | undefined, memberId: number) {
  const lead = regionalLeads.where('number', number).find(one => one.memberId === memberId)
  refuseUnless(lead, '线索不存在，或已转给他人')
  refuseUnless(!isClosed(lead), '线索已关闭')
  return lead
}

/** The entry in a lead's history about a call. */
export const called = '电话联系客户'

/** Notes a contact in the history of a lead. Only the owner's own contact counts as a call to the buyer. */
export const noteContact = (lead: Stored<SalesLead>, content: string, memberId: number) =>
  noteOnLead(
    lead,
    content,
    memberId,
    lead.memberId === memberId
      ? { contactTime: nowText(), status: Math.max(lead.status, clueStatuses.followed), isHandedOn: false }
      : {},
  )

/** The member's lead with this number, which mustn't have a customer yet. Undefined for a form without a lead. */
export function ownOpenLead(number: string | null | undefined, member: Stored<Member>) {
  if (!number) return
  const lead = ownLead(number, member.id)
  refuseUnless(!hasCustomer(lead.status), '线索已转为客户')
  return lead
}

/** Ends a lead that has become this customer. */
export const endLead = (lead: Stored<SalesLead> | undefined, customerId: number) =>
  lead && noteOnLead(lead, '转为客户', lead.memberId, { status: clueStatuses.converted, customerId })

/** Counts another truck that the lead's customer has bought. */
export function countSale(customerId: number) {
  for (const { id, haveOrderNum = 0 } of regionalLeads.where('customerId', customerId))
    regionalLeads.update(id, { status: clueStatuses.dealt, haveOrderNum: haveOrderNum + 1 })
}
