import { delay, maxBy } from 'es-toolkit'
import {
  BindingState,
  BluetoothState,
  ConnectionStage,
  ConnectionState,
  ErrorCode,
  RecordingState,
  RecordMode,
  UnbindingState,
} from './constants'
import { silentOgg } from './ogg'
import type { Hushbox, SdkEvents, SdkSettings, TransferOptions } from './sdk'
import { simulatedCards as cards, type SimulatedCard } from './simulatedCards'

const shortDelay = () => delay(150)
const stepsOfTransfer = 4
const bytesPerSecond = 4000

const failure = (name: keyof typeof ErrorCode) => ({
  code: ErrorCode[name],
  message: `error ${ErrorCode[name]}`,
})

const isNear = (card: SimulatedCard) => cards.isBluetoothOn() && !card.outOfRange

const snapshotOf = ({ recording }: SimulatedCard) => ({
  state: RecordingState[!recording ? 'STOPPED' : recording.paused ? 'PAUSED' : 'RECORDING'],
  mode: RecordMode.NOTE,
  fileName: recording?.name ?? '',
})

/** The recorder's SDK with simulated cards, which behave like real ones. */
export function browserSdk(): Hushbox {
  const events = new EventTarget()
  const emit = <Name extends keyof SdkEvents>(name: Name, detail: SdkEvents[Name]) =>
    events.dispatchEvent(new CustomEvent(name, { detail }))

  let settings: SdkSettings | undefined
  /** The connection to a card. */
  let link: { serialNumber: string; isReady?: boolean } | undefined
  /** Whether the last card connects by itself when it is near. */
  let reconnects = false
  let scan: ReturnType<typeof setTimeout> | undefined
  /** By card and file name: the listed files, the progress of broken transfers, and the finished copies. */
  const listed = new Set<string>()
  const received = new Map<string, number>()
  const copies = new Map<string, { path: string; rawBytes: number; oggBytes: number }>()

  function connectedCard() {
    if (!link?.isReady) throw failure('NOT_CONNECTED')
    return cards.get(link.serialNumber)
  }
  const keyOf = (name: string) => `${connectedCard().serialNumber}/${name}`

  function dropLink() {
    const device = link
    link = undefined
    if (device) emit('connectionState', { state: ConnectionState.DISCONNECTED, device })
  }

  /** Connects a card, and binds it to the user if it is new. */
  async function connectTo(serialNumber: string) {
    if (!settings?.identityProvider) throw failure('INVALID_CONFIGURATION')
    if (link && (!link.isReady || link.serialNumber === serialNumber)) throw failure('CONNECTION_BUSY')
    if (!cards.isBluetoothOn()) throw failure('BLUETOOTH_UNAVAILABLE')
    const { userIdentifier: user, identityProvider } = settings
    dropLink()
    const device: typeof link = (link = { serialNumber })
    try {
      emit('connectionState', { state: ConnectionState.CONNECTING, device })
      await shortDelay()
      emit('connectionStage', { stage: ConnectionStage.AUTHENTICATING })
      const { publicKey } = await identityProvider.fetchUserKeyPair(serialNumber, user)
      if (!cards.get(serialNumber).owner) await identityProvider.fetchDeviceSignature(serialNumber, user)
      await shortDelay()
      const card = cards.get(serialNumber)
      const { owner = { user, publicKey } } = card
      if (link !== device || !isNear(card)) throw failure('CONNECTION_FAILED')
      if (owner.user !== user) throw failure('DEVICE_BOUND_TO_ANOTHER_USER')
      if (owner.publicKey !== publicKey) throw failure('DEVICE_REJECTED')
      cards.change(serialNumber, { owner: { user, publicKey, since: Date.now() } })
    } catch (error) {
      if (link === device) dropLink()
      throw error
    }
    device.isReady = true
    reconnects = settings.enableAutoReconnect
    emit('bindingState', { state: BindingState.BOUND, device })
    emit('connectionState', { state: ConnectionState.READY, device })
  }

  const lastCard = () =>
    maxBy(
      cards.all().filter(({ owner }) => owner && owner.user === settings?.userIdentifier),
      card => card.owner!.since,
    )

  /** Reports the state of the simulated cards after every change, and connects the last one when it is near again. */
  function reportState() {
    if (!settings) return
    emit('bluetoothState', { state: BluetoothState[cards.isBluetoothOn() ? 'POWERED_ON' : 'POWERED_OFF'] })
    if (scan) {
      const nearCards = cards.all().filter(isNear)
      emit(
        'discoveredDevices',
        nearCards.map(({ serialNumber }, place) => ({
          serialNumber,
          name: 'Hushbox',
          rssi: -48 - 13 * place,
        })),
      )
    }
    if (link && !isNear(cards.get(link.serialNumber))) dropLink()
    if (link?.isReady) emit('recordingSnapshot', snapshotOf(connectedCard()))
    const last = lastCard()
    if (!link && reconnects && last && isNear(last)) connectTo(last.serialNumber).catch(() => {})
  }
  cards.watch(reportState)

  async function stopScan() {
    clearTimeout(scan)
    scan = undefined
  }

  async function disconnect() {
    if (link?.isReady) reconnects = false
    dropLink()
  }

  /** Changes the recording of the connected card, which must be in one of these states. */
  async function record(states: number[], act: (card: SimulatedCard) => void) {
    const card = connectedCard()
    if (!states.includes(snapshotOf(card).state)) throw failure('DEVICE_REJECTED')
    act(card)
  }
  const press = (card: SimulatedCard) => cards.pressButton(card.serialNumber)
  const pause = (paused: boolean) => (card: SimulatedCard) =>
    cards.change(card.serialNumber, { recording: { ...card.recording!, paused } })

  async function deleteFile(name: string) {
    const { serialNumber, files } = connectedCard()
    cards.change(serialNumber, { files: files.filter(file => file.name !== name) })
  }

  async function transfer(name: string, { resume, deleteSource }: TransferOptions) {
    const key = keyOf(name)
    const { serialNumber, files } = connectedCard()
    const linkAtStart = link
    const file = files.find(one => one.name === name)
    if (!file || !listed.has(key)) throw failure('BRIDGE_NOT_CACHED')
    if (received.has(key) && !resume) throw { message: 'explicitResumeRequired' }
    const rawBytes = file.seconds * bytesPerSecond
    for (let done = (received.get(key) ?? 0) + 1; done <= stepsOfTransfer; done++) {
      await shortDelay()
      if (link !== linkAtStart) throw failure('INCOMPLETE_TRANSFER')
      received.set(key, done)
      emit('transferProgress', {
        file: name,
        receivedBytes: (rawBytes * done) / stepsOfTransfer,
        totalBytes: rawBytes,
      })
      if (done === stepsOfTransfer / 2 && cards.get(serialNumber).leavesDuring === name)
        cards.change(serialNumber, { outOfRange: true, leavesDuring: undefined })
    }
    received.delete(key)
    const ogg = silentOgg(file.seconds)
    const path = `${URL.createObjectURL(ogg)}#/${name.replace(/\.\w+$/, '')}.ogg`
    copies.set(key, { path, rawBytes, oggBytes: ogg.size })
    if (deleteSource) await deleteFile(name)
    return copies.get(key)!
  }

  return {
    isAvailable: () => true,
    isEventStreamReady: () => ({ ready: true, requested: true }),
    on(name, handler) {
      const listener = (event: Event) => handler((event as CustomEvent).detail)
      events.addEventListener(name, listener)
      return () => events.removeEventListener(name, listener)
    },
    async init(given) {
      if (!given.userIdentifier) throw failure('BRIDGE_USER_ID_REQUIRED')
      settings = given
      reconnects = given.enableAutoReconnect
      reportState()
    },
    async close() {
      settings = undefined
      await Promise.all([stopScan(), disconnect()])
    },
    openLog: async () => emit('sdkLog', { line: 'simulated cards' }),
    async startScan(seconds) {
      if (!cards.isBluetoothOn()) throw failure('BLUETOOTH_UNAVAILABLE')
      reconnects &&= Boolean(link)
      clearTimeout(scan)
      scan = setTimeout(stopScan, seconds * 1000)
      void shortDelay().then(reportState)
    },
    stopScan,
    connect: ({ serialNumber }) => connectTo(serialNumber),
    async reconnectLast() {
      const last = lastCard()
      if (!last) throw failure('DEVICE_NOT_BOUND')
      await connectTo(last.serialNumber)
    },
    disconnect,
    async unbind() {
      const device = link
      if (!device?.isReady) throw failure('UNBINDING_REQUIRES_READY_CONNECTION')
      emit('unbindingState', { state: UnbindingState.UNBINDING_CLOUD, device })
      void shortDelay().then(() => {
        if (link !== device)
          return emit('unbindingState', { state: UnbindingState.FAILED, device, ...failure('NOT_CONNECTED') })
        cards.change(device.serialNumber, { owner: undefined })
        return emit('unbindingState', { state: UnbindingState.COMPLETED, device })
      })
    },
    recording: {
      start: () => record([RecordingState.STOPPED], press),
      pause: () => record([RecordingState.RECORDING], pause(true)),
      resume: () => record([RecordingState.PAUSED], pause(false)),
      stop: () => record([RecordingState.RECORDING, RecordingState.PAUSED], press),
      refresh: async () => snapshotOf(connectedCard()),
    },
    files: {
      async list(mode) {
        const { files } = connectedCard()
        if (mode === RecordMode.CALL) return []
        for (const { name } of files) listed.add(keyOf(name))
        return files.map(({ name, seconds }) => ({ name, size: seconds * bytesPerSecond }))
      },
      downloadToStorage: transfer,
      download: (name, _path, options) => transfer(name, { ...options, resume: true }),
      findLocalAudio: async ({ name }) => ({
        found: copies.has(keyOf(name)),
        audio: copies.get(keyOf(name)),
      }),
      delete: deleteFile,
      async deleteLocalAudio({ name }) {
        URL.revokeObjectURL(copies.get(keyOf(name))?.path.split('#')[0] ?? '')
        for (const kept of [copies, received]) kept.delete(keyOf(name))
      },
    },
    deviceSettings: {
      async query(setting) {
        const known: Record<string, object> = {
          battery: { percent: 86 },
          storage: { files: connectedCard().files.length, freeMegabytes: 61_440 },
          firmware: { version: '2.4.1' },
        }
        if (!Object.hasOwn(known, setting)) throw failure('UNSUPPORTED_FEATURE')
        return known[setting]
      },
    },
  }
}
