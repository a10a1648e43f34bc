import { Network, type ConnectionStatus } from '@capacitor/network'

/** A network without access has a type on Android, but counts as "none". */
const lineOf = ({ connected, connectionType }: ConnectionStatus) => (connected ? connectionType : 'none')

/**
 * Reports each change of the network ("wifi", "cellular", "none" or "unknown"), and whether there is a new connection, so
 * that requests on the old one are lost. Android also reports changes of the signal.
 */
export async function onNetworkChange(handler: (type: string, isNew: boolean) => void) {
  let line = lineOf(await Network.getStatus())
  await Network.addListener('networkStatusChange', status => {
    const before = line
    line = lineOf(status)
    handler(status.connectionType, line !== 'none' && line !== before)
  })
}
