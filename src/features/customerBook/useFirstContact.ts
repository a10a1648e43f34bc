import { watch } from 'vue'
import { customerCates } from '@/api/customerBook'
import type { CustomerForm, PageType } from './customerForm'
import { categoryOf, type Market } from './market'

/** Whoever isn't a company is mostly his own first contact. Answers with what takes over that one's number. */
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
  /** It is the customer's, until he has one of his own. */
  return function takeContactPhone(phone: string) {
    if (!categoryOf(market, form)?.isCompany && form.phone === contactPhone) form.phone = contactPhone = phone
  }
}
