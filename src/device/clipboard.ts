import { Clipboard } from '@capacitor/clipboard'

/** In a browser the plugin writes to the browser's own clipboard. */
export const writeClipboard = (text: string) => Clipboard.write({ string: text })
