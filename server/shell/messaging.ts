import { authPushCid, getIMAccount, updatePushRole } from '@/api/login'
import { collection } from '../core/database'
import { serve } from '../core/serve'
import { shortLived } from '../core/shortLived'

/** Where push messages for a member go. A phone belongs to whoever signed in last. */
export const pushDevices = collection<{ cid: string; platform: string; memberId: number }>('pushDevices')

serve(authPushCid)(({ cid, platform }, { member }) => {
  const known = pushDevices.find(one => one.cid === cid)
  if (known) pushDevices.update(known.id, { platform, memberId: member.id })
  else pushDevices.insert({ cid, platform, memberId: member.id })
})

/** Members whose messages another member wants no push for. */
export const mutedPeers = collection<{ memberId: number; fromImUserId: string }>('mutedPeers')

serve(updatePushRole)(({ fromImUserId, control }, { member }) => {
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
