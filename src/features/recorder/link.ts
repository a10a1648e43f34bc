// The one link between the phone and a card, with the gate for connects and the queue for commands.
import { getHushbox } from '@/device/hushbox/adapter'
import { ConnectionState } from '@/device/hushbox/constants'
import type { Card } from '@/device/hushbox/sdk'
import { EventBus } from '@/runtime/emitter'
import type { HostEvent, HostEvents } from './bridge'
import { trail } from './trail/calls'
import { oneTimer, within } from './waiting'

declare module '@/runtime/emitter' {
  interface AppEvents {
    /** An event for the assistant's page, if it is open. */
    hushboxHostEvent: HostEvent
  }
}

export const pushHostEvent = <Type extends keyof HostEvents>(type: Type, fields: HostEvents[Type]) =>
  EventBus.emit('hushboxHostEvent', { type, ...fields } as HostEvent)

/** The SDK, where it can be used. */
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
  /** The recording in progress. */
  recordingName: '',
  /** Null until the SDK has reported it. */
  blePowerOn: null as boolean | null,
  blePowerReason: undefined as 'off' | 'unauthorized' | 'unsupported' | undefined,
  /** The unbind command without an outcome yet. */
  unbinding: undefined as { sn: string; at: number } | undefined,
}

export const isReady = (sn = sharedLink.connectedId) =>
  Boolean(sn) && sharedLink.connectedId === sn && sharedLink.connectionState === ConnectionState.READY

/** Notes a ready link. The automatic connection gets all its tries back. */
export function setReadyLink(sn: string) {
  Object.assign(sharedLink, { connectedId: sn, connectionState: ConnectionState.READY })
  autoConnect.tries = 0
}

export const clearLink = () =>
  void Object.assign(sharedLink, { connectedId: '', connectionState: ConnectionState.DISCONNECTED })

/** The cards that scans have seen, and when. */
export const discovered = new Map<string, { device: Card; at: number }>()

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

/** A connect's claim on the link. */
export interface Gate {
  sn: string
  kind: 'manual' | 'auto'
  at: number
  /** Aborted when the claim ends. */
  hold: AbortController
}

let linkGate: Gate | undefined

export const hbLinkGateInfo = () => linkGate

/** Returns nothing while another connect holds the gate. Only the user's connect takes it from an automatic one. */
export function hbAcquireLinkGate(sn: string, kind: Gate['kind']) {
  if (linkGate && !(kind === 'manual' && linkGate.kind === 'auto')) return undefined
  if (linkGate) trail.preempts(linkGate.sn, Date.now() - linkGate.at)
  hbReleaseLinkGate()
  return (linkGate = { sn, kind, at: Date.now(), hold: new AbortController() })
}

export function hbReleaseLinkGate(gate = linkGate) {
  if (gate === linkGate) linkGate = undefined
  gate?.hold.abort()
}

const HB_QUEUE_TIMEOUT_MS = 20_000

let hbChain: Promise<unknown> = Promise.resolve()

/**
 * Sends one command at a time. The limit covers waiting and running, and starts again while there is progress. A
 * command that is still waiting when it ends is never sent.
 */
export function hbEnqueue<Answer>(
  command: () => Promise<Answer>,
  limit = HB_QUEUE_TIMEOUT_MS,
  isProgressing = () => false,
) {
  let isSkipped = false
  const turn = hbChain.then(() => (isSkipped ? Promise.reject() : command()))
  const wait = (): Promise<Answer> =>
    within(limit, turn, () => {
      if (isProgressing()) return wait()
      isSkipped = true
      throw { code: 'queue_timeout', message: `Hushbox 串行队列等待超时（${limit}ms），已跳过该命令` }
    })
  const outcome = wait()
  hbChain = Promise.allSettled([hbChain, outcome]).then(() => undefined)
  return outcome
}
