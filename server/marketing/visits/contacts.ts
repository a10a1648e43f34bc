/*
 * Adds a contact to a customer of a given book through two endpoints. Both end in `addContact`,
 * which checks the contact, looks for one like it and otherwise saves the customer with a longer
 * list. They differ in how the customer is found: the first needs a customer whom the member may
 * read, the second leaves the choice to `customerMet` and also returns the contact.
 */
import type { ContactInfo, Id } from '@/api/customerBook'
import type { ContactOperations } from '@/api/visits'
import type { Stored } from '@server/core/database'
import type { Member } from '@server/core/people'
import { refuseUnless } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { customerToRead, customerWith } from '@server/marketing/customerBook/customers'
import { isAlike } from '@server/marketing/customerBook/entries'
import type { Customer, Market } from '@server/marketing/customerBook/market'
import { editCustomer } from '@server/marketing/customerBook/saving'

/**
 * Lets people add contacts to a book's customers. `customerMet` returns the customer whom a member meets, also somebody else's.
 */
export function serveContacts(
  book: Market,
  api: ContactOperations,
  customerMet: (customerId: Id, member: Stored<Member>) => Stored<Customer>,
) {
  // In a book whose customers have an e-mail field, a name with an e-mail is enough; elsewhere a
  // phone number is required.
  const keepsEmail = 'email' in book.rules.ownFields

  // Takes the first contact that was sent and ignores the rest. An empty list is refused like a
  // contact without a name.
  function addContact(customer: Stored<Customer>, [contact]: ContactInfo[], member: Stored<Member>) {
    refuseUnless(
      contact?.name.trim() && (contact.phone.trim() || (keepsEmail && contact.email?.trim())),
      '请输入联系人姓名和电话',
    )
    refuseUnless(
      !contact.phone || !customer.contactInfos?.some(one => one.phone === contact.phone),
      '该电话的联系人已存在',
    )
    const { name, customerCate, contactInfos = [] } = customer
    // A contact with only an e-mail may be there already.
    const known = contactInfos.find(one => isAlike(one, contact))
    if (known) return known
    const added = [...contactInfos, { ...contact, id: '' }]
    editCustomer(book, customer, { name, customerCate, contactInfos: added }, member)
    // The customer is read again to return the contact as it was stored. The search runs from the
    // end because the new contact was appended last.
    return customerWith(book, customer.id).contactInfos!.findLast(one => isAlike(one, contact))!
  }

  serve(api.addContact, book.audience, ({ customerId, contactInfos }, { member }) => {
    addContact(customerToRead(book, customerId, member), contactInfos, member)
  })
  serve(api.addContactTwo, book.audience, ({ customerId, contactInfos }, { member }) =>
    addContact(customerMet(customerId, member), contactInfos, member),
  )
}
