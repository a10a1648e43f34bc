// The sales assistant's service, as far as the visit recorder needs it. It has sessions and refusals of its own.
import { generateKeyPair, sign } from 'node:crypto'
import { basename } from 'node:path'
import { promisify } from 'node:util'
import { memoize } from 'es-toolkit'
import type { Context } from 'hono'
import { parse } from 'hono/utils/cookie'
import type { Method } from '@/api/operation'
import { now } from '@server/core/clock'
import { collection } from '@server/core/database'
import { saveUpload, sendFile } from '@server/core/files'
import { isWorking, members } from '@server/core/people'
import { Refusal } from '@server/core/refusal'
import { digest, newSecret } from '@server/core/secret'
import { route } from '@server/core/serve'
import { shortLived } from '@server/core/shortLived'
import { ssoCodes } from '@server/shell/quillet'

const sessionMinutes = 20 * 60

const assistantSessions = shortLived<{ memberId: number; csrfHash: string }>(
  'assistantSessions',
  sessionMinutes,
)
const keyPairs = collection<{ userId: number; keyId: string; publicKey: string; privateKey: string }>(
  'recorderKeys',
)
/** The recorder cards of the users. A card has one user, and a user one card. */
export const cardBindings = collection<{ userId: number; serialNumber: string; boundAt: string }>(
  'recorderBindings',
)
export const visitRecordings = collection<{
  userId: number
  uploadId: string
  name: string
  address: string
  recordedAt: string
}>('visitRecordings')

class ServiceRefusal extends Refusal {
  constructor(
    readonly error: string,
    message: string,
    status: 400 | 401 | 403 | 404 | 409 = 400,
  ) {
    super(message, status, status)
  }

  override get body() {
    return { ...super.body, error: this.error }
  }
}

const timeIn = (minutes = 0) => new Date(now() + minutes * 60_000).toISOString()

/** Signs in with a code of the app's sign-in service. The answer to the request gets the cookies of the new session. */
export function signInByCode(http: Context, code: string) {
  const member = members.get(ssoCodes.take(code))
  if (!member) return undefined
  const { id: memberId, userId, name } = member
  const csrf = newSecret()
  const token = assistantSessions.issue({ memberId, csrfHash: digest(csrf) })
  for (const cookie of [`quorra_session=${token}; Path=/m/`, `quorra_csrf=${csrf}; Path=/m/`])
    for (const header of ['Set-Cookie', 'X-Set-Cookie']) http.header(header, cookie, { append: true })
  return { userId, name }
}

/** Ends a user's sessions. The app starts a new one if he is still signed in. */
export const endAssistantSessions = (userId: number) =>
  assistantSessions.removeWhere(({ memberId }) => members.get(memberId)?.userId === userId)

const bearerOf = ({ req }: Context) => req.header('Authorization')?.replace(/^Bearer /, '')

/** The user of a request. Undefined if he is disabled or has left. In a browser, the app can't send `Cookie` itself. */
export function assistantUser(http: Context) {
  const cookies = parse(http.req.header('X-Cookie') ?? http.req.header('Cookie') ?? '')
  const { memberId, csrfHash } = assistantSessions.get(bearerOf(http) ?? cookies.quorra_session ?? '') ?? {}
  const member = members.get(memberId)
  return member && isWorking(member) ? { ...member, csrfHash } : undefined
}

function needUserId(http: Context) {
  const user = assistantUser(http)
  if (!user) throw new ServiceRefusal('unauthorized', '会话已过期', 401)
  const isForgeable = http.req.method !== 'GET' && !bearerOf(http)
  if (isForgeable && digest(http.req.header('X-CSRF-Token') ?? '') !== user.csrfHash)
    throw new ServiceRefusal('csrf_failed', 'CSRF 校验失败', 403)
  return user.userId
}

/** Serves a path of this service to its signed-in users. */
const userRoute = (
  method: Method,
  path: string,
  handler: (userId: number, http: Context) => object | Promise<object>,
) => route(method, `m/api/${path}`, async http => http.json(await handler(needUserId(http), http)))

async function textIn({ req }: Context, field: string) {
  const value: unknown = (await req.json().catch(() => undefined))?.[field]
  if (typeof value !== 'string' || !value.trim()) throw new ServiceRefusal('invalid_payload', `缺少 ${field}`)
  return value
}

route('post', 'm/api/auth/exchange', async http => {
  const user = signInByCode(http, await textIn(http, 'credential'))
  if (!user) throw new ServiceRefusal('code_expired', '登录凭证已失效', 401)
  return http.json({ user, expiresAt: timeIn(sessionMinutes) })
})

/** The keys by which a recorder card knows its user. They take long to make, so the data sets of a process share them. */
const makeKeys = memoize((_userId: number) =>
  promisify(generateKeyPair)('rsa', {
    modulusLength: 2048,
    publicKeyEncoding: { type: 'spki', format: 'pem' },
    privateKeyEncoding: { type: 'pkcs8', format: 'pem' },
  }),
)

async function keyPairOf(userId: number) {
  const known = keyPairs.find(one => one.userId === userId)
  if (known) return known
  const keys = await makeKeys(userId)
  return keyPairs.insert({ ...keys, userId, keyId: digest(keys.publicKey).slice(0, 12) })
}

userRoute('get', 'v1/identity/user-key-pair', async userId => {
  const { keyId, publicKey, privateKey } = await keyPairOf(userId)
  return { userIdentifier: `u${userId}`, keyId, publicKey, privateKey }
})

/** The proof that a new recorder card wants before it is bound to the user. */
userRoute('post', 'v1/identity/device-signature', async (userId, http) => {
  const serialNumber = await textIn(http, 'serialNumber')
  const { keyId, privateKey } = await keyPairOf(userId)
  return {
    signature: sign('sha256', Buffer.from(serialNumber), privateKey).toString('base64'),
    keyId,
    expiresAt: timeIn(5),
  }
})

function bindingOf(userId: number) {
  const { serialNumber = null, boundAt } = cardBindings.find(one => one.userId === userId) ?? {}
  return { status: serialNumber ? 'bound' : 'unbound', serialNumber, boundAt }
}

userRoute('get', 'v1/identity/user-device-bindings', bindingOf)

userRoute('post', 'v1/identity/device-bindings', async (userId, http) => {
  const serialNumber = await textIn(http, 'serialNumber')
  const taken = cardBindings.find(one => one.serialNumber === serialNumber)
  if (taken && taken.userId !== userId)
    throw new ServiceRefusal('device_taken', '该设备已被其他用户绑定', 409)
  if (!taken) {
    for (const { id } of cardBindings.all(one => one.userId === userId)) cardBindings.remove(id)
    cardBindings.insert({ userId, serialNumber, boundAt: timeIn() })
  }
  return bindingOf(userId)
})

userRoute('post', 'v1/identity/device-bindings/unbind', async (userId, http) => {
  const serialNumber = await textIn(http, 'serialNumber')
  const binding = cardBindings.find(one => one.serialNumber === serialNumber)
  if (binding && binding.userId !== userId) throw new ServiceRefusal('not_owner', '只能解绑自己的设备', 403)
  if (binding) cardBindings.remove(binding.id)
  return { status: 'unbound' }
})

/** A recording as the service sends it. */
const recordingRow = ({
  id,
  uploadId,
  name,
  recordedAt,
  address,
}: ReturnType<typeof visitRecordings.only>) => ({
  id,
  uploadId,
  name,
  recordedAt,
  status: 'uploaded',
  url: `/m/api/visits/audio/${basename(address)}`,
})
export type VisitRecording = ReturnType<typeof recordingRow>

userRoute('post', 'visits/audio', async (userId, { req }) => {
  const { id: uploadId, file, recordedAt } = await req.parseBody()
  if (typeof uploadId !== 'string' || !uploadId) throw new ServiceRefusal('invalid_payload', '缺少 id')
  const known = visitRecordings.find(one => one.userId === userId && one.uploadId === uploadId)
  if (known) return recordingRow(known)
  const { address, name } = await saveUpload(file)
  const time = typeof recordedAt === 'string' && Date.parse(recordedAt) ? recordedAt : timeIn()
  return recordingRow(visitRecordings.insert({ userId, uploadId, name, address, recordedAt: time }))
})

userRoute('get', 'visits/audio', userId =>
  visitRecordings
    .all(one => one.userId === userId)
    .toReversed()
    .map(recordingRow),
)

route('get', 'm/api/visits/audio/{key}', (http, next) => {
  const userId = needUserId(http)
  if (!visitRecordings.find(one => one.userId === userId && basename(one.address) === http.req.param('key')))
    throw new ServiceRefusal('not_found', '录音不存在', 404)
  return sendFile(http, next)
})
