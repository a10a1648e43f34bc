/*
 * Connects members with push messages and chat. A development page sends a test push, a member can
 * mute single chat partners, and a short-lived ticket lets a member into the chat. Muted pairs are
 * exported, as are the tickets, so that other modules can consult them.
 */
import { getIMAccount, updatePushRole } from '@/api/login'
import { collection } from '../core/database'
import { developmentRoute } from '../core/development'
import { html, htmlPage } from '../core/html'
import { members, organisations } from '../core/people'
import { push } from '../core/push'
import { serve } from '../core/serve'
import { shortLived } from '../core/shortLived'

/** Sends a push message to a person's phones, as the company's other systems do. */
developmentRoute('push', http => {
  const { memberId, path } = http.req.query()
  const member = members.get(memberId)
  // Stays undefined for an unknown member, and the page then shows only the list of people.
  const reached =
    member && push(member.id, '新消息', '点击查看', { orgId: member.orgId, clickTypeParam: { path } })
  const people = members.all().map(
    ({ id, name, orgId }) =>
      html`<p>
        <a href="?memberId=${id}&path=${path ?? ''}">${name}</a>
        <small>${organisations.get(orgId)!.name}</small>
      </p>`,
  )
  return http.html(htmlPage('推送消息', [member && html`<p>已送达 ${reached} 台手机</p>`, people]))
})

/** Members whose messages another member wants no push for. */
export const mutedPeers = collection<{ memberId: number; fromImUserId: string }>('mutedPeers')

serve(updatePushRole)(({ fromImUserId, control }, { member }) => {
  // Looking first makes repeated requests harmless: a second OFF adds no duplicate, and an ON
  // without a record does nothing.
  const muted = mutedPeers.find(one => one.memberId === member.id && one.fromImUserId === fromImUserId)
  if (control === 'ON' && muted) mutedPeers.remove(muted.id)
  if (control === 'OFF' && !muted) mutedPeers.insert({ memberId: member.id, fromImUserId })
})

/** Opens the chat for a member. */
export const chatTickets = shortLived<number>('chatTickets', 5)

serve(getIMAccount)((_, { member }) => ({
  userID: String(member.id),
  userSig: chatTickets.issue(member.id),
}))
