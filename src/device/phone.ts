import { Contacts, EmailType, PhoneType } from '@capacitor-community/contacts'
import { aboutToUse } from './permissions'
import { onPhone, platform } from './platform'

/**
 * Of several numbers the first. The phone pauses before an extension: "0571-88001234转802" is 057188001234,802. Two numbers
 * that are divided by blanks themselves, as in "138 0013 8000 139 0013 9000", are left as they are on purpose.
 */
export function digitsToDial(text: string) {
  const [number = '', next = ''] =
    text
      .normalize('NFKC')
      .replace(/(\d ?)\(0\)/, '$1') // "+27 (0)11": a 0 for calls within the country
      .replace(/(\d{4})\s+(?=\d{8})/, '$1/') // two numbers with but a blank between them
      .replace(/^(\(?0.*\d{7})-(?=\d{1,5}$)/, '$1/') // an extension behind a hyphen
      .replace(/[\p{Pd}−.()\s\p{Cf}]/gu, '')
      .replace(/^([^\d+]*[0+]\d{1,6})[^\d+]+/, '$1') // "0571/88001234" is one number
      .match(/\+?[\d*]+/g) ?? []
  return next && next.length < 6 ? `${number},${next}` : number
}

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
