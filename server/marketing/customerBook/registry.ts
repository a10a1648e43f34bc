import { signedIn } from '@/api/audience'
import { responsibilities, type Registry } from '@/api/customerBook'
import type { Stored } from '@server/core/database'
import type { Member } from '@server/core/people'
import { serve } from '@server/core/serve'
import { registryRecord } from '@server/marketing/companies'
import { canModify, isOwnedBy, ownerIdOf, ownerOf } from './customers'
import { customerNamed, existingCustomer } from './directory'
import type { Customer, Market } from './market'
import { recordOf } from './views'

/** Serves the company register, and tells whose customer a company is. */
export function serveRegistry(market: Market, api: Registry) {
  const { audience } = market

  serve(api.getCompanyDetail, signedIn, ({ keyword = '' }) => ({ data: registryRecord(keyword) }))

  serve(api.existCustomerName, audience, ({ name, customerCate }, { member }) =>
    existingCustomer(market, customerNamed(market, name, customerCate), member),
  )

  function responsibilityFor(customer: Stored<Customer> | undefined, member: Stored<Member>) {
    if (!customer || !ownerIdOf(customer)) return responsibilities.nobodys
    if (isOwnedBy(customer, member)) return responsibilities.own
    return canModify(customer, member) ? responsibilities.assisted : responsibilities.somebodyElses
  }

  /** Before a visit to a company: whose customer it is. */
  serve(api.checkCustomerResponsibility, audience, ({ customerCate, customerName }, { member }) => {
    const found = customerNamed(market, customerName, customerCate)
    const type = responsibilityFor(found, member)
    if (!found || type === responsibilities.nobodys) return { data: { type } }
    return {
      data: {
        type,
        accountName: ownerOf(found)?.name,
        customerId: found.id,
        customerName: found.name,
        customerCate: found.customerCate,
        contactInfoRespList: recordOf(market, found, member).contactInfos,
      },
    }
  })
}
