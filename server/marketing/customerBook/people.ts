/*
 * Answers the staff queries of one market and keeps the list of assistants on its customers. Both
 * changes load the customer, check who asks and then write nothing but assistantIds. The person
 * concerned gets a push message unless he acted himself. When an assistant leaves, his open work
 * may pass to a successor through the market's onHandOn callbacks.
 */
import { link } from '@/runtime/pages'
import { isSame } from '@/utils/form'
import { finds } from '@server/core/lists'
import { push } from '@server/core/push'
import { Refusal, refuseUnless } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { customerWith, isOwnedBy, pageOfCustomer, successorOf } from './customers'
import type { Market } from './market'
import { staffMember } from './staff'

/** Serves the list of people who can have customers, and lets people join a customer as assistants. */
export function servePeople(market: Market) {
  const { api, audience, customers, staff, rules } = market
  const { people, placeInCompany, unitOf, unitsReadBy } = staff

  /** The people to whom a manager can allocate customers. */
  serve(api.querySalesEmployeeList, audience, (_, { member }) =>
    people(unitsReadBy(member.id)).map(({ id, name, domainAccount }) => ({
      id,
      accountId: id,
      name,
      domainAccount,
      provinceAreaName: placeInCompany(unitOf(id)?.id).provinceAreaName,
    })),
  )
  serve(api.customerSalesman, audience, ({ name }, { member }) =>
    people()
      .filter(one => one.id !== member.id && finds(name, one.name, one.domainAccount))
      .map(({ id, name, domainAccount }) => ({ accountId: id, name, domainAccount })),
  )

  serve(api.inviteAssistant, audience, ({ id, accountId }, { member }) => {
    const customer = customerWith(market, id)
    const assistant = staffMember(staff, accountId)
    const isOwner = isOwnedBy(customer, member)
    refuseUnless(assistant.id === member.id || isOwner, '只有责任人可以邀请协作人员', 403)
    // Only somebody who adds himself can fail here, as the check above lets nobody but the owner
    // name another person.
    if (rules.joinsInPoolOnly && !isOwner && !unitsReadBy(member.id).has(customer.unitId!))
      throw new Refusal('该客户不在您的区域客户池中', 403)
    refuseUnless(!isOwnedBy(customer, assistant), '责任人不能成为协作人员')
    // A repeated invitation ends here, so the id isn't stored twice and no second message goes
    // out.
    if (customer.assistantIds.includes(assistant.id)) return
    customers.update(customer.id, { assistantIds: [...customer.assistantIds, assistant.id] })
    if (assistant.id === member.id) return
    const told = `${member.name}邀请您协作客户${customer.name}`
    push(assistant.id, '客户协作', told, link(pageOfCustomer(market, customer)))
  })
  serve(api.removeAssistant, audience, ({ id, accountId }, { member }) => {
    const customer = customerWith(market, id)
    refuseUnless(
      isSame(accountId, member.id) || isOwnedBy(customer, member),
      '只有责任人可以移除协作人员',
      403,
    )
    // The form's id may be text, while assistantIds holds numbers and includes() compares
    // strictly.
    const formerId = Number(accountId)
    if (!customer.assistantIds.includes(formerId)) return
    const left = customers.update(customer.id, {
      assistantIds: customer.assistantIds.filter(one => one !== formerId),
    })
    if (formerId !== member.id) {
      const told = `${member.name}结束了您对客户${customer.name}的协作`
      push(formerId, '客户协作', told, link(`${market.root}/client/index`))
    }
    // The successor is sought with the customer as he is after the removal. If the former
    // assistant himself comes back as successor, nothing is handed on.
    const successorId = successorOf(market, left, formerId)
    if (successorId !== formerId)
      for (const follow of market.onHandOn) follow(customer.id, formerId, successorId)
  })
}
