/*
 * Tests sign-in through outside identities against the running server: carrier, messaging app,
 * Apple and chat platform. Small helpers send each provider's request with valid proof unless a
 * forged one is given. The tests then follow an identity from refusal or first proof to its
 * binding to an account, and a consent from its page to a ticket. The last ones check that
 * development pages and demo identities answer only local requests.
 */
import { describe, expect, it, onTestFinished } from 'vitest'
import {
  appleAuth,
  clientTag,
  FeishuOauth,
  FeishuUserInfo,
  getChooseOrg,
  oneKey,
  wechatAuth,
  wechatAuthRegister,
} from '@/api/login'
import { setLanguage } from '@/locale'
import { backend, lastPin, refused, requestPin } from '@server/testing'

const phone = '13800138000'
const nationCode = '+86'

/**
 * The default token is the one the server accepts for this id, so a test only has to name a token
 * to have it refused.
 */
const wechat = (openid: string, accessToken = `${openid}-token`) =>
  wechatAuth({ openid, accessToken, expiresIn: 7200, refreshToken: '', clientTag, orgId: '' })

/**
 * The development route signs a token for the id; `forged` is sent in its place.
 */
async function apple(openId: string, forged?: string) {
  const { identityToken } = await (await backend.request(`/development/apple?openId=${openId}`)).json()
  return appleAuth({
    loginType: 1,
    openid: openId,
    identityToken: forged ?? identityToken,
    nickName: '',
    clientTag,
    orgId: '',
  })
}

/**
 * Reads the PIN that was sent last, so a test must request one before it binds.
 */
const bind = async (openid: string, loginType: 0 | 1) =>
  wechatAuthRegister({
    phone,
    nationCode,
    verificationCode: await lastPin(phone),
    openid,
    loginType,
    channel: '',
    clientTag,
    orgId: '',
  })

describe('sign-in by an identity of another company', () => {
  // The last column is the organisation expected. The carrier's request asks for 13 and gets it;
  // the others send no organisation and land in 11.
  it.each([
    [
      'the carrier',
      (id: string) => oneKey({ openId: id, accessToken: `${id}-token`, clientTag, orgId: 13 }),
      13,
    ],
    ['the messaging app', wechat, 11],
    ['Apple', apple, 11],
  ])('answers with a token: %s', async (who, signIn, orgId) => {
    const prefix = { 'the carrier': 'carrier', 'the messaging app': 'wechat', Apple: 'apple' }[who]
    const answer = await signIn(`demo-${prefix}-13800138003`)
    expect(answer).toMatchObject({
      additional_user: { userId: 104, orgId },
      access_token: expect.stringMatching(/./),
    })
    expect(answer!.orgs).toHaveLength(4)
  })

  it.each([
    ['13800138006', [{ id: 11, valid: false }]],
    ['13800138008', []],
  ])('gives %s, who can enter no organisation, no token', async (phone, orgs) => {
    // The sign-in itself succeeds and lists what the user belongs to; just the token stays empty.
    expect(await wechat(`demo-wechat-${phone}`)).toMatchObject({ access_token: '', orgs })
  })

  it('refuses an identity that nobody vouches for', async () => {
    const openid = `demo-wechat-${phone}`
    await refused(wechat(openid, 'forged'), '授权已失效，请重新授权')
    // The payload names a real demo identity, but the server's key has not signed it, so the
    // refusal must come from the signature.
    const forged = `e30.${btoa(JSON.stringify({ sub: `demo-apple-${phone}` }))}.e30`
    await refused(apple(`demo-apple-${phone}`, forged), 'Apple 登录验证失败，请重试')
    // Registered before the switch, so that Chinese is restored even if an expectation below
    // fails; other tests compare Chinese messages.
    onTestFinished(() => setLanguage('zh-Hans'))
    await setLanguage('en')
    // The pattern allows printable ASCII alone, so a message left in Chinese fails.
    for (const signIn of [wechat, apple]) await refused(signIn(openid, 'forged'), /^[ -~]+$/)
  })

  it.each([
    ['demo-wechat-new', 0, wechat],
    ['demo-apple-new', 1, apple],
  ] as const)(
    'binds %s to the owner of a phone number, once it was verified',
    async (openid, loginType, signIn) => {
      await requestPin('login', phone)
      // The PIN is right, but the identity has not been proved yet. This refusal must leave the
      // PIN usable, since the binding two lines on sends it again.
      await refused(bind(openid, loginType), '授权已过期，请重新授权')
      // No account is bound, so there is no answer, but the server now remembers the identity as
      // proved.
      expect(await signIn(openid)).toBeUndefined()
      expect(await bind(openid, loginType)).toMatchObject({ additional_user: { userId: 101 } })
      // The successful binding has used up the PIN, and that is reported before the unproved
      // identity is.
      await refused(bind('another', loginType), '验证码错误或已过期')
      expect(await signIn(openid)).toMatchObject({ additional_user: { userId: 101 } })
    },
  )
})

describe('sign-in by the chat platform', () => {
  it('takes the code of a consent once, with the state that it was given for', async () => {
    // Contains its own `?` and `=`, so it comes back whole only if it is encoded in each address
    // on the way.
    const state = '/marketing/crm/visit/index?id=7@orgId=13'
    const consent = async () => {
      const { h5AuthenticationUrl } = await FeishuOauth({ appCode: 'shop', pcState: state, h5State: state })
      // Cuts off everything up to the prefix, which leaves a path that the test backend can be
      // asked for.
      const page = h5AuthenticationUrl.replace(/.*ApiPrefix/, '')
      expect(await (await backend.request(page)).text()).toContain('吴志强')
      // Without a user the page offers people to choose from; with one it redirects, and the code
      // is in the address it redirects to.
      const back = (await backend.request(`${page}&userId=104`)).headers.get('Location')!
      const query = new URLSearchParams(back.split('?')[1])
      return { appCode: query.get('app_code')!, code: query.get('code')!, state: query.get('state')! }
    }
    const reason = '授权已失效，请重新登录'

    const answer = await consent()
    expect(answer).toMatchObject({ appCode: 'shop', state })
    const { userId, ticket } = await FeishuUserInfo(answer)
    expect(userId).toBe(104)
    expect((await getChooseOrg({ orgId: 13, ticket })).additional_user.orgId).toBe(13)
    // The same code and state as before, so what is refused is the second use.
    await refused(FeishuUserInfo(answer), reason)
    // A fresh code, so that only the changed state can be the reason.
    await refused(FeishuUserInfo({ ...(await consent()), state: '/pages/index' }), reason)
  })
})

describe('development pages', () => {
  it('answer this machine only', async () => {
    // Passes a made-up socket in the request's environment, since no real connection exists here
    // to take an address from.
    const from = (remoteAddress: string, headers = {}) =>
      backend.request('/development/outbox', { headers }, { incoming: { socket: { remoteAddress } } })
    expect((await from('::1')).status).toBe(200)
    // The form in which an IPv6 socket shows an IPv4 loopback address.
    expect((await from('::ffff:127.0.0.1')).status).toBe(200)
    expect((await from('192.168.1.20')).status).toBe(403)
    // The socket is local, but the header shows that the request was passed on for somebody else.
    expect((await from('127.0.0.1', { 'X-Forwarded-For': '203.0.113.5' })).status).toBe(403)
  })
})

it('takes a demo identity from this machine only', async () => {
  const openId = `demo-carrier-${phone}`
  const identity = { openId, accessToken: `${openId}-token`, orgId: '' as const, clientTag: '' }
  const forwarded = { headers: { 'X-Forwarded-For': '203.0.113.7' } }
  // The token fits the id, so the refusal is owed to the forwarding header.
  await refused(oneKey(identity, forwarded), 403)
})
