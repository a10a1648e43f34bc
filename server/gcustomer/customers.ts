import { customerCates, formFields } from '@/api/customerBook'
import { confirmConsent, internationalBook, internationalForce, levelOf } from '@/api/gcustomer/crm'
import { refuseUnless } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { marketOf, serveCustomerBook, serveRegistry } from '@server/marketing/customerBook'
import { customerToChange } from '@server/marketing/customerBook/customers'
import { demoCustomers } from './demoCustomers'
import { internationalDictionaries, labels } from './dictionaries'
import { internationalStaff } from './staff'

const { scene, fleet, person, dealer } = customerCates

export const internationalMarket = serveCustomerBook(
  marketOf('international', {
    title: '国际',
    root: '/gcustomer',
    api: internationalBook,
    audience: internationalForce,
    staff: internationalStaff,
    dictionaries: internationalDictionaries,
    labels,
    rules: {
      ownFields: formFields.international,
      mergeable: [fleet, dealer],
      convertible: [scene, fleet, person, dealer],
      transfersAtOnce: true,
      joinsInPoolOnly: true,
      settle(saved) {
        for (const { name, phone, nationName, email } of saved.contactInfos ?? [])
          refuseUnless(name?.trim() && ((phone && nationName) || email), '请填写联系人的名称，以及电话或邮箱')
        return { level: Number(levelOf(saved)) || null, agreed: saved.agreed ?? 0 }
      },
    },
    seed: demoCustomers,
  }),
)
serveRegistry(internationalMarket, internationalBook)

serve(confirmConsent, internationalForce, ({ id }, { member }) => {
  internationalMarket.customers.update(customerToChange(internationalMarket, id, member).id, { agreed: 1 })
})
