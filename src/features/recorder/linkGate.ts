// Only one connect runs at a time. The user's own takes the place of an automatic one.
import { logLine } from './logLines/calls'

export interface Connect {
  /** The card's serial number. */
  sn: string
  kind: 'manual' | 'auto'
  since: number
  /** Aborts when the connect ends, or another one takes its place. */
  end: AbortController
}

let running: Connect | undefined

export const hbLinkGateInfo = () => running

/** Returns nothing while another connect runs that this one may not end. */
export function hbAcquireLinkGate(sn: string, kind: Connect['kind']) {
  if (running && !(kind === 'manual' && running.kind === 'auto')) return undefined
  if (running) logLine.preempts(running.sn, Date.now() - running.since)
  hbReleaseLinkGate()
  return (running = { sn, kind, since: Date.now(), end: new AbortController() })
}

export function hbReleaseLinkGate(connect = running) {
  if (connect === running) running = undefined
  connect?.end.abort()
}
