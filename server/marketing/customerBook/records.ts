/*
 * Registers the handlers that show a customer, add or edit one, look for duplicates and merge with
 * one of them. A save takes one of four ways, depending on whether the customer is new and whether
 * the form has a `mergeCustomerId`. The merging ways share `duplicateOf`, which has to accept the
 * chosen customer before anything is changed. A lead named by the save ends with the id of the
 * customer that took it up.
 */
import { maker } from '@/api/audience'
import type { CustomerSave, MergeCandidate } from '@/api/customerBook'
import { isSame } from '@/utils/form'
import type { Stored } from '@server/core/database'
import type { Member } from '@server/core/people'
import { refuseUnless } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { endLead, ownOpenLead } from '@server/marketing/leads/leads'
import { customerToChange, customerToRead, isOwnedBy, phonesOf } from './customers'
import type { Market } from './market'
import { mergeInto, joinedForm } from './merging'
import { hasOpenRequest } from './rights'
import { changeCustomer, changesOf, checkSave, createCustomer, editCustomer } from './saving'
import { countsOf, recordOf, textsOf } from './views'

/** Loads, saves and merges customers. */
export function serveRecords(market: Market) {
  const { api, audience, customers, rules } = market

  // Everybody at the maker may ask, since a request about a customer can be handed on to anybody.
  serve(api.companyDetail, maker, ({ id }, { member }) =>
    recordOf(market, customerToRead(market, id, member), member),
  )

  serve(api.customerStatistic, maker, ({ id }, { member }) => ({
    data: countsOf(market, customerToRead(market, id, member)),
  }))

  function add(save: CustomerSave, { member }: Call) {
    const lead = ownOpenLead(save.clueNum, member)
    rules.closeOrigin(save, member)
    const created = createCustomer(market, save, member)
    endLead(lead, created.id)
    return { ...created, data: created.id }
  }

  // The look-up asks only for the right to read, so a finer limit on the changes can come only
  // from `editCustomer`, which is given the member.
  const edit = (save: CustomerSave, { member }: Call) =>
    editCustomer(market, customerToRead(market, save.id, member), save, member)

  serve(api.canMergeCustomer, audience, (contacts, { member }) => {
    // Contacts without a phone are dropped. Otherwise two customers that both lack a number would
    // count as sharing one.
    const phones = contacts.map(one => one.phone).filter(Boolean)
    // A candidate must share a phone with the form and be the member's own. A customer to whom one
    // of the sent contacts already belongs is left out, so it isn't offered as its own duplicate.
    const found = customers.all(
      one =>
        rules.mergeable.includes(String(one.customerCate)) &&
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

  /** The customer with whom a save is merged: the member's own, without open requests. */
  function duplicateOf(save: CustomerSave, member: Stored<Member>) {
    refuseUnless(save.mergeCustomerId, '请选择需合并的客户')
    const duplicate = customerToChange(market, save.mergeCustomerId, member)
    refuseUnless(isOwnedBy(duplicate, member), '只有责任人可以合并客户', 403)
    refuseUnless(
      [save, duplicate].every(one => rules.mergeable.includes(String(one.customerCate))),
      '客户类型不同，不能合并',
    )
    // Equal ids mean that the chosen customer is the very one being saved, and it can't be merged
    // into itself.
    refuseUnless(!isSame(duplicate.id, save.id), '所选客户已合并，请重新打开后修改')
    refuseUnless(!hasOpenRequest(market, duplicate.id), '所选客户有申请在审批中，不能合并')
    return duplicate
  }

  // Creates no record: the duplicate stays and takes over the joined form.
  function addMerged(save: CustomerSave, { member }: Call) {
    const lead = ownOpenLead(save.clueNum, member)
    const duplicate = duplicateOf(save, member)
    const joined = joinedForm(duplicate, save)
    // The joined form is checked, not the bare save, because its values are the ones compared and
    // written next.
    checkSave(market, joined, duplicate)
    changeCustomer(market, duplicate, changesOf(market, duplicate, joined))
    endLead(lead, duplicate.id)
    rules.closeOrigin(save, member)
    return { id: duplicate.id }
  }

  // Merges the other way round from `addMerged`: the edited customer stays, and the duplicate goes
  // into it.
  function editMerged(save: CustomerSave, { member }: Call) {
    const customer = customerToChange(market, save.id, member)
    // The category comes from the stored customer, so the form can't influence the check by
    // sending another one or none.
    const duplicate = duplicateOf({ ...save, customerCate: customer.customerCate }, member)
    editCustomer(market, customer, save, member)
    mergeInto(market, customer.id, duplicate)
    return { id: customer.id }
  }

  serve(api.addCustomer, audience, (form, call) => (form.mergeCustomerId ? addMerged : add)(form, call))
  serve(api.editCustomer, audience, (form, call) => (form.mergeCustomerId ? editMerged : edit)(form, call))
  // At home, merges have no operations of their own.
  if (api.mergeSave !== api.addCustomer) {
    // These lead straight to the merge, so a call without a `mergeCustomerId` is refused by
    // `duplicateOf` and doesn't become a plain save.
    serve(api.mergeSave, audience, addMerged)
    serve(api.mergeUpdate, audience, editMerged)
  }
}
