/*
 * Signs a user in through Feishu, whose consent page is played by a development route. The app
 * gets an address with the id of a stored request; choosing a person there stores a consent and
 * leads back to the app with its code, which the last operation exchanges for the usual sign-in
 * answer.
 */
import { anybody } from '@/api/audience'
import { FeishuOauth, FeishuUserInfo } from '@/api/login'
import { developmentRoute } from '@server/core/development'
import { html, htmlPage } from '@server/core/html'
import { listedActors } from '@server/core/cast'
import { users } from '@server/core/people'
import { refuseUnless } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { shortLived } from '@server/core/shortLived'
import { signInAnswer } from './answers'

/** A request for the user's consent, which the app gets back with the answer. */
interface Request {
  appCode: string
  /**
   * Handed back unchanged and compared at the end, which ties the answer to the request.
   */
  state: string
}

const requests = shortLived<Request>('feishuRequests', 10)
const consents = shortLived<Request & { userId: number }>('feishuCodes', 5)

serve(FeishuOauth, anybody, ({ appCode, h5State }, { address }) => ({
  h5AuthenticationUrl: address(`development/feishu?request=${requests.issue({ appCode, state: h5State })}`),
}))

/** Plays the platform's own page, where one chooses a person, who goes back to the app with a code. */
developmentRoute('feishu', http => {
  const { request = '', userId } = http.req.query()
  const asked = requests.get(request)
  if (!asked) return http.html(htmlPage('授权已过期', '请返回应用重试。'), 404)
  // The first visit has no userId and gets the list of people; a link there opens this page again
  // with one.
  if (userId) {
    const code = consents.issue({ ...asked, userId: Number(userId) })
    const back = new URLSearchParams({ app_code: asked.appCode, code, state: asked.state })
    return http.redirect(`/#/pages/login/feishu?${back}`)
  }
  const people = listedActors().map(
    ({ userId, name, phone }) =>
      html`<p><a href="?request=${request}&userId=${userId}">${name}</a> ${phone}</p>`,
  )
  return http.html(htmlPage('选择飞书账号', people))
})

serve(FeishuUserInfo, anybody, ({ appCode, code, state }) => {
  const consent = consents.take(code)
  const user = users.get(consent?.userId)
  // A code without a stored consent ends in the same refusal as one that belongs to another
  // appCode or state.
  refuseUnless(user && consent?.appCode === appCode && consent.state === state, '授权已失效，请重新登录')
  return signInAnswer(user)
})
