import { quitApp } from '@/device/app'
import { writeClipboard } from '@/device/clipboard'
import { addContact, dial, type PhoneContact } from '@/device/phone'
import { openWebView } from '@/device/webView'
import { toast } from '@/runtime/feedback'

export async function copyClipboard(text: string, message = '内容已复制') {
  try {
    await writeClipboard(text)
  } catch {
    return
  }
  toast(message, { icon: 'success' })
}

/** Resolves with an `Error` if the contact wasn't added. */
export const addPhoneContact = (contact: PhoneContact) => addContact(contact).catch((error: Error) => error)

export { dial as phoneCall, openWebView as handleOpenLinks, quitApp as appQuit }
