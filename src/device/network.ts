import { Network } from '@capacitor/network'

/**
 * "wifi", "cellular", "none" or "unknown", each time it changes, and whether there is a line again after there was none.
 * Android tells each change of the signal, too.
 */
export async function onNetworkChange(handler: (type: string, isBack: boolean) => void) {
  let { connected: hadLine } = await Network.getStatus()
  await Network.addListener('networkStatusChange', ({ connected, connectionType }) => {
    const isBack = connected && !hadLine
    hadLine = connected
    handler(connectionType, isBack)
  })
}
