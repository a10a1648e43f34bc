import { developmentRoute } from '@server/core/development'
import { html, htmlPage } from '@server/core/html'
import { members, organisations } from '@server/core/people'
import { sendPush } from '@server/core/push'

/**
 * Sends a push message to a person's phones, as the company's other systems do. It opens the page at `path` in the
 * member's organisation. With `payload`, that is sent as it is.
 */
developmentRoute('push', http => {
  const { memberId, path, payload } = http.req.query()
  const member = members.get(memberId)
  const target = JSON.stringify({ orgId: member?.orgId, clickTypeParam: { path } })
  const reached =
    member &&
    sendPush(member.id, () => ({ title: '新消息', content: '点击查看', payload: payload ?? target }))
  const people = members.all().map(
    ({ id, name, orgId }) =>
      html`<p>
        <a href="?memberId=${id}&path=${path ?? ''}">${name}</a>
        <small>${organisations.get(orgId)!.name}</small>
      </p>`,
  )
  return http.html(htmlPage('推送消息', [member && html`<p>已送达 ${reached} 台手机</p>`, people]))
})
