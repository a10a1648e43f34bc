import type { FeedbackText } from '@/api/svcdesk/feedback'

export const blankText = (customerName = '', customerPhone = ''): FeedbackText => ({
  customerName,
  customerPhone,
  content: '',
  attachment: { imageUrlList: [], videoUrlList: [] },
})

export const trimmed = ({
  customerName,
  customerPhone,
  content,
  attachment,
}: FeedbackText): FeedbackText => ({
  customerName: customerName.trim(),
  customerPhone: customerPhone.trim(),
  content: content.trim(),
  attachment,
})
