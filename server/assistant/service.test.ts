/*
 * Calls the visit recorder's service by HTTP requests to the backend. `signIn` trades a fresh code
 * for a session and returns helpers bound to it, so a test can let two users act side by side.
 * `get` and `card` send the session as a bearer token, while `upload` sends it as a cookie,
 * because the service asks for the CSRF value only when a request has no bearer token.
 */
import { verify } from 'node:crypto'
import { expect, test } from 'vitest'
import { appResetPassword } from '@/api/login'
import { encryptFor } from '@/utils/encrypt'
import { cast, type Actor } from '@server/core/cast'
import { publicKeys } from '@server/core/keys'
import { members } from '@server/core/people'
import { ssoCodes } from '@server/shell/quillet'
import { backend, requestPin } from '@server/testing'

const encrypt = encryptFor(publicKeys().VITE_PASSWORD_KEY)

/**
 * A form goes through untouched, so that the request itself can set the multipart boundary.
 * Anything else becomes JSON text, which the service parses whatever its content type.
 */
const post = (path: string, body: object, headers = {}) =>
  backend.request(`/m/api/${path}`, {
    method: 'POST',
    body: body instanceof FormData ? body : JSON.stringify(body),
    headers,
  })

async function signIn({ memberId }: Actor) {
  const answer = await post('auth/exchange', { credential: ssoCodes.issue(memberId) })
  // Appended headers come back joined by commas, so each pattern looks for its own cookie and
  // stops at the first semicolon.
  const [token, csrf] = ['session', 'csrf'].map(
    name => answer.headers.get('X-Set-Cookie')!.match(`quorra_${name}=([^;]+)`)![1],
  )
  const headers = { Authorization: `Bearer ${token}` }
  return {
    get: (path: string) => backend.request(`/m/api/${path}`, { headers }),
    card: (path: string, serialNumber: string) => post(`v1/identity/${path}`, { serialNumber }, headers),
    // `given` replaces the CSRF value of this session, so that a test can send a wrong one.
    upload(id: string, given = csrf) {
      const form = new FormData()
      form.set('id', id)
      form.set('file', new File(['OggS'], 'a.ogg'))
      return post('visits/audio', form, { 'X-Cookie': `quorra_session=${token}`, 'X-CSRF-Token': given })
    },
  }
}
const json = async (asked: Response | Promise<Response>) => (await asked).json()

test('a code is good once, and nothing answers without a session', async () => {
  const credential = ssoCodes.issue(cast.salesperson.memberId)
  expect((await post('auth/exchange', { credential })).status).toBe(200)
  expect(await json(post('auth/exchange', { credential }))).toMatchObject({ error: 'code_expired' })
  expect((await backend.request('/m/api/v1/identity/user-key-pair')).status).toBe(401)
})

test('a card has one user and a user one card', async () => {
  const [a, b] = [await signIn(cast.salesperson), await signIn(cast.headquarters)]
  // The steps build on each other. User `a` keeps card 1 when he binds it again, and `b` can
  // neither take nor unbind it. Once `a` binds card 2, his binding to card 1 is removed, so `b`
  // gets it in the sixth step.
  const steps = [
    [a, 'device-bindings', '1', 200],
    [a, 'device-bindings', '1', 200],
    [b, 'device-bindings', '1', 409],
    [b, 'device-bindings/unbind', '1', 403],
    [a, 'device-bindings', '2', 200],
    [b, 'device-bindings', '1', 200],
    [b, 'device-bindings', '', 400],
  ] as const
  for (const [who, path, sn, status] of steps) expect((await who.card(path, sn)).status).toBe(status)
  expect(await json(a.get('v1/identity/user-device-bindings'))).toMatchObject({
    status: 'bound',
    serialNumber: '2',
  })
})

test("a card's signature fits the user's key", async () => {
  const a = await signIn(cast.salesperson)
  const { publicKey } = await json(a.get('v1/identity/user-key-pair'))
  const { signature } = await json(a.card('device-signature', 'S1'))
  expect(verify('sha256', Buffer.from('S1'), publicKey, Buffer.from(signature, 'base64'))).toBe(true)
})

test("an upload needs the CSRF value, counts once, and is its user's alone", async () => {
  const [a, b] = [await signIn(cast.salesperson), await signIn(cast.headquarters)]
  expect((await a.upload('x', 'forged')).status).toBe(403)
  const { id, url } = await json(a.upload('x'))
  await a.upload('x')
  // Arrays match only at equal length, so the repeated id `x` must have left a single recording.
  expect(await json(a.get('visits/audio'))).toMatchObject([{ id }])
  expect(await json(b.get('visits/audio'))).toEqual([])
  expect((await b.get(url.replace('/m/api/', ''))).status).toBe(404)
})

test.each<[string, () => unknown]>([
  ['somebody has left', () => members.update(cast.salesperson.memberId, { workStatus: false })],
  [
    'his password has changed, since somebody else has his phone',
    async () => {
      const { phone } = cast.salesperson
      const [captcha, password] = [await requestPin('resetPwd', phone), await encrypt('Lanchuan88')]
      await appResetPassword({ phone, nationCode: '+86', captcha, password })
    },
  ],
])('nobody reads the recordings any longer once %s', async (_, end) => {
  // Signed in before `end` runs, so the 401s come from a session that used to work.
  const chen = await signIn(cast.salesperson)
  const { url } = await json(chen.upload('x'))
  await end()
  const asked = ['visits/audio', url.replace('/m/api/', ''), 'v1/identity/user-key-pair'].map(chen.get)
  expect((await Promise.all(asked)).map(one => one.status)).toEqual([401, 401, 401])
})
