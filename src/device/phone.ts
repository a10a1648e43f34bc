import { Contacts, EmailType, PhoneType } from '@capacitor-community/contacts'
import { aboutToUse } from './permissions'
import { onPhone } from './platform'

export function dial(phoneNumber: string) {
  void aboutToUse('CALL_PHONE')
  location.href = `tel:${phoneNumber.replace(/[^\d+*#]/g, '')}`
}

export interface PhoneContact {
  firstName?: string
  mobilePhoneNumber?: string
  weChatNumber?: string
  email?: string
  organization?: string
}

/** Adds an entry to the phone's address book. */
export async function addContact(contact: PhoneContact) {
  if (!onPhone) throw new Error('a browser has no address book')
  await aboutToUse('WRITE_CONTACTS')
  await Contacts.requestPermissions()
  return Contacts.createContact({
    contact: {
      name: { given: contact.firstName ?? '' },
      phones: [{ type: PhoneType.Mobile, number: contact.mobilePhoneNumber ?? null }],
      emails: contact.email ? [{ type: EmailType.Work, address: contact.email }] : [],
      organization: { company: contact.organization },
      note: contact.weChatNumber ? `WeChat: ${contact.weChatNumber}` : null,
    },
  })
}
