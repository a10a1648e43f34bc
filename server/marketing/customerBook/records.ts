import { omit, pick, pickBy } from 'es-toolkit'
import type { CustomerSave, MergeCandidate } from '@/api/customerBook'
import { isNotEmpty } from '@/utils/form'
import type { Stored } from '@server/core/database'
import type { Member } from '@server/core/people'
import { Refusal, refuseUnless } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { endLead, openLead } from '@server/marketing/leads'
import {
  canModify,
  isOwnedBy,
  isSame,
  modifiable,
  phonesOf,
  readable,
  type Customer,
  type Market,
} from './customers'
import { hasOpenRequest } from './rights'
import { absorb, addToCustomer, changeCustomer, createCustomer, joinedContacts } from './saving'
import { recordOf, textsOf } from './views'

const isFilled = (value: unknown) => isNotEmpty(value) && !(Array.isArray(value) && !value.length)

/** Loads, saves and merges customers. */
export function serveRecords(market: Market) {
  const { api, audience, customers, companies, mergeable, convertible = [] } = market

  serve(api.companyDetail, audience, ({ id }, { member }) =>
    recordOf(market, readable(market, id, member), member),
  )

  serve(api.customerStatistic, audience, ({ id }, { member }) => {
    const { intentions, customerDemandZsyDTO } = readable(market, id, member)
    const intentionNum = intentions.length + (customerDemandZsyDTO?.demandCurrentUse ? 1 : 0)
    const orderNum = market.deals.of(Number(id)).customerResps?.length ?? 0
    return {
      data: { visitNum: market.visits.of(Number(id)).past.length, intentionNum, orderNum },
    }
  })

  serve(api.addCustomer, audience, (save, { member }) => {
    const lead = openLead(save.clueNum, member)
    const created = createCustomer(market, save, member)
    endLead(lead, created.id)
    market.closeOrigin?.(save, member)
    return { ...created, data: created.id }
  })

  /** Saves the form of an existing customer. A company keeps its name, unless it becomes a person. */
  function edit(customer: Stored<Customer>, save: CustomerSave, member: Stored<Member>) {
    if (market.assistantFields && !isOwnedBy(customer, member)) {
      const tabs = { ...pick(save, market.assistantFields), ...pick(customer, ['name', 'customerCate']) }
      return changeCustomer(market, customer, tabs, member)
    }
    const [before, wanted] = [customer.customerCate, save.customerCate].map(String)
    const customerCate = [before, wanted].every(one => convertible.includes(one)) ? wanted : before
    const staysCompany = [before, customerCate].every(one => companies.includes(one))
    refuseUnless(!staysCompany || save.name.trim() === customer.name, '公司名称不能修改')
    const companyId = (staysCompany && customer.companyId) || save.companyId
    return changeCustomer(market, customer, { ...save, companyId }, member, { customerCate })
  }

  serve(api.editCustomer, audience, (save, { member }) => {
    const customer = readable(market, save.id, member)
    return canModify(customer, member)
      ? edit(customer, save, member)
      : addToCustomer(market, customer, save, member)
  })

  serve(api.canMergeCustomer, audience, (contacts, { member }) => {
    const phones = contacts.map(one => one.phone).filter(Boolean)
    const found = customers.all(
      one =>
        mergeable.includes(String(one.customerCate)) &&
        isOwnedBy(one, member) &&
        !contacts.some(contact => isSame(contact.customerId, one.id)) &&
        Boolean(one.contactInfos?.some(contact => phones.includes(contact.phone))),
    )
    return {
      data: found.map((one): MergeCandidate => {
        const { sourceName, typeName } = textsOf(market, one)
        const { id, name, contactInfos } = one
        return { id, name, phone: phonesOf(one)[0], sourceName, typeName, contactInfos }
      }),
    }
  })

  /** The customer that a save is put together with: the member's own, and free of open requests. */
  function duplicateOf(save: CustomerSave, member: Stored<Member>) {
    if (!save.mergeCustomerId) throw new Refusal('请选择需合并的客户')
    const duplicate = modifiable(market, save.mergeCustomerId, member)
    if (!isOwnedBy(duplicate, member)) throw new Refusal('只有责任人可以合并客户', 403, 403)
    if (![save, duplicate].every(one => mergeable.includes(String(one.customerCate))))
      throw new Refusal('客户类型不同，不能合并')
    if (isSame(duplicate.id, save.id)) throw new Refusal('不能与客户自身合并')
    if (hasOpenRequest(market, duplicate.id)) throw new Refusal('所选客户有申请在审批中，不能合并')
    return duplicate
  }

  /** The older record goes on. What the new form leaves empty stays as it was. */
  serve(api.mergeSave, audience, (save, { member }) => {
    const lead = openLead(save.clueNum, member)
    const duplicate = duplicateOf(save, member)
    const filled = pickBy(omit(save, ['transport', 'demandFlag', 'loadedIds']), isFilled) as CustomerSave
    const contactInfos = joinedContacts(duplicate, save)
    const merged = changeCustomer(market, duplicate, { ...filled, contactInfos }, member)
    endLead(lead, duplicate.id)
    market.closeOrigin?.(save, member)
    return merged
  })

  serve(api.mergeUpdate, audience, (save, { member }) => {
    const customer = modifiable(market, save.id, member)
    const duplicate = duplicateOf({ ...save, customerCate: customer.customerCate }, member)
    edit(customer, save, member)
    absorb(market, customer.id, duplicate)
    return { id: customer.id }
  })
}
