/** An error of the recorder's SDK. The name of its code depends on the plugin. */
export interface SdkError {
  code?: number | string
  errorCode?: number
  message?: string
  explicitResumeRequired?: boolean
}

export interface Card {
  serialNumber: string
  name?: string
  rssi?: number
}

export interface CardFile {
  name: string
  size: number
}

export interface RecordingSnapshot {
  state?: number
  mode?: number
  fileName?: string
}

interface StateChange {
  state?: number
  status?: number
  connectionState?: number
  device?: Card
  deviceInfo?: Card
}

interface IdentityRequest {
  requestId: string
  userIdentifier: string
  serialNumber?: string
}

export interface SdkEvents {
  discoveredDevices: Card[] | { devices?: Card[] }
  connectionState: StateChange
  bindingState: StateChange
  unbindingState: StateChange & SdkError & { error?: string | number }
  identityFetchUserKeyPair: IdentityRequest
  identityFetchDeviceSignature: IdentityRequest
  identityCheck: { serialNumber?: string; verdict?: string; userIdentifier?: string }
  identityState: StateChange & { serialNumber?: string; userIdentifier?: string }
  connectionStage: StateChange & { stage?: number }
  bluetoothState: StateChange
  recordingSnapshot: RecordingSnapshot
  transferProgress: { file?: string; operationID?: string; receivedBytes: number; totalBytes: number }
  sdkLog: { line?: string }
  error: SdkError & { error?: SdkError }
}

export interface IdentityProvider {
  fetchUserKeyPair(sn: string, user: string): Promise<{ publicKey: string; privateKey: string }>
  fetchDeviceSignature(sn: string, user: string): Promise<{ signature: string }>
}

export interface SdkSettings {
  userIdentifier: string
  enableLiveAudio: boolean
  enableAutoReconnect: boolean
  reconnectPolicy: number
  identityProvider?: IdentityProvider
}

export interface TransferOptions {
  transport: string
  deleteSource: boolean
  resume?: boolean
}

interface Transferred {
  path?: string
  data?: { path?: string }
  oggBytes?: number
  size?: number
}

type Done = Promise<unknown>

/** The SDK of the voice recorder, a card with a Bluetooth connection. Older plugins lack the optional methods. */
export interface Hushbox {
  isAvailable(): boolean
  init(settings: SdkSettings): Done
  close?(): Done
  /** Lets the plugin's log come as `sdkLog` events. */
  openLog(on: boolean): Done
  /** Returns a function that removes the listener. */
  on<Name extends keyof SdkEvents>(event: Name, handler: (payload: SdkEvents[Name]) => void): () => void
  /** Whether the plugin's events reach the app, for the diagnostics. */
  isEventStreamReady?(): { ready: boolean; requested: boolean }
  startScan(seconds: number): Done
  stopScan(): Done
  /** Binds a card from the last scan to the user. The result comes as events. */
  connect(device: Card): Done
  reconnectLast?(): Done
  disconnect(): Done
  unbind(): Done
  /** Hands over the user's keys and the card's signature, for which `connect` would ask by events. */
  prewarmIdentity?(material: Record<string, string | undefined>): Done
  recording: Record<'pause' | 'resume' | 'stop', () => Done> & {
    start(options: object): Done
    refresh(): Promise<RecordingSnapshot | undefined>
  }
  files: {
    list(mode: number): Promise<CardFile[] | { files?: CardFile[] } | undefined>
    downloadToStorage?(name: string, options: TransferOptions): Promise<Transferred>
    download(name: string, path: string, options: TransferOptions): Promise<Transferred>
    findLocalAudio?(file: {
      name: string
    }): Promise<{ found: boolean; audio?: { path?: string; rawBytes: number; oggBytes?: number } }>
    delete(name: string): Done
    deleteLocalAudio?(file: { name: string }): Done
  }
  deviceSettings: { query(setting: string): Promise<object | undefined> }
}

/** Plugins differ in the fields where an event has its state, its card, and the cards found by a scan. */
export const stateOf = (change: StateChange) => change.state ?? change.status ?? change.connectionState
export const serialOf = (change: StateChange) => (change.device ?? change.deviceInfo)?.serialNumber ?? ''
export const cardsOf = (batch: SdkEvents['discoveredDevices']) =>
  Array.isArray(batch) ? batch : (batch.devices ?? [])
