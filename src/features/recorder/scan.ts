/*
 * Runs Bluetooth scans for cards on two paths that share one timer and one record of sightings. A
 * scan that the user asks for needs the key pair and Bluetooth, goes through the command queue,
 * and ends by its timer, by a failed start or by `finishScan`. Batches from the SDK reach
 * `takeDiscovered`, which passes them to the page and stamps each serial number with a time, so
 * that `recentDevice` can return the card later. `rescanForDevice` listens for one card by itself,
 * and gives way to the user's scan while the timer is set.
 */
import { once } from 'es-toolkit'
import { cardsOf, type Card, type Hushbox } from '@/device/hushbox/sdk'
import { log, warn } from '@/utils/logger'
import { CallRefused, type HostEvents } from './bridge'
import { hbEnqueue } from './commands'
import { hbConnectDialog } from './diagnostics'
import { ignore, mapBleError, wordsOf } from './errors'
import { hbFetchUserKeyPairFromServer, identity, waitIdentityReady } from './identity'
import { getHushboxSafe, offAutoReconnectObserver, pushHostEvent, sharedLink } from './link'
import { logLine } from './logLines/calls'
import { oneTimer, within } from './waiting'

const IDENTITY_WAIT_MS = 3000
const BIND_DEVICE_TTL = 120_000
/**
 * In seconds, as `startScan` takes it, unlike the two limits above; `lengthOf` makes it a wait of
 * 10,800 ms.
 */
const BIND_RETRY_SCAN_SEC = 10

/** Returns how long to wait for a scan: a little longer than the SDK takes. */
const lengthOf = (seconds: number) => seconds * 1000 + 800

/** Set while the user's scan runs. */
const scanTimer = oneTimer()
/** The cards that the user's scan has found. */
const found = new Set<string>()
/** The cards that any scan has seen lately. */
const discovered = new Map<string, { device: Card; at: number }>()

/** Logs the first card whole, since its fields depend on the plugin. */
const describeFirst = once((card: Card) =>
  log(`[Hushbox] 设备字段 ${Object.keys(card)} ${JSON.stringify(card)}`),
)

/**
 * Puts the strongest signal first; a card without a signal strength counts as -999 and goes last.
 * The snapshot's `count` covers the whole batch but `devices` at most 20 cards, so 25 cards give a
 * count of 25 and a list of 20.
 */
export function takeDiscovered(batch: Card[]) {
  const sorted = batch.toSorted((a, b) => (b.rssi ?? -999) - (a.rssi ?? -999))
  const devices = sorted.slice(0, 20).map(({ serialNumber: sn, name, rssi }) => ({ sn, name, rssi }))
  log(`[Hushbox] discoveredDevices raw: ${sorted.length} ${JSON.stringify(devices)}`)
  if (sorted.length) describeFirst(sorted[0])
  pushHostEvent('ble.scanSnapshot', { count: sorted.length, ts: Date.now(), devices })
  // A card without a serial number shows up in the snapshot only, since the serial number is the
  // key of both collections.
  for (const device of sorted.filter(one => one.serialNumber)) {
    const sn = device.serialNumber
    discovered.set(sn, { device, at: Date.now() })
    found.add(sn)
    pushHostEvent('ble.deviceFound', { ...device, deviceId: sn, sn, name: device.name ?? '' })
  }
}

/**
 * Resolves once the start command is through, not when the scan is over. Refusals for keys or
 * Bluetooth come before `ble.scanStart`; a later failure is also announced with `ble.scanEnd`.
 */
export async function startScan(sdk: Hushbox, timeout: number) {
  if (!identity.ready) void hbFetchUserKeyPairFromServer()
  if (!(await waitIdentityReady(IDENTITY_WAIT_MS))) {
    identity.blockedAt = Date.now()
    logLine.scanWithoutKeys()
    hbConnectDialog('扫描被拦：密钥未就绪', {}, 'scan-blocked-identity')
    throw new CallRefused('identity_not_ready')
  }
  const refusals = { off: 'bluetooth_off', unauthorized: 'permission_denied', unsupported: 'unsupported' }
  // Only an explicit false refuses, so a state that isn't known yet lets the scan go on. A false
  // without a reason counts as `off`.
  if (sharedLink.blePowerOn === false) throw new CallRefused(refusals[sharedLink.blePowerReason ?? 'off'])
  offAutoReconnectObserver() // a scan makes the SDK give up its own reconnect
  found.clear()
  pushHostEvent('ble.scanStart', { timeout, ts: Date.now() })
  scanTimer.set(lengthOf(timeout), () => endScan('timeout'))
  // The timer already runs while the command waits in the queue. If the scan has been ended by
  // then, the command does nothing and the call still succeeds.
  await hbEnqueue(async () => scanTimer.isSet() && sdk.startScan(timeout)).catch(error => {
    endScan('failed')
    throw new CallRefused(mapBleError(error))
  })
  log(`[ble.startScan] 起扫 ok uid=${identity.user} timeout=${timeout}`)
}

/**
 * Clears the timer first, so that a following `finishScan` finds no scan and `ble.scanEnd` isn't
 * sent twice. The page hears of the end even if `stopScan` rejects.
 */
function endScan(reason: HostEvents['ble.scanEnd']['reason']) {
  scanTimer.clear()
  getHushboxSafe()?.stopScan().catch(ignore)
  log(`[ble.startScan] 扫描结束 reason=${reason} found=${found.size}`)
  pushHostEvent('ble.scanEnd', { reason, count: found.size, ts: Date.now() })
}

/** Ends the user's scan, if one runs. */
export function finishScan(reason: 'connected' | 'stopped') {
  if (scanTimer.isSet()) endScan(reason)
}

/** Returns the SDK's record of a card that a scan has seen lately. */
export function recentDevice(sn: string) {
  // Each lookup removes all outdated cards, not just the one asked for. A sighting exactly 120,000
  // ms old still counts.
  const known = discovered.size
  for (const [serial, { at }] of discovered) if (Date.now() - at > BIND_DEVICE_TTL) discovered.delete(serial)
  if (discovered.size < known) logLine.pruned(known - discovered.size, discovered.size)
  return discovered.get(sn)?.device
}

/** Looks for a card that broadcasts now. If the user's scan is running, it uses that scan, and leaves it running. */
export async function rescanForDevice(
  sdk: Hushbox,
  sn: string,
  attempt: number,
  send: (command: () => Promise<unknown>) => Promise<unknown>,
) {
  // Checks the timer when the command runs, not when it is sent, because the user may start a scan
  // in between. A failure comes back as words instead of a rejection, so the rescan goes on.
  const unlessUserScans = (command: () => Promise<unknown>) =>
    send(async () => scanTimer.isSet() || command()).then(ignore, wordsOf)
  const conditions = { eventStream: sdk.isEventStreamReady?.().ready, blePowerOn: sharedLink.blePowerOn }
  hbConnectDialog(
    '开始补扫',
    { sn, attempt, seconds: BIND_RETRY_SCAN_SEC, ...conditions },
    `rescan-start-${attempt}`,
  )
  if (scanTimer.isSet()) logLine.usesUsersScan()
  const heard = { mode: scanTimer.isSet() ? '搭车用户扫描' : '自起补扫', count: 0, latest: [] as string[] }
  let stop = () => {}
  // Listens before the scan starts, so that an early batch isn't missed.
  const seen = new Promise<Card>(resolve => {
    stop = sdk.on('discoveredDevices', batch => {
      const cards = cardsOf(batch)
      heard.count += cards.length
      heard.latest = cards.slice(0, 5).map(card => card.serialNumber || card.name || '(未知)')
      for (const card of cards) if (card.serialNumber === sn) resolve(card)
    })
  })
  await unlessUserScans(() => sdk.stopScan())
  const startError = await unlessUserScans(() => sdk.startScan(BIND_RETRY_SCAN_SEC))
  if (startError) warn(`[ble.connect] 补扫起扫失败：${startError}`)
  // Waits the full time even after a failed start, since the listener also hears the user's scan.
  const device = await within(lengthOf(BIND_RETRY_SCAN_SEC), seen, ignore)
  stop()
  if (device) logLine.sighted(sn)
  void unlessUserScans(() => sdk.stopScan())
  // A card that is only in `discovered` is logged as cached but not returned: the result must come
  // from a broadcast heard in this round.
  const hit = device ? '是(提前命中)' : discovered.has(sn) ? '否(缓存有但本轮未广播,已拒绝复用)' : '否'
  hbConnectDialog(
    '补扫结束',
    { startError, ...heard, hit, cached: [...discovered.keys()] },
    `rescan-end-${attempt}`,
  )
  return device
}
