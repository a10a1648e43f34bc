import { Contacts, EmailType, PhoneType } from '@capacitor-community/contacts'
import { aboutToUse } from './permissions'
import { onPhone, platform } from './platform'

/** Of several numbers the first, and no extension. */
export const digitsToDial = (text: string) =>
  (/\+?\d[\d\s\p{Pd}()（）]*/u.exec(text)?.[0] ?? '').replace(/[^\d+]/g, '')

export function dial(phoneNumber: string) {
  void aboutToUse('CALL_PHONE')
  location.href = `tel:${digitsToDial(phoneNumber)}`
}

export interface PhoneContact {
  firstName?: string
  mobilePhoneNumber?: string
  weChatNumber?: string
  email?: string
  organization?: string
}

export async function addContact(contact: PhoneContact) {
  if (!onPhone) throw new Error('a browser has no address book')
  await aboutToUse('WRITE_CONTACTS')
  await Contacts.requestPermissions()
  const weChat = contact.weChatNumber && `WeChat: ${contact.weChatNumber}`
  // An iPhone opens its notes to few apps, and takes no entry with one from the others.
  const place = platform() === 'ios' ? { urls: weChat ? [weChat] : [] } : { note: weChat }
  // Android writes a null as "null".
  const { firstName = '', mobilePhoneNumber: number, email: address, organization: company } = contact
  return Contacts.createContact({
    contact: {
      name: { given: firstName },
      phones: number ? [{ type: PhoneType.Mobile, number }] : [],
      emails: address ? [{ type: EmailType.Work, address }] : [],
      organization: { company },
      ...place,
    },
  })
}
