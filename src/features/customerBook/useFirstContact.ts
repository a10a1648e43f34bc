import { watch } from 'vue'
import { customerCates } from '@/api/customerBook'
import type { CustomerForm, PageType } from './customerForm'
import { categoryOf, type Market } from './market'

/** Returns the name that belongs to a customer's own phone number: a person's, or the contact's of a government body. */
const ownContactOf = ({ customerCate, name, concatName }: CustomerForm & { concatName?: string }) =>
  ({ [customerCates.person]: name, [customerCates.government]: concatName })[customerCate]

/** Keeps a customer and his first contact in step. The returned function takes over the contact's number. */
export function useFirstContact<Form extends CustomerForm>(
  market: Market<Form>,
  form: Form,
  pageType: PageType,
) {
  // Copies name and phone to the first contact, until the user enters somebody else there.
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
  /** Copies the contact's number to the customer, unless the user has typed another one there. */
  return function takeContactPhone(phone: string) {
    if (!categoryOf(market, form)?.isCompany && form.phone === contactPhone) form.phone = contactPhone = phone
  }
}
