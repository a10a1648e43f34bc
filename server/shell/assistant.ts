import { signedIn } from '@/api/audience'
import { getAiTocen, queryAgentNoRemind, queryRoleGroup, saveAgentNoRemind } from '@/api/common'
import { collection } from '@server/core/database'
import { html, htmlPage } from '@server/core/html'
import { members, organisations } from '@server/core/people'
import { refuseUnless } from '@server/core/refusal'
import { route, serve } from '@server/core/serve'
import { shortLived } from '@server/core/shortLived'

/** Users who want no reminder of the AI assistant, each for one kind of organisation. */
const refusals = collection<{ userId: number; categoryId: number }>('assistantRefusals')
const refusalOf = (userId: number, categoryId: number) =>
  refusals.find(one => one.userId === userId && one.categoryId === categoryId)

serve(queryAgentNoRemind, signedIn, ({ categoryId }, { user }) => Boolean(refusalOf(user.id, categoryId)))
serve(saveAgentNoRemind, signedIn, ({ categoryId }, { user }) => {
  if (!refusalOf(user.id, categoryId)) refusals.insert({ userId: user.id, categoryId })
})

/** The group of users who are invited to try the AI assistant. */
const invitedGroup = 8240
serve(queryRoleGroup, signedIn, (_, { member }) =>
  member.digitalMarketingRole === 'SALER' ? [{ groupId: invitedGroup }] : [],
)

/** Codes by which members sign in to the AI assistants, which other companies make. */
const agentTokens = shortLived<number>('agentTokens', 5)
serve(getAiTocen, signedIn, (_, { member }) => ({ data: { token: agentTokens.issue(member.id) } }))

const answers = {
  今天先做什么: '先给首呼待办里的客户打电话，再处理超期的待办。',
  怎么准备一次拜访: '看客户的保有车辆和上次拜访记录，带上油耗对比和一套金融方案。',
  帮我写今天的总结: '打开工作台的“行程总结”，系统已按您的行程生成。',
}

export const questions = Object.entries(answers).map(
  ([question, answer]) =>
    html`<details>
      <summary>${question}</summary>
      <p>${answer}</p>
    </details>`,
)

route('get', 'client/login/', http => {
  const { accessToken = '', agentId } = http.req.query()
  const member = members.get(agentTokens.take(accessToken))
  const agent = organisations.get(member?.orgId)?.categorys?.find(({ aiAgentId }) => aiAgentId === agentId)
  refuseUnless(member && agent, '登录已失效，请重新打开', 401)
  return http.html(htmlPage(agent.aiAgentName ?? '', [html`<p>${member.name}，您好。</p>`, questions]))
})
