/*
 * Finds a customer by name and category and answers how the asking member stands to it.
 * `responsibilityFor` lets `typeOf` grade the relation and adds details only if somebody owns the
 * customer. The name check uses the same search, while company look-ups go to the register and
 * leave the customers aside.
 */
import { signedIn } from '@/api/audience'
import { responsibilities, type Code, type Registry, type Responsibility } from '@/api/customerBook'
import type { Stored } from '@server/core/database'
import type { Member } from '@server/core/people'
import { serve } from '@server/core/serve'
import { registryRecord } from '@server/marketing/companies'
import { canModify, isOwnedBy, ownerIdOf, ownerOf } from './customers'
import { customerNamed, existingCustomer } from './directory'
import type { Customer, Market } from './market'
import { recordOf } from './views'

function typeOf(customer: Stored<Customer> | undefined, member: Stored<Member>) {
  // A customer without an owner counts the same as a company that nobody has entered.
  if (!customer || !ownerIdOf(customer)) return responsibilities.nobodys
  // Asked before `canModify`, so that an owner who passes both checks isn't reported as an
  // assistant.
  if (isOwnedBy(customer, member)) return responsibilities.own
  return canModify(customer, member) ? responsibilities.assisted : responsibilities.somebodyElses
}

/** Whose customer a company is, before a visit to it. */
export function responsibilityFor(
  market: Market,
  { customerName, customerCate }: { customerName: string; customerCate: Code },
  member: Stored<Member>,
): Responsibility {
  const found = customerNamed(market, customerName, customerCate)
  const type = typeOf(found, member)
  if (!found || type === responsibilities.nobodys) return { type }
  // The contacts are taken from `recordOf`, which builds the record for this member, and not
  // directly from `found`.
  return {
    type,
    accountName: ownerOf(found)?.name,
    customerId: found.id,
    customerName: found.name,
    customerCate: found.customerCate,
    contactInfoRespList: recordOf(market, found, member).contactInfos,
  }
}

/** Serves the company register. */
export function serveRegistry(market: Market, api: Registry) {
  const { audience } = market

  serve(api.getCompanyDetail, signedIn, ({ keyword = '' }) => ({ data: registryRecord(keyword) }))

  serve(api.existCustomerName, audience, ({ name, customerCate }, { member }) =>
    existingCustomer(market, customerNamed(market, name, customerCate), member),
  )
}
