import { signedIn } from '@/api/audience'
import { getIMAccount, updatePushRole } from '@/api/login'
import { collection } from '@server/core/database'
import { serve } from '@server/core/serve'
import { shortLived } from '@server/core/shortLived'

/** Tickets for opening the chat, each valid once. */
const tickets = shortLived<number>('chatTickets', 5)

serve(getIMAccount, signedIn, (_, { member, sessionId }) => ({
  userID: String(member.id),
  userSig: tickets.issue(sessionId),
}))

/** The session that a ticket was made for, if it is valid. */
export const admit = tickets.take

/** Members who want no push messages for what another member writes. */
export const mutedPeers = collection<{ memberId: number; fromImUserId: string }>('mutedPeers')

const muteOf = (memberId: number, fromImUserId: string) =>
  mutedPeers.find(one => one.memberId === memberId && one.fromImUserId === fromImUserId)

export const isMuted = (memberId: number, from: number) => Boolean(muteOf(memberId, String(from)))

serve(updatePushRole, signedIn, ({ fromImUserId, control }, { member }) => {
  const muted = muteOf(member.id, fromImUserId)
  if (control === 'ON' && muted) mutedPeers.remove(muted.id)
  if (control === 'OFF' && !muted) mutedPeers.insert({ memberId: member.id, fromImUserId })
})
