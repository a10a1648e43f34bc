import { Contacts, EmailType, PhoneType } from '@capacitor-community/contacts'
import { announceUse } from './permissions'
import { onPhone, platform } from './platform'

/** The first number in a text, without an extension. */
export const digitsToDial = (text: string) =>
  (/\+?\d[\d\s\p{Pd}()（）]*/u.exec(text)?.[0] ?? '').replace(/[^\d+]/g, '')

export function dial(phoneNumber: string) {
  void announceUse('CALL_PHONE')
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
  await announceUse('WRITE_CONTACTS')
  await Contacts.requestPermissions()
  const note = contact.weChatNumber && `WeChat: ${contact.weChatNumber}`
  // An iPhone lets few apps write notes, so this one stands among the web addresses there.
  const withNote = platform() === 'ios' ? { urls: note ? [note] : [] } : { note }
  // The plugin wants a first name, and Android writes null as "null".
  const { firstName = '', mobilePhoneNumber: number, email: address, organization: company } = contact
  return Contacts.createContact({
    contact: {
      name: { given: firstName },
      phones: number ? [{ type: PhoneType.Mobile, number }] : [],
      emails: address ? [{ type: EmailType.Work, address }] : [],
      organization: { company },
      ...withNote,
    },
  })
}
