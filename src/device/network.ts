import { Network } from '@capacitor/network'

/** "wifi", "cellular", "none" or "unknown", each time it changes. */
export const onNetworkChange = (handler: (type: string) => void) =>
  Network.addListener('networkStatusChange', ({ connectionType }) => handler(connectionType))
