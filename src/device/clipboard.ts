import { Clipboard } from '@capacitor/clipboard'

/** Also works in a browser. */
export const writeClipboard = (text: string) => Clipboard.write({ string: text })
