import { signedIn } from '@/api/audience'
import { getNoticeList, type Notice } from '@/api/login'
import { collection } from '@server/core/database'
import { now } from '@server/core/clock'
import { serve } from '@server/core/serve'

const day = 86_400_000

/** Only one demo organisation has notices, since they have to be read before anything else. */
const notices = collection<Omit<Notice, 'id'> & { orgId: number }>('notices', () => [
  {
    orgId: 13,
    catId: 1,
    catName: '服务通知',
    title: '冬季服务保障安排',
    publishTime: now() - 2 * day,
    content:
      '<p>各服务站：</p><p>即日起进入冬季服务保障期，请完成<b>防冻液、蓄电池、取暖设备</b>的备货，并保持救援电话 24 小时畅通。</p>',
    mustReadTimes: 5,
  },
  {
    orgId: 13,
    catId: 2,
    catName: '安全提醒',
    title: '外出救援安全须知',
    publishTime: now() - day,
    content: '<p>高速公路救援请先摆放警示标志，人员撤离至护栏外，再开始作业。</p>',
    mustReadTimes: 3,
  },
])

const readNotices = collection<{ memberId: number; noticeId: number }>('readNotices')

/** The notice to read, between the one before and the one after it. It counts as read once this has returned it. */
serve(getNoticeList, signedIn, ({ targetId }, { member }) => {
  const isRead = (noticeId: number) =>
    readNotices.find(one => one.memberId === member.id && one.noticeId === noticeId)
  const unread = notices.all(({ id, orgId }) => orgId === member.orgId && !isRead(id))
  const at = targetId ? unread.findIndex(({ id }) => id === targetId) : 0
  const notice = unread[at]
  if (!notice) return []
  readNotices.insert({ memberId: member.id, noticeId: notice.id })
  return [unread[at - 1] ?? null, notice, unread[at + 1] ?? null]
})
