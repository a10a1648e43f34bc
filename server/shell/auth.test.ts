/*
 * Drives the app's own sign-in calls against the server and checks what is let through or refused.
 * A sign-in starts with a solved puzzle, which brings a PIN or goes along with a password; it
 * gives a ticket and a list of organisations, and choosing one gives the token of a session. Later
 * cases change the password, switch the organisation and sign out. Expiry is tested by moving the
 * clock, not by waiting.
 */
import { describe, expect, it, vi } from 'vitest'
import {
  appOauthLogout,
  appResetPassword,
  appSendPin,
  captchaLogin,
  clientTag,
  getChooseOrg,
  getRoles,
  PWLogin,
  switchOrg,
} from '@/api/login'
import { setLanguage } from '@/locale'
import { encryptFor } from '@/utils/encrypt'
import { at, cast, demoPassword, orgs } from '@server/core/cast'
import { now, setClock } from '@server/core/clock'
import { publicKeys } from '@server/core/keys'
import { backend, intercept, lastPin, person, refused, requestPin, slide } from '@server/testing'

const { phone } = cast.stationManager
const nationCode = '+86'
const encrypt = encryptFor(publicKeys().VITE_PASSWORD_KEY)

/**
 * Solves a new puzzle at each call, so that a refusal is about the password or the number of tries
 * and not about a puzzle used before.
 */
const signInByPassword = async (password: string, by = phone) =>
  PWLogin({ phone: by, captcha: await slide(by), password: await encrypt(password), clientTag, nationCode })

const callAs = (token: string) =>
  getRoles(undefined, { login: false, headers: { Authorization: `Bearer ${token}` } })

describe('sign-in by PIN', () => {
  it('leads to a session in an organisation of the user', async () => {
    const captcha = await requestPin('login', phone)
    const { orgs, ticket } = await captchaLogin({ phone, captcha, clientTag, nationCode })
    // Those he may enter come first; 14 is disabled and 15 is one he has left, yet both stay in
    // the list.
    expect(orgs.map(({ id, valid, workStatus }) => [id, valid, workStatus])).toEqual([
      [11, true, true],
      [13, true, true],
      [14, false, true],
      [15, true, false],
    ])

    // None of these three refusals uses up the ticket, which still opens 13 afterwards.
    for (const [orgId, message] of [
      [12, '您不属于该公司'],
      [14, '该账号已被禁用,请联系管理员'],
      [15, '您现已离职该公司,暂不允许操作此公司数据!'],
    ] as const) {
      await refused(getChooseOrg({ orgId, ticket }), message)
    }
    const { access_token, additional_user } = await getChooseOrg({ orgId: 13, ticket })
    expect(additional_user).toMatchObject({ userId: 104, orgId: 13, orgExtType: 'SOCIAL', phone })
    expect(await callAs(access_token)).toMatchObject({ roles: ['站长'] })
  })

  it('takes a PIN once, for its purpose, its number and five minutes', async () => {
    const reason = '验证码错误或已过期'
    const signIn = (captcha: string, by = phone) =>
      captchaLogin({ phone: by, captcha, clientTag, nationCode })

    await refused(signIn(await requestPin('resetPwd', phone)), reason)
    const pin = await requestPin('login', phone)
    await refused(signIn(pin, '13800138000'), reason)
    await signIn(pin) // the answer gets lost
    // Choosing an organisation is what uses up the PIN, so the second sign-in still passes and the
    // third fails.
    await getChooseOrg({ orgId: 11, ticket: (await signIn(pin)).ticket })
    await refused(signIn(pin), reason)

    const late = await requestPin('login', phone)
    // 301 seconds, one second past the five minutes.
    vi.setSystemTime(Date.now() + 5 * 60_000 + 1000)
    await refused(signIn(late), reason)
  })

  it('is refused in English to somebody who reads that', async () => {
    await setLanguage('en')
    const wrong = captchaLogin({ phone, captcha: '0', clientTag, nationCode })
    await refused(wrong, 'The code is wrong or has expired')
  })

  it('sends no PIN for a puzzle that was solved wrongly or before', async () => {
    const send = (checkCode: number) =>
      appSendPin({ phone, nationCode, length: 4, type: 0, checkCode, optType: 'login' })
    const reason = '滑块验证未通过，请重试'
    // The second argument is how far the piece misses: 8 is too much, while 3 to the other side
    // still passes.
    await refused(send(await slide(phone, 8)), reason)
    const answer = await slide(phone, -3)
    await send(answer)
    await refused(send(answer), reason)
  })

  it('sends a number no PIN within a minute of the last, and a caller none beyond ten that nobody uses', async () => {
    const send = (to: string) =>
      requestPin('login', to).then(
        () => 'sent',
        error => error.code,
      )
    expect([await send(phone), await send(phone)]).toEqual(['sent', 429])
    const { ticket } = await captchaLogin({ phone, captcha: await lastPin(phone), clientTag, nationCode })
    await getChooseOrg({ orgId: 11, ticket })
    expect(await send(phone)).toBe('sent') // the last PIN has been used
    setClock(now() + 60_000)
    expect(await send(phone)).toBe('sent')

    // The PIN still open for phone and these nine make ten, so the eleventh number is refused
    // until five minutes have passed and they expire.
    for (let other = 0; other < 9; other++) expect(await send(`1390000000${other}`)).toBe('sent')
    expect(await send('13911111111')).toBe(429)
    setClock(now() + 5 * 60_000)
    expect(await send('13911111111')).toBe('sent')
  })

  it('tells only the owner of a number that it has no account', async () => {
    const stranger = '13912345678'
    // The PIN is sent even without an account; the refusal comes only after it has proved who owns
    // the number.
    const captcha = await requestPin('login', stranger)
    await refused(
      captchaLogin({ phone: stranger, captcha, clientTag, nationCode }),
      '该手机号尚未开通，请联系管理员',
    )
  })
})

describe('sign-in by password', () => {
  it('stays open to the owner of a number while a stranger guesses, unless that goes on from many places', async () => {
    let remoteAddress = ''
    // Only password sign-ins made while an address is set get that remote address; otherwise
    // undefined leaves the call on its usual way.
    intercept((url, call) =>
      remoteAddress && url.endsWith(PWLogin.path)
        ? backend.request(`/${PWLogin.path}`, call, { incoming: { socket: { remoteAddress } } })
        : undefined,
    )
    const guessFrom = async (place: string) => {
      remoteAddress = place
      for (let attempt = 0; attempt < 5; attempt++)
        await refused(signInByPassword('wrong'), '手机号或密码错误')
      await refused(signInByPassword(demoPassword), 429)
      remoteAddress = ''
    }
    await guessFrom('203.0.113.1')
    expect((await signInByPassword(demoPassword)).userId).toBe(104)
    // With the first place that makes 5 × 5 = 25 wrong tries, after which the owner's own place is
    // refused as well.
    for (const place of [2, 3, 4, 5]) await guessFrom(`203.0.113.${place}`)
    await refused(signInByPassword(demoPassword), 429)
  })

  it('answers the same for a wrong password and an unknown number, and pauses after five of them', async () => {
    expect((await signInByPassword(demoPassword)).userId).toBe(104)
    // The unknown number still gets its five tries after the first one is paused, so they are
    // counted by number.
    for (const by of [phone, '13912345678']) {
      for (let attempt = 0; attempt < 5; attempt++) {
        await refused(signInByPassword('wrong', by), '手机号或密码错误')
      }
      await refused(signInByPassword(demoPassword, by), 429)
    }
    // Eleven minutes, one more than the pause lasts.
    vi.setSystemTime(Date.now() + 11 * 60_000)
    expect((await signInByPassword(demoPassword)).userId).toBe(104)
  })
})

describe('a new password', () => {
  it('replaces the old one, signs the user out elsewhere and lifts a pause', async () => {
    const here = person(cast.stationManager)
    const elsewhere = person(at(cast.stationManager, orgs.socialStation))
    const { ticket } = await signInByPassword(demoPassword)
    // Five failures start the pause that the new password has to lift; the refusals themselves
    // don't matter here.
    for (let attempt = 0; attempt < 5; attempt++) await signInByPassword('wrong').catch(() => {})

    const captcha = await requestPin('resetPwd', phone)
    // The current password, one of six characters, one without digits and one without letters. The
    // PIN survives these refusals and is used below.
    for (const bad of [demoPassword, 'short1', 'onlyletters', '1234567890']) {
      const password = await encrypt(bad)
      await refused(here(appResetPassword, { phone, nationCode, captcha, password }), 101032)
    }
    await here(appResetPassword, { phone, nationCode, captcha, password: await encrypt('Lanchuan88') })

    // A pause would answer 429, so this text shows that it is lifted and that the old password no
    // longer fits.
    await refused(signInByPassword(demoPassword), '手机号或密码错误')
    expect((await signInByPassword('Lanchuan88')).userId).toBe(104)
    await here(getRoles)
    await refused(elsewhere(getRoles), 101022)
    await refused(getChooseOrg({ orgId: 11, ticket }), '登录已过期，请重新登录')
  })

  it('needs a PIN for just that, also in a session', async () => {
    const wu = person(cast.stationManager)
    const password = await encrypt('Lanchuan88')
    for (const captcha of ['', await requestPin('login', phone)])
      await refused(wu(appResetPassword, { phone, nationCode, captcha, password }), '验证码错误或已过期')
    expect((await signInByPassword(demoPassword)).userId).toBe(104)
  })
})

describe('a session', () => {
  it('ends at sign-out', async () => {
    const wu = person(cast.stationManager)
    await wu(appOauthLogout)
    await expect(wu(getRoles)).rejects.toMatchObject({
      code: 101022,
      causeMessage: '登录已失效，请重新登录',
    })
  })

  it('ends at a sign-out that follows a switch, too', async () => {
    const wu = person(cast.stationManager)
    const { access_token } = await wu(switchOrg, { orgId: 13 })
    // The old session would last a minute from here, so the refusal below comes from the sign-out.
    await callAs(access_token)
    await appOauthLogout(undefined, { headers: { Authorization: `Bearer ${access_token}` } })
    await refused(wu(getRoles), 101022)
  })

  it('lasts a minute after a switch, for the calls that are under way', async () => {
    const wu = person(cast.stationManager)
    await wu(switchOrg, { orgId: 13 }) // the answer gets lost, and the user works on
    // Two minutes after the first switch, whose token was never used, the old session still works.
    setClock(now() + 2 * 60_000)
    const { access_token, additional_user } = await wu(switchOrg, { orgId: 13 })
    expect(additional_user.orgId).toBe(13)
    await callAs(access_token)
    await wu(getRoles)
    // A minute after the new token's first call the old session is over, while the new one goes
    // on.
    setClock(now() + 60_000)
    await refused(wu(getRoles), 101022)
    await callAs(access_token)
    await refused(switchOrg({ orgId: 11 }), 101022)
  })
})
