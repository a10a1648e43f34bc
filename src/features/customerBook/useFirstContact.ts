import { watch } from 'vue'
import { customerCates } from '@/api/customerBook'
import type { CustomerForm, PageType } from './customerForm'
import { categoryOf, type Market } from './market'

/** A customer who is no company is mostly his own first contact. The answer takes over that one's number. */
export function useFirstContact<Form extends CustomerForm>(
  market: Market<Form>,
  form: Form,
  pageType: PageType,
) {
  // A new person is that contact, until the user enters somebody else there.
  if (pageType === 'add')
    watch(
      () => [form.name, form.phone],
      ([name, phone], [formerName, formerPhone]) => {
        const [contact] = form.params.contactInfos
        if (form.customerCate !== customerCates.person || contact?.name !== formerName) return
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
