import type { Conversation } from '@/device/chat'

/** The name of a conversation. The user's own remark comes first. */
export function conversationName({ type, remark, userProfile, groupProfile }: Conversation) {
  if (type === '@TIM#SYSTEM') return '系统通知'
  return type === 'GROUP'
    ? groupProfile?.name || groupProfile?.groupID
    : remark || userProfile?.nick || userProfile?.userID
}
