// The key pair by which a card knows its user, and the service's signatures for cards.
import { ErrorCode } from '@/device/hushbox/constants'
import type { IdentityProvider } from '@/device/hushbox/sdk'
import { stored } from '@/device/storage'
import { EventBus } from '@/runtime/emitter'
import { log, warn } from '@/utils/logger'
import { CallRefused, type Handlers, type KeyPair } from './bridge'
import { hbUpLog, hbUpWarning } from './diagnostics'
import { wordsOf } from './errors'
import { pushHostEvent } from './link'
import { currentUserId, hbIdentityApi } from './session'
import { timeSince, waitFor } from './waiting'

declare module '@/runtime/emitter' {
  interface AppEvents {
    hushboxKeyPairApplied: { rotated: boolean }
  }
}

const SIGNATURE_TTL = 280_000
const SIGNATURE_WAIT_MS = 12_000

export const storedKeyPair = stored<KeyPair & { ownerUserId?: string; ts: number }>(
  'hushbox_identity_keypair',
  { of: 'phone' },
)
/** Set by an unbind: the next binding fetches the key pair first. */
export const identityNeedsRefresh = stored<{ at: number }>('hushbox_identity_needs_refresh', { of: 'phone' })

/** The user as the card knows him. `blockedAt`: when a scan was last refused without his keys. */
export const identity = { ready: false, user: '', keyId: '', blockedAt: 0 }
export const deviceSignatures = new Map<string, { signature: string; ts: number }>()

const isUsable = (pair?: Partial<KeyPair>): pair is KeyPair =>
  Boolean(pair?.userIdentifier && pair.publicKey && pair.privateKey)

/** Returns a key pair as logs may show it, without the keys. */
const describeKeys = ({ userIdentifier, keyId, publicKey, privateKey }: KeyPair) =>
  `uid=${userIdentifier} keyId=${keyId || '-'} pubLen=${publicKey.length} priLen=${privateKey.length}`

const setIdentity = ({ userIdentifier, keyId }: KeyPair) =>
  Object.assign(identity, { ready: true, user: userIdentifier, keyId: keyId || '' })

export function forgetIdentity() {
  Object.assign(identity, { ready: false, user: '', keyId: '', blockedAt: 0 })
  deviceSignatures.clear()
}

/** Returns the stored key pair, unless it is another user's. */
export function readIdentityKeypair() {
  const pair = storedKeyPair.get()
  return pair?.ownerUserId && currentUserId() && pair.ownerUserId !== currentUserId() ? undefined : pair
}

/** Takes the stored key pair as the user's identity. */
export function loadIdentityKeypair() {
  const mark = identityNeedsRefresh.get()
  const pair = readIdentityKeypair()
  if (mark) log(`[identity] 解绑后待取新钥 at=${mark.at}`)
  if (!pair && storedKeyPair.get()) warn('[identity] 已存密钥属于其他账号，不恢复')
  if (!isUsable(pair)) return
  setIdentity(pair)
  log(`[identity] 恢复密钥 ${describeKeys(pair)}`)
}

/** Stores the key pair. Returns the failure if that didn't work. */
const storeKeyPair = ({ userIdentifier, keyId = '', publicKey, privateKey }: KeyPair) =>
  storedKeyPair.save({
    userIdentifier,
    keyId,
    publicKey,
    privateKey,
    ownerUserId: currentUserId(),
    ts: Date.now(),
  })

/**
 * Fetches and stores the key pair for later: at the start, before it is known whether a card is to connect. Then
 * `loadIdentityKeypair` applies it.
 */
export async function fetchUserKeyPair() {
  const pair = await hbIdentityApi<KeyPair>('/v1/identity/user-key-pair')
  if (!isUsable(pair))
    throw { code: 'invalid_payload', message: 'user-key-pair 响应缺 userIdentifier/publicKey/privateKey' }
  void storeKeyPair(pair)
  log(`[HB-SES] 密钥已落盘 ${describeKeys(pair)}`)
  return pair
}

function applyIdentityKeypair(pair: KeyPair) {
  const rotated = Boolean(identity.keyId && pair.keyId && identity.keyId !== pair.keyId)
  setIdentity(pair)
  if (rotated) warn('[identity] 密钥已轮换 → 重建 SDK 会话')
  log(`[identity] 密钥已应用 ${describeKeys(pair)} rotated=${rotated}`)
  EventBus.emit('hushboxKeyPairApplied', { rotated })
}

/** Fetches and applies the key pair. Returns false if that failed; then the stored one stays in use. */
export async function hbFetchUserKeyPairFromServer() {
  hbUpLog('[ID] 向服务端取用户密钥对')
  const pair = await fetchUserKeyPair().catch(error => hbUpWarning(`[ID] 取密钥失败：${wordsOf(error)}`))
  if (pair) applyIdentityKeypair(pair)
  return Boolean(pair)
}

export const waitIdentityReady = (time: number) => waitFor(() => identity.ready, time)

function readDeviceSignature(sn: string) {
  const known = deviceSignatures.get(sn)
  return known && timeSince(known.ts) <= SIGNATURE_TTL ? known.signature : ''
}

async function hbFetchDeviceSignatureFromServer(serialNumber: string) {
  if (!serialNumber) return ''
  try {
    const { signature, keyId, expiresAt } = await hbIdentityApi<
      Record<'signature' | 'keyId' | 'expiresAt', string>
    >('/v1/identity/device-signature', 'POST', { serialNumber })
    if (!signature) throw { code: 'invalid_payload', message: 'device-signature 响应缺 signature' }
    deviceSignatures.set(serialNumber, { signature, ts: Date.now() })
    hbUpLog(`[ID] 设备签名 sn=${serialNumber} len=${signature.length} keyId=${keyId} expiresAt=${expiresAt}`)
    return signature
  } catch (error) {
    hbUpWarning(`[ID] 取设备签名失败：${wordsOf(error)}`)
    return ''
  }
}

export const signatureFor = async (sn: string) =>
  readDeviceSignature(sn) || hbFetchDeviceSignatureFromServer(sn)

const unavailable = (message: string) => ({ errorCode: ErrorCode.IDENTITY_PROVIDER_UNAVAILABLE, message })

/** Answers the SDK, which asks for keys and a signature when it connects a card. */
export const identityProvider: IdentityProvider = {
  async fetchUserKeyPair(_, user) {
    const pair = readIdentityKeypair()
    if (!pair?.privateKey) throw unavailable('user key pair not cached')
    if (user && user !== pair.userIdentifier) throw unavailable('user key pair mismatch')
    return { publicKey: pair.publicKey, privateKey: pair.privateKey }
  },
  async fetchDeviceSignature(sn, user) {
    let signature = await signatureFor(sn)
    if (!signature) {
      pushHostEvent('identity.needSignature', { sn, userIdentifier: user || identity.user })
      signature = await waitFor(() => readDeviceSignature(sn), SIGNATURE_WAIT_MS)
    }
    if (signature) return { signature }
    warn(`[identity] 等待页面提供设备签名超时 sn=${sn}`)
    throw unavailable('device signature not provided by H5')
  },
}

/** Takes over the keys and signatures that the assistant's page hands to the phone. */
export const identityCalls: Handlers<'identity'> = {
  async 'identity.keypair'(pair) {
    if (!isUsable(pair)) throw new CallRefused('invalid_payload')
    const saving = storeKeyPair(pair)
    applyIdentityKeypair(pair)
    if (await saving) throw new CallRefused('storage_failed')
  },
  'identity.deviceSignature'({ serialNumber, sn = serialNumber, signature }) {
    if (!sn || !signature) throw new CallRefused('invalid_payload')
    deviceSignatures.set(sn, { signature, ts: Date.now() })
    log(`[identity] 收到页面的设备签名 sn=${sn} len=${signature.length}`)
  },
}
