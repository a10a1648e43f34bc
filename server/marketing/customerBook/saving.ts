import { difference, omit, pick, pickBy, union } from 'es-toolkit'
import {
  customerCates,
  customerStatuses,
  formFields,
  unanswered,
  type CustomerFields,
  type CustomerSave,
  type Transport,
} from '@/api/customerBook'
import { isNotEmpty, isSame } from '@/utils/form'
import { readAlike } from '@/utils/format'
import { addressFields } from '@/utils/regions'
import { nowText } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import type { Member } from '@server/core/people'
import { Refusal, refuseNegative, refuseUnless, refuseWrong } from '@server/core/refusal'
import { canModify, customerWith, isCompany, isOwnedBy, ownerOf } from './customers'
import {
  saysSame,
  withChanged,
  withFormerSelf,
  withIntention,
  withOwnNumber,
  withPainPoints,
} from './entries'
import type { Customer, Market } from './market'
import { staffMember } from './staff'
import { fleetsOf } from './views'

/**
 * Fields that the forms of every market save, beside `formFields`. The owner, the assistants and the status change only
 * through requests.
 */
const fields = [
  'name',
  'companyId',
  'level',
  ...addressFields,
  'fullAddress',
  'transport',
] as const satisfies (keyof CustomerFields)[]

export const savedFields = ({ rules }: Market) => [
  ...fields,
  ...(Object.keys({ ...formFields.all, ...formFields.tabs, ...rules.ownFields }) as (keyof CustomerFields)[]),
]

/** The fields that a form has sent. The others stay as they are. */
const fieldsOf = (market: Market, save: CustomerSave): Partial<CustomerFields> =>
  pickBy(pick(save, savedFields(market)), value => value !== undefined)

/** Links a scene customer to the fleets in its form. A member may only change the links of his own fleets. */
function linkTeams(
  market: Market,
  sceneCustomerId: number,
  { carTeamReqs }: CustomerSave,
  member: Stored<Member>,
) {
  if (!carTeamReqs) return
  const linked = fleetsOf(market, sceneCustomerId)
  const natures = new Map(
    carTeamReqs.map(one => [customerWith(market, one.customerId), one.carTeamNature ?? null]),
  )
  for (const fleet of union(linked, [...natures.keys()])) {
    const link = natures.has(fleet)
      ? { sceneCustomerId, carTeamNature: natures.get(fleet) }
      : { sceneCustomerId: null, carTeamNature: null }
    if (canModify(fleet, member)) market.customers.update(fleet.id, link)
    else refuseUnless(linked.includes(fleet), `您无权修改车队${fleet.name}`)
  }
}

/**
 * The link of a fleet or a person to its scene customer. An unchanged link keeps the kind of fleet that the scene
 * customer's form has set.
 */
const sceneOf = (before: Partial<Customer>, { sceneCustomerId, carTeamNature }: CustomerSave) =>
  sceneCustomerId === undefined || isSame(before.sceneCustomerId, sceneCustomerId)
    ? {}
    : { sceneCustomerId, carTeamNature }

const isNoCount = (count: unknown) => !/^\d*$/.test(String(count ?? '').trim())

/** Refuses what no form may store. */
export function checkSave(
  { customers, dictionaries }: Market,
  save: CustomerSave,
  before?: Stored<Customer>,
) {
  const { name, customerCate, sceneCustomerId, electricityStock, customerCars, intention } = save
  const isNewScene = sceneCustomerId && !isSame(sceneCustomerId, before?.sceneCustomerId)
  const isOfDuplicate = before && save.id && !isSame(save.id, before.id)
  refuseWrong([
    [isOfDuplicate, `该客户已合并到${before?.name}，请重新打开后修改`],
    [!name?.trim(), '请输入客户名称'],
    [!dictionaries.textOf('customerCate', customerCate), '请选择客户类型'],
    [
      isNewScene && !isSame(customers.get(sceneCustomerId)?.customerCate, customerCates.scene),
      '关联的场景客户不存在',
    ],
    [isNoCount(electricityStock), '新能源保有量应为整数'],
    [customerCars?.some(one => isNoCount(one.num)), '车辆数量应为整数'],
    [intention?.intentionTruckRef.some(one => isNoCount(one.buyNum)), '意向购车数量应为整数'],
    [intention?.intentionTruckRef.some(one => !Number(one.buyNum)), '意向购车数量应大于0'],
  ])
  checkTransport(save.transport)
}

export const checkTransport = (
  transport?: Pick<
    Transport,
    'transportScale' | 'onewayMileage' | 'stationCount' | 'chargingGunCount'
  > | null,
) =>
  refuseNegative({
    运力规模: transport?.transportScale,
    单程路线距离: transport?.onewayMileage,
    充换电站数量: transport?.stationCount,
    充电枪数量: transport?.chargingGunCount,
  })

/** Refuses a company that is already a customer in the same category. People may share a name. */
export function refuseNamesake(
  market: Market,
  saved: Pick<Customer, 'name' | 'customerCate'>,
  before?: Stored<Customer>,
) {
  const isNamed = (one?: Customer) =>
    one !== undefined && isSame(one.customerCate, saved.customerCate) && readAlike(one.name, saved.name)
  const isNew = isCompany(market, saved) && !isNamed(before)
  const namesake = isNew && market.customers.find(one => one.id !== before?.id && isNamed(one))
  if (!namesake) return
  const owner = ownerOf(namesake)
  throw new Refusal(`已有同名客户${owner ? `，责任人是${owner.name}` : ''}`)
}

/**
 * A customer with an open requirement has no reason for having none. Forms see to that themselves, visits and merges
 * don't.
 */
export const demandOf = ({ intentions }: Pick<Customer, 'intentions'>): Partial<CustomerFields> =>
  intentions.some(one => one.demandFlag) ? { demandFlag: 1, noDemandReason: '', noDemandReasonCode: '' } : {}

/** The fields of a record as a save writes them. */
function writtenBy(market: Market, save: CustomerSave, before: Partial<Customer> = {}) {
  const intentions = withIntention(before.intentions, save)
  return {
    ...fieldsOf(market, save),
    ...sceneOf(before, save),
    ...demandOf({ intentions }),
    customerCate: String(save.customerCate),
    name: save.name.trim(),
    labels: save.labels?.map(one => pick(one, ['labelId', 'labelName'])) ?? before.labels,
    contactInfos: withChanged(before.contactInfos, save.contactInfos),
    customerCars: withChanged(before.customerCars, save.customerCars),
    intentions,
    painPoints: withPainPoints(before.painPoints, save),
  }
}

/** The fields of a record that a save changes. */
export function changesOf(
  market: Market,
  before: Stored<Customer>,
  save: CustomerSave,
): Partial<Customer> & Record<string, unknown> {
  const known: Partial<Customer> = { demandFlag: 0, ...before, ...demandOf(before) }
  return pickBy(writtenBy(market, save, before), (value, field) => !saysSame(value, known[field]))
}

/**
 * A changed record with the fields that follow from the change, by the rules of all markets and then by the market's
 * own.
 */
function withDerivedFields(market: Market, changed: Customer, before?: Stored<Customer>): Customer {
  const customer = {
    ...changed,
    ...(before && { ...withFormerSelf(market, before, changed), ...withOwnNumber(market, before, changed) }),
  }
  refuseNamesake(market, customer, before)
  return { ...customer, ...market.rules.settle(customer, before) }
}

export function createCustomer(market: Market, save: CustomerSave, member: Stored<Member>) {
  const { id: accountId } = staffMember(market.staff, member.id)
  checkSave(market, save)
  const customer = withDerivedFields(market, {
    ...writtenBy(market, save),
    accountId,
    customerStatus: customerStatuses.owned,
    assistantIds: [],
    unitId: market.staff.unitOf(accountId)?.id,
    createTime: nowText(),
  })
  const { id } = market.customers.insert(customer)
  linkTeams(market, id, save, member)
  return { id }
}

/** Stores changes without checking who makes them. */
export function changeCustomer(market: Market, before: Stored<Customer>, changes: Partial<Customer>) {
  const after = market.customers.update(
    before.id,
    withDerivedFields(market, { ...before, ...changes }, before),
  )
  for (const follow of market.onChange) follow(before, after)
}

/**
 * The fields that a member may change, or undefined for all. Some markets limit assistants, and somebody who only reads
 * a customer may add contacts.
 */
function changeableFields(
  { rules }: Market,
  customer: Stored<Customer>,
  { contactInfos = [] }: Partial<Customer>,
  member: Stored<Member>,
): (keyof Customer)[] | undefined {
  if (!canModify(customer, member))
    return difference(customer.contactInfos ?? [], contactInfos).length ? [] : ['contactInfos']
  return isOwnedBy(customer, member) ? undefined : rules.assistantFields
}

/** Saves the form of an existing customer. A company keeps its name, unless it becomes a person. */
export function editCustomer(
  market: Market,
  customer: Stored<Customer>,
  save: CustomerSave,
  member: Stored<Member>,
) {
  checkSave(market, save, customer)
  const [before, wanted] = [customer.customerCate, save.customerCate].map(String)
  const customerCate = [before, wanted].every(one => market.rules.convertible.includes(one)) ? wanted : before
  const staysCompany = isCompany(market, customer) && isCompany(market, { customerCate })
  const changes = changesOf(market, customer, {
    ...save,
    customerCate,
    ...(staysCompany && {
      companyId: customer.companyId || save.companyId,
      phone: save.phone || customer.phone, // only the earlier pages know a company's own number
    }),
  })
  const allowed = changeableFields(market, customer, changes, member)
  // The level and the whole address follow from other fields.
  const beyond = allowed && Object.keys(omit(changes, [...allowed, 'level', 'fullAddress']))
  refuseUnless(!beyond?.length, '您已无权修改该客户的资料', 403)
  refuseUnless(!staysCompany || !changes.name, '公司名称不能修改')
  changeCustomer(market, customer, allowed ? pick(changes, allowed) : changes)
  linkTeams(market, customer.id, save, member)
  return { id: customer.id }
}

export const hasTransportData = (transport: Partial<Transport> | undefined) =>
  Object.entries(transport ?? {}).some(
    ([field, value]) => !['id', 'customerId'].includes(field) && isNotEmpty(value) && value !== unanswered,
  )
