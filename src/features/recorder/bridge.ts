// All that the sales assistant's web pages and the phone say to each other. A new call gets its line here, which
// both sides read, and its handler in one of the tables that `areas/pages/dmsWebView/host.ts` joins.
import type { Card, CardFile, RecordingSnapshot } from '@/device/hushbox/sdk'

export interface KeyPair {
  userIdentifier: string
  keyId?: string
  publicKey: string
  privateKey: string
}

export interface Uploaded {
  id: number
  status: string
  uuid: string
}

type Call<Params = object, Data = void> = { params: Params; data: Data }
type Picking = Call<{ count?: number; sizeType?: string[] }, { total: number }>
/** `url` is a data URL. */
type Content = { name: string; mime: string; url: string }

export interface HostCalls {
  'media.pick': Picking
  'media.camera': Picking
  'media.pickOrCamera': Picking
  /** `pickId` is the id of the call that picked. */
  'media.readPicked': Call<{ pickId: string; index: number }, Content>
  'media.release': Call<{ pickId: string }>
  'file.save': Call<
    { url: string; name?: string; headers?: Record<string, string> },
    { name: string; path: string; fileType: string }
  >
  'audio.start': Call
  'audio.stop': Call<object, Content & { duration: number }>
  'audio.cancel': Call
  'ble.startScan': Call<{ timeout?: number }>
  'ble.stopScan': Call
  'ble.connect': Call<{ deviceId: string }, { sn: string; attempts: number }>
  'ble.disconnect': Call
  'ble.unbind': Call
  'ble.syncFiles': Call
  'ble.status': Call<object, { available: boolean; diag: string; hint: string }>
  'ble.checkState': Call<object, { enabled: boolean; reason?: string }>
  'ble.recordStart': Call
  'ble.recordPause': Call
  'ble.recordResume': Call
  'ble.recordStop': Call
  'ble.filesList': Call<{ mode?: number }, CardFile[] | { files?: CardFile[] }>
  'ble.fileDownload': Call<
    { name: string; dest?: string; deleteSource?: boolean },
    { name: string; path: string; size: number; deleteSource: boolean } & (
      | { uploaded: Uploaded; localDeleted: boolean }
      | { uploaded: null; uploadError: string | number; uploadStatus: number | null; uploadMessage: string }
    )
  >
  'ble.deviceSettings': Call<{ setting?: string }, object>
  'identity.keypair': Call<KeyPair>
  'identity.deviceSignature': Call<{ sn?: string; serialNumber?: string; signature: string }>
}
export type HostMethod = keyof HostCalls

/** A page may leave out any parameter. */
export type Handlers<Group extends string = string> = {
  [Method in Extract<HostMethod, `${Group}.${string}`>]: (
    params: Partial<HostCalls[Method]['params']>,
    id?: string,
  ) => HostCalls[Method]['data'] | Promise<HostCalls[Method]['data']>
}

export interface HostCall {
  type: 'host.call' | 'host.cancel'
  id?: string
  method?: HostMethod | 'nav.close' | 'host.cancel'
  params?: object
}

export interface HostReply {
  id?: string
  ok: boolean
  data?: unknown
  error?: string
  canceled?: true
}

/** Thrown by a handler to refuse a call. */
export class CallRefused extends Error {
  readonly reply: Omit<HostReply, 'id' | 'ok'>

  /** Without an error, the user has cancelled. */
  constructor(error?: string, data?: object) {
    super(error)
    this.reply = error === undefined ? { canceled: true } : { error, data }
  }
}

export interface HostEvents {
  'identity.needSignature': { sn: string; userIdentifier: string }
  'ble.scanStart': { timeout: number; ts: number }
  'ble.scanSnapshot': { count: number; ts: number; devices: { sn: string; name?: string; rssi?: number }[] }
  'ble.deviceFound': Card & { deviceId: string; sn: string }
  'ble.scanEnd': { reason: 'timeout' | 'failed' | 'connected' | 'stopped'; count: number; ts: number }
  'ble.connectStage': { sn: string; stage?: number }
  'ble.bindState': {
    sn: string
    state: string
    attempt?: number
    error?: string
    retrying?: boolean
    final?: true
  }
  'ble.bindAttempt': { sn: string; attempt: number; max: number; phase: string; error?: string }
  'ble.disconnected': { sn: string }
  'ble.unbindState': { sn: string; state: 'unbinding' | 'completed' | 'failed'; reason: string }
  'ble.identityState': { sn: string; state?: string | number; userIdentifier: string }
  'ble.identityCheck': { sn: string; verdict?: string; userIdentifier: string }
  'ble.recordingState': RecordingSnapshot
  'ble.syncSkipped': { reason: 'sync_busy' | 'not_connected' | 'sdk_unavailable' }
  'ble.syncProgress': {
    phase: string
    count?: number
    currentFile?: string
    done?: number
    total?: number
    error?: string | number
  }
  'ble.syncResult': {
    ok: boolean
    phase?: string
    error?: string | number
    done?: number
    total?: number
    skipped?: number
    uploaded?: number
    files?: { name: string; url: string; visitId: number; status: string; uuid: string }[]
    failedFiles?: { name: string; error: string | number; statusCode: number }[]
    firstError?: string | number
  }
}
export type HostEvent = { [Type in keyof HostEvents]: { type: Type } & HostEvents[Type] }[keyof HostEvents]

/** The global functions of a page. Replies and events come as JSON text. */
export interface PageFunctions {
  __drainHostQueue__(): void
  _hostReply(reply: string): void
  __hostEvent(event: string): void
  __hostCaps(capabilities: string[]): void
}

/** The message that makes a page in a frame call one of its functions. */
export interface FrameMessage {
  call: keyof PageFunctions
  argument?: string | string[]
}
