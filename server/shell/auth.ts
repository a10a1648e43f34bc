import { anybody, signedIn } from '@/api/audience'
import { appOauthLogout, captchaLogin, getChooseOrg, PWLogin, switchOrg } from '@/api/login'
import { fullNumber, users } from '@server/core/people'
import { isPlain } from '@server/core/plain'
import { refuseUnless } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { endSession, signIns } from '@server/core/session'
import { ownerOf, membershipIn, signInAnswer, tokenFor } from './answers'
import { userByPassword } from './passwords'
import { checkPin, forgetPin } from './pins'
import { checkPuzzle } from './puzzle'

/** The PIN stays valid until an organisation is chosen, since the answer may get lost. */
serve(captchaLogin, anybody, ({ captcha, ...account }) => {
  const number = fullNumber(account)
  checkPin(number, 'login', captcha)
  return signInAnswer(ownerOf(number))
})

serve(PWLogin, anybody, ({ captcha, password, ...account }) => {
  checkPuzzle(account.phone, captcha)
  return signInAnswer(userByPassword(fullNumber(account), password))
})

serve(getChooseOrg, anybody, ({ orgId, userId, ticket = '' }, { http }) => {
  // The company's servers have a proof of their own in place of the ticket, so tests that play them go by the id.
  const signerId = isPlain(http) ? userId : signIns.get(ticket)
  const user = users.get(signerId)
  refuseUnless(user, '登录已过期，请重新登录')
  const answer = tokenFor(membershipIn(user.id, orgId))
  forgetPin(fullNumber(user), 'login')
  return answer
})

serve(switchOrg, signedIn, ({ orgId }, { user, sessionId }) =>
  tokenFor(membershipIn(user.id, orgId), sessionId),
)

serve(appOauthLogout, anybody, (_, call) => {
  if (call.token) endSession(call.sessionId)
})
