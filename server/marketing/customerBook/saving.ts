import { omit, pick, pickBy } from 'es-toolkit'
import {
  customerCates,
  customerStatuses,
  formFields,
  unanswered,
  type CustomerFields,
  type CustomerSave,
  type Id,
  type Transport,
} from '@/api/customerBook'
import { isNotEmpty, isSame } from '@/utils/form'
import { readAlike } from '@/utils/format'
import { addressFields } from '@/utils/regions'
import { nowText } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import type { Member } from '@server/core/people'
import { Refusal, refuseNegative, refuseUnless, refuseWrong } from '@server/core/refusal'
import {
  canModify,
  findCustomer,
  isCompany,
  isOwnedBy,
  ownerOf,
  type Customer,
  type Market,
} from './customers'
import {
  agrees,
  changedEntries,
  isAmong,
  withAdded,
  withChanged,
  withFormerSelf,
  withIntention,
  withLabels,
  withOwnNumber,
  withPainPoints,
} from './entries'
import { staffMember } from './staff'

/** What the forms of every market may set beside `formFields`. The people and the state change by approvals alone. */
const fields = [
  'name',
  'companyId',
  'level',
  ...addressFields,
  'fullAddress',
  'transport',
] as const satisfies (keyof CustomerFields)[]

export const savedFields = ({ ownFields }: Market) => [
  ...fields,
  ...(Object.keys({ ...formFields.all, ...formFields.tabs, ...ownFields }) as (keyof CustomerFields)[]),
]

/** Only what the request has: a form without a field leaves it as it is. */
const fieldsOf = (market: Market, save: CustomerSave): Partial<CustomerFields> =>
  pickBy(pick(save, savedFields(market)), value => value !== undefined)

/** Links fleets to their scene customer. The links of those that the member may not change stay as they are. */
function linkTeams(
  market: Market,
  sceneCustomerId: number,
  { carTeamReqs, loadedIds }: CustomerSave,
  member: Stored<Member>,
) {
  if (!carTeamReqs) return
  const { customers } = market
  const idNow = (id: Id) => findCustomer(market, id)?.id ?? id
  const loadedTeams = loadedIds?.carTeams?.map(idNow)
  const teams = carTeamReqs.map(one => ({ ...one, customerId: idNow(one.customerId) }))
  const linkOf = (fleetId: number) => teams.find(one => isSame(one.customerId, fleetId))
  for (const { customerId } of teams) {
    const fleet = isAmong(loadedTeams, customerId) ? undefined : customers.get(customerId)
    refuseUnless(!fleet || canModify(fleet, member), `您无权修改车队${fleet?.name}`)
  }
  const concerned = customers.all(
    one =>
      isSame(one.customerCate, customerCates.fleet) &&
      canModify(one, member) &&
      Boolean(
        linkOf(one.id) || (isSame(one.sceneCustomerId, sceneCustomerId) && isAmong(loadedTeams, one.id)),
      ),
  )
  for (const { id } of concerned) {
    const link = linkOf(id)
    customers.update(id, {
      sceneCustomerId: link ? sceneCustomerId : null,
      carTeamNature: link?.carTeamNature ?? null,
    })
  }
}

/** The scene customer of a fleet or a person. What kind of fleet it is there, the scene customer says. */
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

/** A company is one customer in each category, whoever's it is. People may share a name. */
export function refuseNamesake(
  market: Market,
  saved: Pick<Stored<Customer>, 'id' | 'name' | 'customerCate'>,
  before?: Customer,
) {
  const isNamed = (one?: Customer) =>
    one !== undefined && isSame(one.customerCate, saved.customerCate) && readAlike(one.name, saved.name)
  const isNew = isCompany(market, saved) && !isNamed(before)
  const namesake = isNew && market.customers.find(one => one.id !== saved.id && isNamed(one))
  if (!namesake) return
  const owner = ownerOf(namesake)
  throw new Refusal(`已有同名客户${owner ? `，责任人是${owner.name}` : ''}`)
}

/** Whoever wants trucks has no reason for wanting none. Forms see to that themselves, visits and merges don't. */
export const demandOf = ({ intentions }: Pick<Customer, 'intentions'>): Partial<CustomerFields> =>
  intentions.some(one => one.demandFlag) ? { demandFlag: 1, noDemandReason: '', noDemandReasonCode: '' } : {}

/** Lets the rules of all markets, and then the market's own, see what was saved. */
function settle(market: Market, id: number, before: Stored<Customer> | undefined, member: Stored<Member>) {
  const sent = market.customers.get(id)!
  const saved = market.customers.update(id, {
    ...demandOf(sent),
    ...(before && { ...withFormerSelf(market, before, sent), ...withOwnNumber(market, before, sent) }),
  })
  refuseNamesake(market, saved, before)
  if (before) for (const follow of market.onChange) follow(before, saved)
  market.customers.update(id, market.settle?.(saved, before, member) ?? {})
  return { id }
}

/** What a form makes of a record, or of none. */
const writtenBy = (market: Market, save: CustomerSave, before: Partial<Customer> = {}) => ({
  ...fieldsOf(market, save),
  ...sceneOf(before, save),
  name: save.name.trim(),
  labels: withLabels(before.labels, save),
  contactInfos: withChanged(before.contactInfos, save.contactInfos, save.loadedIds?.contactInfos),
  customerCars: withChanged(before.customerCars, save.customerCars, save.loadedIds?.customerCars),
  intentions: withIntention(before.intentions, save),
  painPoints: withPainPoints(before.painPoints, save),
})

export function createCustomer(market: Market, save: CustomerSave, member: Stored<Member>) {
  const { id: accountId } = staffMember(market.staff, member.id)
  checkSave(market, save)
  const customer = market.customers.insert({
    ...writtenBy(market, save),
    customerCate: String(save.customerCate),
    accountId,
    customerStatus: customerStatuses.owned,
    assistantIds: [],
    unitId: market.staff.unitOf(accountId)?.id,
    createTime: nowText(),
  })
  linkTeams(market, customer.id, save, member)
  return settle(market, customer.id, undefined, member)
}

export function changeCustomer(
  market: Market,
  before: Stored<Customer>,
  save: CustomerSave,
  member: Stored<Member>,
  /** What no form may set, and the handler has decided. */
  more: Partial<Customer> = {},
) {
  checkSave(market, save, before)
  market.customers.update(before.id, { ...writtenBy(market, save, before), ...more })
  linkTeams(market, before.id, save, member)
  return settle(market, before.id, before, member)
}

/** How a form shows what its record has never had. */
const unsaid: Partial<CustomerFields> = { demandFlag: 0 }

/** What a form says otherwise than the record. Saved later, it leaves all else as it will be by then. */
export function changesOf(market: Market, before: Stored<Customer>, save: CustomerSave) {
  const { loadedIds = {}, intention } = save
  const contacts = changedEntries(before.contactInfos, save.contactInfos, loadedIds.contactInfos)
  const cars = changedEntries(before.customerCars, save.customerCars, loadedIds.customerCars)
  const labels = changedEntries(before.labels, save.labels, loadedIds.labels, one => one.labelId)
  const changes: Partial<CustomerSave> = {
    ...pickBy(fieldsOf(market, save), (value, field) => !agrees(value, before[field] ?? unsaid[field])),
    ...(!save.phone && { phone: undefined }), // a company's own number, which only the earlier pages know
    ...sceneOf(before, save),
    intention: intention ?? undefined,
    contactInfos: contacts.changed,
    customerCars: cars.changed,
    labels: labels.changed,
    customerBlockReqs: changedEntries(before.painPoints, save.customerBlockReqs).changed,
  }
  return {
    ...pickBy(changes, value => value !== undefined),
    loadedIds: { contactInfos: contacts.removed, customerCars: cars.removed, labels: labels.removed },
  }
}

/** Refuses a form that changes more than these fields, which are all that its sender may. */
function refuseBeyond(
  market: Market,
  customer: Stored<Customer>,
  save: CustomerSave,
  allowed: readonly (keyof CustomerSave)[] = [],
) {
  // The level and the whole address follow from other fields.
  const beyond = omit(changesOf(market, customer, save), [...allowed, 'loadedIds', 'level', 'fullAddress'])
  const isOther = !isSame(save.customerCate, customer.customerCate)
  refuseUnless(!isOther && !Object.keys(beyond).length, '您已无权修改该客户的资料', 403)
}

/** Saves the form of an existing customer. A company keeps its name, unless it becomes a person. */
export function editCustomer(
  market: Market,
  customer: Stored<Customer>,
  save: CustomerSave,
  member: Stored<Member>,
) {
  const { assistantFields, convertible = [] } = market
  checkSave(market, save, customer)
  if (assistantFields && !isOwnedBy(customer, member)) {
    refuseBeyond(market, customer, save, assistantFields)
    const tabs = { ...pick(save, assistantFields), ...pick(customer, ['name', 'customerCate']) }
    return changeCustomer(market, customer, tabs, member)
  }
  const [before, wanted] = [customer.customerCate, save.customerCate].map(String)
  const customerCate = [before, wanted].every(one => convertible.includes(one)) ? wanted : before
  const staysCompany = isCompany(market, customer) && isCompany(market, { customerCate })
  refuseUnless(!staysCompany || save.name.trim() === customer.name, '公司名称不能修改')
  const companyId = (staysCompany && customer.companyId) || save.companyId
  // Only the earlier pages know a company's own number.
  const phone = save.phone || (staysCompany ? customer.phone : save.phone)
  return changeCustomer(market, customer, { ...save, companyId, phone }, member, { customerCate })
}

/** Whoever may read a customer, but not change it, can add contacts and the own fleets. */
export function addToCustomer(
  market: Market,
  before: Stored<Customer>,
  save: CustomerSave,
  member: Stored<Member>,
) {
  checkSave(market, save, before)
  const known = save.contactInfos?.filter(one => before.contactInfos?.some(old => isSame(old.id, one.id)))
  refuseBeyond(market, before, { ...save, contactInfos: known })
  const contactInfos = withAdded(before.contactInfos, save.contactInfos)
  market.customers.update(before.id, { contactInfos })
  linkTeams(market, before.id, save, member)
  return settle(market, before.id, before, member)
}

export const isTold = (transport: Partial<Transport> | undefined) =>
  Object.entries(transport ?? {}).some(
    ([field, value]) => !['id', 'customerId'].includes(field) && isNotEmpty(value) && value !== unanswered,
  )
