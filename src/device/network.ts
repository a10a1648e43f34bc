import { Network, type ConnectionStatus } from '@capacitor/network'

/** Android names the kind of a network that doesn't let the phone in yet. */
const lineOf = ({ connected, connectionType }: ConnectionStatus) => (connected ? connectionType : 'none')

/**
 * "wifi", "cellular", "none" or "unknown", each time it changes, and whether there is a new line: after none, or in place
 * of another, which has taken along all that was on its way. Android tells each change of the signal, too.
 */
export async function onNetworkChange(handler: (type: string, isNew: boolean) => void) {
  let line = lineOf(await Network.getStatus())
  await Network.addListener('networkStatusChange', status => {
    const before = line
    line = lineOf(status)
    handler(status.connectionType, line !== 'none' && line !== before)
  })
}
