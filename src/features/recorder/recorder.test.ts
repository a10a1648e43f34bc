import { delay } from 'es-toolkit'
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { watch } from 'vue'
import { getHushbox } from '@/device/hushbox/adapter'
import { ConnectionState, ErrorCode, UnbindingState } from '@/device/hushbox/constants'
import type { SdkEvents } from '@/device/hushbox/sdk'
import { simulatedCards as cards } from '@/device/hushbox/simulatedCards'
import { simulate } from '@/device/platform'
import { EventBus } from '@/runtime/emitter'
import { shownModals, shownToast } from '@/runtime/feedback'
import { cardBindings, visitRecordings } from '@server/assistant/service'
import { cast } from '@server/core/cast'
import { http, signInAs } from '@server/testing'
import { recorderCalls as call } from './calls'
import { clearPersistedBinding, hbUpdateDeviceBindingCache } from './cards'
import { hbEnqueue } from './commands'
import { hbLinkGateInfo } from './linkGate'
import { hushboxDeviceBinding } from './deviceBinding'
import { mapBleError } from './errors'
import { deviceSignatures, identity, identityCalls, storedKeyPair } from './identity'
import { autoConnect, sharedLink } from './link'
import { assistantPageClosed, assistantPageOpened, checkRecorder, startRecorder } from './recorder'
import { forgetRecordings } from './recordings'
import { clearSession, getSession, hbIdentityApi, transport } from './session'
import { initHushbox, stopListening } from './startup'
import { startAudioSync } from './sync'
import { recordedAtFromName } from './upload'

const pass = vi.advanceTimersByTimeAsync
/** The service's answers, by the end of the address. */
let answers: Record<string, () => Response | Promise<Response | void>>
const failing = (status: number) => () => new Response(null, { status })

/** Lets the time run while the work goes on. */
async function finish<Outcome>(work: Outcome | Promise<Outcome>) {
  const state = { isOver: false }
  void Promise.allSettled([work]).then(() => (state.isOver = true))
  while (!state.isOver) await pass(50)
  return work
}

async function bind(sn = 'A') {
  await finish(call['ble.connect']({ deviceId: sn }))
  await pass(1000)
}

/** Returns the recorder's listener for an event, to call it with what only some cards report. */
async function listenerOf<Name extends keyof SdkEvents>(name: Name) {
  stopListening()
  const on = vi.spyOn(getHushbox()!, 'on')
  await finish(initHushbox())
  await pass(1000)
  return on.mock.calls.find(([event]) => event === name)![1] as (event: SdkEvents[Name]) => void
}

async function showHome(later = 30_000) {
  vi.setSystemTime(Date.now() + later)
  await finish(checkRecorder())
}

/** The name of the recording, new for each test, since the SDK keeps its copies. */
let name = ''
const put = (sn: string) => cards.change(sn, { files: [{ name, seconds: 1 }] })
const bound = () => cardBindings.all().map(({ serialNumber }) => serialNumber)

beforeEach(async () => {
  answers = {}
  name = `${crypto.randomUUID()}.opus`
  simulate({ platform: 'android', cards: ['A', 'B'] })
  vi.stubGlobal('fetch', async () => new Response('OggS'))
  vi.spyOn(transport, 'http').mockImplementation(async (url, request) => {
    const [, answer] = Object.entries(answers).find(([end]) => url.endsWith(end)) ?? []
    return (await answer?.()) ?? http(url, request)
  })
  await signInAs(cast.salesperson)
  await startRecorder()
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  assistantPageOpened()
  await pass(100)
})

afterEach(async () => {
  EventBus.emit('quitLogin')
  clearPersistedBinding()
  await pass(400_000)
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test.each([
  [{ code: 1014 }, 'device_not_bound'],
  [{ errorCode: 1013 }, 'identity_failed'],
  [{ code: '1014' }, 'sdk_error'],
  [{ code: 1004 }, 'sdk_error'],
  [{ code: 1014, message: 'Bluetooth is OFF' }, 'bluetooth_off'],
  [{ message: '没有权限' }, 'permission_denied'],
])('%j is %s', (error, word) => expect(mapBleError(error)).toBe(word))

test('a name tells when its recording began, or nothing', () => {
  expect(recordedAtFromName('20261216093005.opus')).toBe(new Date(2026, 11, 16, 9, 30, 5).toISOString())
  expect(['rec1.opus', '20261399093005.opus'].map(recordedAtFromName)).toEqual(['', ''])
})

test('a skipped command never runs, and the next waits for the one that does', async () => {
  const [skipped, next] = [vi.fn(async () => {}), vi.fn(async () => {})]
  void hbEnqueue(() => delay(30_000), 300_000)
  const refusal = hbEnqueue(skipped).catch(error => error.code)
  void hbEnqueue(next, 60_000)
  await pass(25_000)
  expect([await refusal, next.mock.calls.length]).toEqual(['queue_timeout', 0])
  await pass(6000)
  expect([skipped.mock.calls.length, next.mock.calls.length]).toEqual([0, 1])
})

test.each([
  ['the service has stumbled over', failing(500)],
  ["a hotel's network has answered", () => new Response('<html>Wi-Fi</html>')],
  ['a proxy has refused', () => new Response('<html>Forbidden</html>', { status: 403 })],
])('a binding that %s is repeated on show, and costs no card meanwhile', async (_, answer) => {
  answers['device-bindings'] = answer
  await bind()
  await showHome()
  expect([bound(), hushboxDeviceBinding.value?.status, shownModals]).toEqual([[], 'bound', []])
  answers = {}
  await showHome()
  expect(bound()).toEqual(['A'])
})

test('an unbind is asked for until it is confirmed; after that another phone may bind the card', async () => {
  await bind()
  const { userId, boundAt } = cardBindings.all()[0]
  answers['/unbind'] = failing(500)
  await finish(call['ble.unbind']({}))
  await pass(1000)
  answers = {}
  await showHome()
  await pass(100)
  expect(bound()).toEqual([])

  cardBindings.insert({ userId, boundAt, serialNumber: 'A' })
  await showHome()
  await pass(20_000)
  hbUpdateDeviceBindingCache('bound', 'A')
  expect([bound(), hushboxDeviceBinding.value?.status, sharedLink.connectedId]).toEqual([
    ['A'],
    'unbound',
    '',
  ])
})

test('a refused exchange is no refusal of the binding', async () => {
  clearSession()
  answers['/exchange'] = failing(400)
  await identityCalls['identity.deviceSignature']({ sn: 'A', signature: 'from the page' })
  await bind()
  expect([sharedLink.connectedId, hushboxDeviceBinding.value?.status]).toEqual(['A', 'bound'])
  answers = {}
  await showHome()
  expect(bound()).toEqual(['A'])
})

test('the late answer to an unbind leaves the next card bound', async () => {
  await bind('A')
  answers['/unbind'] = () => delay(8000)
  await finish(call['ble.unbind']({}))
  await pass(500)
  await bind('B')
  await pass(8000)
  expect(hushboxDeviceBinding.value).toMatchObject({ status: 'bound', serialNumber: 'B' })
})

test('recordings go on arriving after an unbind that the card has failed', async () => {
  await bind()
  const tell = await listenerOf('unbindingState')
  vi.spyOn(getHushbox()!, 'unbind').mockResolvedValue(undefined)
  await finish(call['ble.unbind']({}))
  tell({ state: UnbindingState.FAILED, code: 1009 })
  put('A')
  await pass(63_000)
  expect(visitRecordings.all()).toHaveLength(1)
})

test('a link that the SDK makes by itself renews the tries of the automatic connection', async () => {
  await bind()
  cards.change('A', { outOfRange: true })
  autoConnect.tries = 3
  cards.change('A', { outOfRange: false })
  await pass(1000)
  expect([sharedLink.connectedId, autoConnect.tries]).toEqual(['A', 0])
})

test('a card that was away for long connects again once the user is back on the home page', async () => {
  await bind()
  cards.change('A', { outOfRange: true })
  await finish(call['ble.startScan']({})) // the SDK gives up its own reconnect
  assistantPageClosed()
  for (let visit = 1; visit <= 4; visit++) {
    await showHome()
    await pass(60_000)
  }
  cards.change('A', { outOfRange: false })
  await showHome(-3_600_000) // a clock that was put back changes nothing
  await pass(20_000)
  expect(sharedLink.connectedId).toBe('A')
})

test('a card that comes a little later is connected by itself', async () => {
  await bind()
  cards.change('A', { outOfRange: true })
  await finish(call['ble.startScan']({}))
  assistantPageClosed()
  await pass(15_000)
  cards.change('A', { outOfRange: false })
  await pass(20_000)
  expect(sharedLink.connectedId).toBe('A')
})

test.each([
  ['leaves', false],
  ['never answers', true],
])('another card can be bound while the first one sends, which then %s', async (_, isSilent) => {
  await bind('A')
  const sdk = getHushbox()!
  const { disconnect } = sdk
  if (isSilent) vi.spyOn(sdk, 'disconnect').mockImplementationOnce(() => (void disconnect(), delay(1e9)))
  const lost = new Promise<never>((_, reject) => sdk.on('connectionState', reject))
  vi.spyOn(sdk.files, 'downloadToStorage').mockReturnValue(lost)
  put('A')
  void startAudioSync()
  await pass(1000)
  await bind('B')
  expect(sharedLink.connectedId).toBe('B')
})

test('word that the former card has disconnected leaves the present one connected', async () => {
  const tell = await listenerOf('connectionState')
  await bind('B')
  tell({ state: ConnectionState.DISCONNECTED, device: { serialNumber: 'A' } })
  expect(sharedLink).toMatchObject({ connectedId: 'B', connectionState: ConnectionState.READY })
})

test('a 401 clears the session, and the next request makes another', async () => {
  answers['/user-device-bindings'] = failing(401)
  const ask = () => finish(hbIdentityApi('/v1/identity/user-device-bindings'))
  await expect(ask()).rejects.toMatchObject({ code: 'unauthorized' })
  expect(getSession()).toBeUndefined()
  answers = {}
  expect(await ask()).toMatchObject({ status: 'unbound' })
})

test('what is under way at the sign-out leaves nothing behind', async () => {
  expect(storedKeyPair.get()?.ownerUserId).toBe(getSession()?.userId)
  storedKeyPair.remove()
  answers['/exchange'] = () => delay(1000)
  const starting = startRecorder()
  await pass(500)
  EventBus.emit('quitLogin')
  await finish(starting)
  expect([getSession(), storedKeyPair.get()]).toEqual([undefined, undefined])
})

test('the card connects again on the home page once its user has signed in again', async () => {
  await bind()
  EventBus.emit('quitLogin')
  await signInAs(cast.salesperson)
  await showHome()
  await pass(20_000)
  expect(sharedLink.connectedId).toBe('A')
})

test('recordings of one name from two cards both arrive, the second with the next run a minute later', async () => {
  put('A')
  await bind('A')
  await bind('B')
  put('B')
  await pass(63_000)
  expect([visitRecordings.all().length, bound()]).toEqual([2, ['B']])
})

test('a link that comes back during an upload starts no second run', async () => {
  const uploads = (answers['/audio'] = vi.fn(() => delay(10_000)))
  put('A')
  await bind()
  for (const outOfRange of [true, false]) cards.change('A', { outOfRange })
  await pass(15_000)
  expect([uploads.mock.calls.length, cards.get('A').files]).toEqual([1, []])
})

test("a page's download deletes nothing before its upload, and a copy that stays isn't sent again", async () => {
  await bind()
  put('A')
  answers['/audio'] = failing(500)
  expect(await finish(call['ble.fileDownload']({ name }))).toMatchObject({
    uploaded: null,
    uploadStatus: 500,
  })
  answers = {}
  await finish(call['ble.fileDownload']({ name, deleteSource: false }))
  await finish(startAudioSync())
  expect([visitRecordings.all().length, cards.get('A').files.length]).toEqual([1, 1])
  forgetRecordings()
  await finish(startAudioSync())
  expect([visitRecordings.all().length, cards.get('A').files.length]).toEqual([1, 0])
})

test.each([
  ['page', 'sync'],
  ['sync', 'page'],
] as const)('a recording that the %s moves arrives once, though the %s wants it too', async (...order) => {
  await bind()
  put('A')
  answers['/audio'] = () => delay(300)
  const movers = { page: () => call['ble.fileDownload']({ name }), sync: startAudioSync }
  const first = movers[order[0]]()
  await pass(200)
  await finish(Promise.all([first, movers[order[1]]()]))
  expect([visitRecordings.all().length, cards.get('A').files]).toEqual([1, []])
})

test('a recording that a dead line has kept from the service is tried again within the hour, and told of once', async () => {
  const toasts: string[] = []
  const stop = watch(shownToast, shown => shown && toasts.push(shown.message), { flush: 'sync' })
  onTestFinished(stop)
  const uploads = (answers['/audio'] = vi.fn(() => Promise.reject(new TypeError('Failed to fetch'))))
  put('A')
  await bind()
  await pass(600_000)
  expect(uploads).toHaveBeenCalledTimes(3)
  expect(toasts).toEqual(['有 1 个录音文件', '共 1 条录音正在上传', '上传失败'])
  answers = {}
  vi.setSystemTime(Date.now() - 86_400_000) // a clock that was put back changes nothing
  await pass(3_600_000)
  expect([visitRecordings.all().length, cards.get('A').files]).toEqual([1, []])
})

test('a long recording has the time that it takes', async () => {
  await bind()
  const tell = await listenerOf('transferProgress')
  const copy = { path: 'blob:copy#/long.ogg', oggBytes: 4 }
  const transfers = vi.spyOn(getHushbox()!.files, 'downloadToStorage').mockImplementation(async file => {
    for (let done = 1; done <= 20; done++) {
      await delay(30_000)
      tell({ file, receivedBytes: done, totalBytes: 20 })
    }
    return copy
  })
  put('A')
  const syncing = startAudioSync()
  await pass(600_000)
  await finish(syncing)
  expect([transfers.mock.calls.length, visitRecordings.all().length]).toEqual([1, 1])
})

test('what has arrived leaves its card, though that was out of reach by then', async () => {
  answers['/audio'] = () => delay(10_000)
  put('A')
  await bind()
  cards.change('A', { outOfRange: true })
  await pass(15_000)
  expect([visitRecordings.all().length, cards.get('A').files.length]).toEqual([1, 1])
  cards.change('A', { outOfRange: false })
  await pass(15_000)
  expect([visitRecordings.all().length, cards.get('A').files]).toEqual([1, []])
})

test('a user who signs out while the card deletes what has arrived hears nothing more of it', async () => {
  answers['/audio'] = () => delay(10_000)
  put('A')
  await bind()
  cards.change('A', { outOfRange: true })
  await pass(15_000)
  const deletion = vi.spyOn(getHushbox()!.files, 'delete').mockImplementation(() => delay(5000))
  cards.change('A', { outOfRange: false })
  await expect.poll(() => deletion).toHaveBeenCalled()
  const told: unknown[] = []
  EventBus.on('hushboxHostEvent', ({ type }) => told.push(type))
  EventBus.emit('quitLogin')
  await pass(10_000)
  expect(told).not.toContain('ble.syncResult')
})

test('an empty copy, as a full phone leaves it, is neither sent nor kept', async () => {
  await bind()
  put('A')
  vi.stubGlobal('fetch', async () => new Response(''))
  expect(await finish(call['ble.fileDownload']({ name }))).toMatchObject({ uploaded: null })
  expect([visitRecordings.all(), cards.get('A').files.length]).toEqual([[], 1])
  await finish(startAudioSync())
  vi.stubGlobal('fetch', async () => new Response('OggS'))
  const transfers = vi.spyOn(getHushbox()!.files, 'downloadToStorage')
  await finish(startAudioSync())
  expect([visitRecordings.all().length, transfers.mock.calls.length]).toEqual([1, 1])
})

test('a recording that goes on stays on the card until it has ended', async () => {
  await bind()
  cards.change('A', { recording: { name, since: Date.now() }, files: [{ name, seconds: 1 }] })
  await finish(startAudioSync())
  await expect(finish(call['ble.fileDownload']({ name }))).rejects.toMatchObject({ message: 'busy' })
  expect(visitRecordings.all()).toEqual([])
  cards.change('A', { recording: undefined })
  await pass(5000)
  expect(visitRecordings.all()).toHaveLength(1)
})

test.each([
  ['refused', 403, 1],
  ['broken off by a slow line', 408, 3],
])('a recording that was %s is sent anew only where that can help', async (_, status, times) => {
  const uploads = (answers['/audio'] = vi.fn(failing(status)))
  put('A')
  await bind()
  await pass(200_000)
  expect(uploads).toHaveBeenCalledTimes(times)
})

test('a link that has died unnoticed is made anew when the next run finds out', async () => {
  await bind()
  put('A')
  const sdk = getHushbox()!
  const list = vi.spyOn(sdk.files, 'list').mockRejectedValue({ code: ErrorCode.NOT_CONNECTED })
  sdk.on('connectionState', list.mockRestore)
  await finish(startAudioSync())
  await pass(60_000)
  expect([sharedLink.connectedId, visitRecordings.all().length]).toEqual(['A', 1])
})

test('a failed probe clears the link, and none is sent during a transfer', async () => {
  await bind()
  const refresh = vi.spyOn(getHushbox()!.recording, 'refresh').mockRejectedValue({ code: 1102 })
  vi.spyOn(getHushbox()!.files, 'downloadToStorage').mockImplementation(() => delay(40_000).then(() => ({})))
  put('A')
  const syncing = startAudioSync()
  await pass(100)
  await showHome()
  expect([refresh.mock.calls.length, sharedLink.connectedId]).toEqual([0, 'A'])
  await finish(syncing)
  await showHome()
  expect(sharedLink).toMatchObject({ connectedId: '', connectionState: 0 })
})

test("an automatic attempt that the user's connect overtakes leaves the new link alone", async () => {
  await bind('A')
  vi.spyOn(getHushbox()!, 'reconnectLast').mockResolvedValue(undefined)
  cards.change('A', { outOfRange: true })
  await showHome()
  await pass(9000)
  expect([hbLinkGateInfo()?.kind, autoConnect.tries]).toEqual(['auto', 1])
  await bind('B')
  await pass(30_000)
  expect(sharedLink.connectedId).toBe('B')
})

test('a card that never answers is given up after three tries, as a timeout', async () => {
  vi.spyOn(getHushbox()!, 'connect').mockReturnValue(new Promise(() => {}))
  await expect(finish(call['ble.connect']({ deviceId: 'A' }))).rejects.toMatchObject({
    reply: { error: 'connect_timeout', data: { attempts: 3 } },
  })
})

test('closing the page ends its connect, and a second connect is refused meanwhile', async () => {
  cards.change('A', { outOfRange: true })
  const connecting = call['ble.connect']({ deviceId: 'A' })
  await expect(call['ble.connect']({ deviceId: 'B' })).rejects.toMatchObject({
    reply: { error: 'busy', data: { pendingSn: 'A' } },
  })
  assistantPageClosed()
  cards.change('A', { outOfRange: false })
  await expect(finish(connecting)).rejects.toThrow('gate_taken')
  expect(cards.get('A').owner).toBeUndefined()
})

test('a scan fetches the key pair that the page could not get', async () => {
  identity.ready = false
  await finish(call['ble.startScan']({}))
  expect(identity.ready).toBe(true)
})

test('the log follows a recording from the sign-in to the service, and tells no secret', async () => {
  vi.stubEnv('MODE', 'development')
  const lines: string[] = []
  for (const level of ['info', 'warn'] as const)
    vi.spyOn(console, level).mockImplementation(line => void lines.push(line))
  EventBus.emit('quitLogin')
  await finish(startRecorder())
  assistantPageOpened()
  put('A')
  await bind()
  vi.unstubAllEnvs()

  const log = lines.join('\n')
  expect(log).toMatch(/会话就绪.*下发 HB\.init.*绑定成功 sn=A.*UPLOAD done.*source deleted on device/s)
  const [{ token, csrf }, { publicKey, privateKey }] = [getSession()!, storedKeyPair.get()!]
  const codes = vi
    .mocked(transport.http)
    .mock.calls.flatMap(([url, { body }]) =>
      url.endsWith('/exchange') ? JSON.parse(String(body)).credential : [],
    )
  const pieces = [publicKey, privateKey, deviceSignatures.get('A')!.signature].map(text =>
    text.slice(100, 116),
  )
  expect([token, csrf, ...codes, ...pieces].filter(secret => log.includes(secret))).toEqual([])
})
