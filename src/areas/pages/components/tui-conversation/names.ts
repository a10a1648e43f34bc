import type { Conversation } from '@/device/chat'

/** What a conversation is called: by the user's own remark first. */
export function conversationName({ type, remark, userProfile, groupProfile }: Conversation) {
  if (type === '@TIM#SYSTEM') return '系统通知'
  return type === 'GROUP'
    ? groupProfile?.name || groupProfile?.groupID
    : remark || userProfile?.nick || userProfile?.userID
}
