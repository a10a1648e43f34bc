import { anybody, signedIn } from '@/api/audience'
import { appOauthLogout, captchaLogin, getChooseOrg, PWLogin, switchOrg } from '@/api/login'
import { fullNumber, users } from '@server/core/people'
import { isPlain } from '@server/core/plain'
import { refuseUnless } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { endSession, memberIn, sessionOf, signIns, unusedSessions } from '@server/core/session'
import { ownerOf, placeIn, signInAnswer, tokenFor } from './answers'
import { userByPassword } from './passwords'
import { checkPin, forgetPin } from './pins'
import { checkPuzzle } from './puzzle'

/** The answer may get lost, so the PIN is good until an organisation is chosen. */
serve(captchaLogin, anybody, ({ captcha, ...account }) => {
  const number = fullNumber(account)
  checkPin(number, 'login', captcha)
  return signInAnswer(ownerOf(number))
})

serve(PWLogin, anybody, ({ captcha, password, ...account }) => {
  checkPuzzle(account.phone, captcha)
  return signInAnswer(userByPassword(fullNumber(account), password))
})

/** A ticket works once, but comes again as long as nobody has used the session that it brought. */
serve(getChooseOrg, anybody, ({ orgId, userId, ticket = '' }, { http }) => {
  const lost = unusedSessions.get(ticket)
  // The company's server has a proof of its own. Only tests do without.
  const signerId = isPlain(http) ? userId : (signIns.get(ticket) ?? memberIn(lost)?.userId)
  const user = users.get(signerId)
  refuseUnless(user, '登录已过期，请重新登录')
  const answer = tokenFor(placeIn(user.id, orgId)) // a refused choice leaves the ticket for another one
  signIns.remove(ticket)
  forgetPin(fullNumber(user), 'login')
  if (lost) endSession(lost)
  unusedSessions.put(ticket, sessionOf(answer.access_token).sessionId)
  return answer
})

serve(switchOrg, signedIn, ({ orgId }, { user, sessionId }) => tokenFor(placeIn(user.id, orgId), sessionId))

serve(appOauthLogout, anybody, (_, call) => {
  if (call.token) endSession(call.sessionId)
})
