import { Contacts, EmailType, PhoneType } from '@capacitor-community/contacts'
import { aboutToUse } from './permissions'
import { onPhone, platform } from './platform'

/** The first number in a text, without an extension. */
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
  // On an iPhone, few apps may write notes, so the WeChat number is a URL there.
  const place = platform() === 'ios' ? { urls: weChat ? [weChat] : [] } : { note: weChat }
  // Android would write null as "null".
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
