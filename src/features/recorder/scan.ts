import { cardsOf, type Card, type Hushbox } from '@/device/hushbox/sdk'
import { CallRefused, type HostEvents } from './bridge'
import { hbConnectDialog } from './diagnostics'
import { ignore, mapBleError } from './errors'
import { identity, waitIdentityReady } from './identity'
import {
  discovered,
  getHushboxSafe,
  hbEnqueue,
  offAutoReconnectObserver,
  pushHostEvent,
  sharedLink,
} from './link'
import { oneTimer, within } from './waiting'

const IDENTITY_WAIT_MS = 3000
const BIND_DEVICE_TTL = 120_000
const BIND_RETRY_SCAN_SEC = 10

/** A little longer than the SDK's own scan. */
const lengthOf = (seconds: number) => seconds * 1000 + 800

/** Set while the user's scan runs. */
const scanTimer = oneTimer()
const found = new Set<string>()

export function takeDiscovered(batch: Card[]) {
  const sorted = batch.toSorted((a, b) => (b.rssi ?? -999) - (a.rssi ?? -999))
  const devices = sorted.slice(0, 20).map(({ serialNumber: sn, name, rssi }) => ({ sn, name, rssi }))
  pushHostEvent('ble.scanSnapshot', { count: sorted.length, ts: Date.now(), devices })
  for (const device of sorted.filter(one => one.serialNumber)) {
    const sn = device.serialNumber
    discovered.set(sn, { device, at: Date.now() })
    found.add(sn)
    pushHostEvent('ble.deviceFound', { ...device, deviceId: sn, sn, name: device.name ?? '' })
  }
}

export async function startScan(sdk: Hushbox, timeout: number) {
  if (!(await waitIdentityReady(IDENTITY_WAIT_MS))) {
    identity.blockedAt = Date.now()
    hbConnectDialog('扫描被拦：密钥未就绪', {}, 'scan-blocked-identity')
    throw new CallRefused('identity_not_ready')
  }
  const refusals = { off: 'bluetooth_off', unauthorized: 'permission_denied', unsupported: 'unsupported' }
  if (sharedLink.blePowerOn === false) throw new CallRefused(refusals[sharedLink.blePowerReason ?? 'off'])
  offAutoReconnectObserver() // a scan makes the SDK give up its own reconnect
  found.clear()
  pushHostEvent('ble.scanStart', { timeout, ts: Date.now() })
  scanTimer.set(lengthOf(timeout), () => endScan('timeout'))
  await hbEnqueue(async () => scanTimer.isSet() && sdk.startScan(timeout)).catch(error => {
    endScan('failed')
    throw new CallRefused(mapBleError(error))
  })
}

function endScan(reason: HostEvents['ble.scanEnd']['reason']) {
  scanTimer.clear()
  getHushboxSafe()?.stopScan().catch(ignore)
  pushHostEvent('ble.scanEnd', { reason, count: found.size, ts: Date.now() })
}

/** Ends the user's scan, if one runs. */
export const finishScan = (reason: 'connected' | 'stopped') => void (scanTimer.isSet() && endScan(reason))

/** The record of a card that a scan has seen lately. */
export function recentDevice(sn: string) {
  for (const [serial, { at }] of discovered) if (Date.now() - at > BIND_DEVICE_TTL) discovered.delete(serial)
  return discovered.get(sn)?.device
}

/** Looks for one card, and takes only what it broadcasts now. It rides on the user's scan, and never stops that. */
export async function rescanForDevice(
  sdk: Hushbox,
  sn: string,
  attempt: number,
  send: (command: () => Promise<unknown>) => Promise<unknown>,
) {
  const unlessUserScans = (command: () => Promise<unknown>) =>
    send(async () => scanTimer.isSet() || command()).catch(ignore)
  hbConnectDialog('开始补扫', { sn, attempt, blePowerOn: sharedLink.blePowerOn }, `rescan-start-${attempt}`)
  const mode = scanTimer.isSet() ? '搭车用户扫描' : '自起补扫'
  let stop = () => {}
  const seen = new Promise<Card>(resolve => {
    stop = sdk.on('discoveredDevices', batch =>
      cardsOf(batch).forEach(card => card.serialNumber === sn && resolve(card)),
    )
  })
  await unlessUserScans(() => sdk.stopScan())
  await unlessUserScans(() => sdk.startScan(BIND_RETRY_SCAN_SEC))
  const device = await within(lengthOf(BIND_RETRY_SCAN_SEC), seen, ignore)
  stop()
  void unlessUserScans(() => sdk.stopScan())
  const hit = device ? '是(提前命中)' : discovered.has(sn) ? '否(缓存有但本轮未广播,已拒绝复用)' : '否'
  hbConnectDialog('补扫结束', { mode, hit, cached: [...discovered.keys()] }, `rescan-end-${attempt}`)
  return device
}
