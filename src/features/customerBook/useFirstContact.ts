import { watch } from 'vue'
import { customerCates } from '@/api/customerBook'
import type { CustomerForm, PageType } from './customerForm'
import { categoryOf, type Market } from './market'

/** Who answers a customer's own phone: a person himself, or whom a government body names. */
const ownContactOf = ({ customerCate, name, concatName }: CustomerForm & { concatName?: string }) =>
  ({ [customerCates.person]: name, [customerCates.government]: concatName })[customerCate]

/** A customer who is no company is mostly his own first contact. The answer takes over that one's number. */
export function useFirstContact<Form extends CustomerForm>(
  market: Market<Form>,
  form: Form,
  pageType: PageType,
) {
  // A new customer's own contact is that one, until the user enters somebody else there.
  if (pageType === 'add')
    watch(
      () => [ownContactOf(form), form.phone] as const,
      ([name, phone], [formerName, formerPhone]) => {
        const [contact] = form.params.contactInfos
        if (!contact || name === undefined || contact.name !== formerName) return
        contact.name = name
        if (contact.phone === formerPhone) contact.phone = phone
      },
    )

  let contactPhone = ''
  /** The contact's number is the customer's too, until he has one of his own. */
  return function takeContactPhone(phone: string) {
    if (!categoryOf(market, form)?.isCompany && form.phone === contactPhone) form.phone = contactPhone = phone
  }
}
