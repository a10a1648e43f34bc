import { sign, verify } from 'hono/jwt'
import { anybody } from '@/api/audience'
import { appleAuth, oneKey, wechatAuth, wechatAuthRegister } from '@/api/login'
import { collection } from '@server/core/database'
import { developmentRoute, refuseOtherMachines } from '@server/core/development'
import { listedActors } from '@server/core/cast'
import { fullNumber, users } from '@server/core/people'
import { Refusal, refuseUnless } from '@server/core/refusal'
import { newSecret } from '@server/core/secret'
import { serve, type Call } from '@server/core/serve'
import { shortLived } from '@server/core/shortLived'
import { ownerOf, signInToLastOrg } from './answers'
import { withPin } from './pins'

/**
 * Here the carrier, the messaging app and Apple are played. Their demo identities are `demo-carrier-`, `demo-wechat-`
 * and `demo-apple-`, each followed by the phone number of a demo account. Any other text after the prefix is an
 * identity without an account.
 */

/** The providers' numbers in the app. */
const wechat = 0
const apple = 1
type Provider = typeof wechat | typeof apple

const identities = collection<{ provider: Provider; openid: string; userId: number }>('identities', () =>
  listedActors().flatMap(({ userId, phone }) => [
    { provider: wechat, openid: `demo-wechat-${phone}`, userId },
    { provider: apple, openid: `demo-apple-${phone}`, userId },
  ]),
)

/** Identities without an account that have just been proved, and may now be bound to one. */
const provenIdentities = shortLived<true>('verifiedIdentities', 10)

const identityOf = (provider: Provider, openid: string) =>
  identities.find(one => one.provider === provider && one.openid === openid)

function signInAs(provider: Provider, openid: string, orgId: unknown) {
  const identity = identityOf(provider, openid)
  if (identity) return signInToLastOrg(users.get(identity.userId)!, orgId)
  provenIdentities.put(`${provider} ${openid}`, true)
}

/** The carrier and the messaging app vouch for an identity whose access token is its id and "-token". */
function checkAccess(openid: string, accessToken: string, prefix: string, { http }: Call) {
  refuseOtherMachines(http)
  refuseUnless(openid.startsWith(prefix) && accessToken === `${openid}-token`, '授权已失效，请重新授权')
}

serve(oneKey, anybody, ({ openId, accessToken, orgId }, call) => {
  checkAccess(openId, accessToken, 'demo-carrier-', call)
  return signInToLastOrg(ownerOf(fullNumber({ phone: openId.replace('demo-carrier-', '') })), orgId)
})

serve(wechatAuth, anybody, ({ openid, accessToken, orgId }, call) => {
  checkAccess(openid, accessToken, 'demo-wechat-', call)
  return signInAs(wechat, openid, orgId)
})

/** The key that signs the identity tokens. */
const appleKey = newSecret()

/** Plays the phone's dialog: `?openId=demo-apple-13800138000` answers as Apple does after the user agreed. */
developmentRoute('apple', async http => {
  const openId = http.req.query('openId') ?? ''
  const identityToken = await sign({ sub: openId, exp: Math.trunc(Date.now() / 1000) + 600 }, appleKey)
  return http.json({ openId, identityToken, fullName: { familyName: '林', givenName: '晓航' } })
})

serve(appleAuth, anybody, async ({ identityToken, orgId }) => {
  const identity = await verify(identityToken, appleKey, 'HS256').catch(() => {
    throw new Refusal('Apple 登录验证失败，请重试')
  })
  return signInAs(apple, String(identity.sub), orgId)
})

serve(wechatAuthRegister, anybody, ({ openid, loginType, verificationCode, orgId, ...account }) => {
  const number = fullNumber(account)
  return withPin(number, 'login', verificationCode, () => {
    const user = ownerOf(number)
    refuseUnless(provenIdentities.take(`${loginType} ${openid}`), '授权已过期，请重新授权')
    identities.insert({ provider: loginType, openid, userId: user.id })
    return signInToLastOrg(user, orgId)
  })
})
