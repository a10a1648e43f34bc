// The link between the phone and a card.
import { getHushbox } from '@/device/hushbox/adapter'
import { ConnectionState } from '@/device/hushbox/constants'
import { EventBus } from '@/runtime/emitter'
import type { HostEvent, HostEvents } from './bridge'
import { oneTimer } from './waiting'

declare module '@/runtime/emitter' {
  interface AppEvents {
    /** An event for the assistant's page, if it is open. */
    hushboxHostEvent: HostEvent
  }
}

export const pushHostEvent = <Type extends keyof HostEvents>(type: Type, fields: HostEvents[Type]) =>
  EventBus.emit('hushboxHostEvent', { type, ...fields } as HostEvent)

/** Returns the SDK, where it can be used. */
export function getHushboxSafe() {
  const sdk = getHushbox()
  return sdk?.isAvailable() ? sdk : undefined
}

export const sharedLink = {
  /** The card whose link is ready. */
  connectedId: '',
  connectionState: ConnectionState.DISCONNECTED as number | undefined,
  /** Transfers that run or wait. */
  transfers: 0,
  /** When a transfer last received bytes. */
  receivedAt: 0,
  /** Set while the page's own download runs: the SDK's lines then go into the log of uploads. */
  mirrorsSdkLog: false,
  recordingName: '',
  /** Null until the SDK has reported it. */
  blePowerOn: null as boolean | null,
  blePowerReason: undefined as 'off' | 'unauthorized' | 'unsupported' | undefined,
  /** The unbind command without an outcome yet. */
  unbinding: undefined as { sn: string; at: number } | undefined,
}

export const isReady = (sn = sharedLink.connectedId) =>
  Boolean(sn) && sharedLink.connectedId === sn && sharedLink.connectionState === ConnectionState.READY

/** Notes a ready link. The next attempts to connect by itself are counted anew. */
export function setReadyLink(sn: string) {
  Object.assign(sharedLink, { connectedId: sn, connectionState: ConnectionState.READY })
  autoConnect.tries = 0
}

export const clearLink = () =>
  void Object.assign(sharedLink, { connectedId: '', connectionState: ConnectionState.DISCONNECTED })

/** The attempts to connect the card without a tap. */
export const autoConnect = {
  tries: 0,
  next: oneTimer(),
  /** Set while an attempt waits for the SDK to reconnect. */
  stopWaiting: undefined as (() => void) | undefined,
}

export function offAutoReconnectObserver() {
  autoConnect.stopWaiting?.()
  autoConnect.stopWaiting = undefined
}

export function endAutoConnect() {
  offAutoReconnectObserver()
  autoConnect.next.clear()
  autoConnect.tries = 0
}
