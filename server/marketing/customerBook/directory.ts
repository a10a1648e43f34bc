import { customerCates, type Code, type ExistingCustomer } from '@/api/customerBook'
import { isSame } from '@/utils/form'
import { readAlike } from '@/utils/format'
import { withoutCode } from '@/utils/phoneNumbers'
import { users, type Member } from '@server/core/people'
import type { Stored } from '@server/core/database'
import { refuseUnless } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { troubles } from '@server/marketing/companies'
import { admitVisitor, findCustomer, isOwnedBy, ownerOf, phonesOf } from './customers'
import type { Customer, Market } from './market'
import { staffMember } from './staff'

/** The source of customers who came from the web, whom the online team looks after, too. */
const onlineSource = 5

export const customerNamed = ({ customers }: Market, name: string, category: Code) =>
  customers.find(one => isSame(one.customerCate, category) && readAlike(one.name, name))

/** Who is responsible for the customer, with that person's phone number and never the customer's own. */
export function existingCustomer(
  { staff }: Market,
  found: Stored<Customer> | undefined,
  member: Stored<Member>,
): { data: ExistingCustomer } {
  if (!found) return { data: { exsit: false } }
  const responsible = ownerOf(found)
  return {
    data: {
      exsit: true,
      id: found.id,
      name: found.name,
      customerCate: found.customerCate,
      customerStatus: found.customerStatus,
      charged: isOwnedBy(found, member),
      online: isSame(found.source, onlineSource),
      subCompanyName: staff.placeInCompany(found.unitId).subCompanyName,
      chargePerson: responsible?.name,
      domainAccount: responsible?.domainAccount,
      phone: users.get(responsible?.userId)?.phone,
    },
  }
}

/** Serves the search for customers by their name or phone number. */
export function serveDirectory(market: Market) {
  const { api, audience, customers, staff } = market

  /** The customer with this phone number, if possible one of the member's own. */
  function customerWithPhone(phone: string, member: Stored<Member>) {
    const asked = withoutCode(phone)
    const found = customers.all(one => Boolean(asked) && phonesOf(one).map(withoutCode).includes(asked))
    return found.find(one => isOwnedBy(one, member)) ?? found[0]
  }

  serve(api.existCustomerPhone, audience, ({ phone }, { member }) =>
    existingCustomer(market, customerWithPhone(phone, member), member),
  )

  serve(api.getAuthority, audience, ({ name, customerCate = customerCates.scene }, { member }) => {
    staffMember(staff, member.id)
    const found = customerNamed(market, name, customerCate) ?? customerWithPhone(name, member)
    refuseUnless(found, '客户不存在', 404)
    admitVisitor(market, found, member)
  })

  serve(api.queryClassifyCustomer, audience, ({ customerId, customerName, phone }) => {
    refuseUnless(customerName !== troubles.classification, '客户分类服务暂不可用，请稍后再试')
    const isMeant = (one: Customer) =>
      readAlike(one.name, customerName) && (!phone || withoutCode(one.phone ?? '') === withoutCode(phone))
    // A company may be a customer in several categories.
    const found = customerId ? [findCustomer(market, customerId)] : customers.all(isMeant)
    const ids = found.flatMap(one => one?.id ?? [])
    if (ids.some(id => market.deals.of(id).orderResps?.length)) return { data: 'A' }
    return { data: ids.some(id => market.hasLostOrder(id)) ? 'V' : 'P' }
  })
}
