import dayjs from 'dayjs'
import { signedIn } from '@/api/audience'
import {
  feedbackAdd,
  getFeedBackList,
  getIssueTypeList,
  getOrderDetail,
  type Feedback,
  type FeedbackStatus,
  type IssueType,
} from '@/api/svcdesk/svcdesk'
import { now, nowText } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import { pageOf } from '@server/core/lists'
import { members, users } from '@server/core/people'
import { visible } from '@server/core/records'
import { refuseUnless } from '@server/core/refusal'
import { serve } from '@server/core/serve'

const issueTypes: IssueType[] = Object.entries({
  功能异常: ['页面打不开', '数据不正确', '操作无反应'],
  使用建议: ['新增功能', '优化体验'],
}).flatMap(([name, children], index) => {
  const id = (index + 1) * 10
  return [
    { id, name },
    ...children.map((child, place) => ({ id: id + place + 1, parentId: id, name: child })),
  ]
})

type Order = Pick<Feedback, 'customerName' | 'customerPhone' | 'content' | 'issueTypeId'> & {
  memberId: number
  status: FeedbackStatus
  commitTime: string
  imageUrlList: string[]
}

const examples: Pick<Order, 'content' | 'issueTypeId' | 'status'>[] = [
  { content: '工作台的待办数量和列表对不上', issueTypeId: 12, status: 1 },
  { content: '希望可以按车队查看拜访记录', issueTypeId: 21, status: 2 },
  { content: '上传照片后页面没有反应', issueTypeId: 13, status: 4 },
]

const orders = collection<Order>('feedbackOrders', () =>
  members.all().flatMap(({ id: memberId, userId, name }) =>
    examples.map((example, index) => ({
      ...example,
      memberId,
      customerName: name,
      customerPhone: users.get(userId)!.phone,
      commitTime: dayjs(now())
        .subtract(index * 6 + 1, 'day')
        .format('YYYY-MM-DD HH:mm'),
      imageUrlList: [],
    })),
  ),
)

const shown = ({ id, status, content, commitTime }: Stored<Order>) => ({
  id,
  code: `FK${String(id).padStart(8, '0')}`,
  status,
  content,
  commitTime,
})

serve(getIssueTypeList, signedIn, () => ({ list: issueTypes }))

const mine = visible(orders, '反馈', (order, { member }) => order.memberId === member.id)

serve(getFeedBackList, signedIn, ({ status, ...paging }, call) => {
  const found = mine(call)
    .all(one => !status || one.status === status)
    .sort((a, b) => b.commitTime.localeCompare(a.commitTime))
  return pageOf(found, paging, shown)
})

serve(getOrderDetail, signedIn, ({ id }, call) => {
  const order = mine(call).need(id)
  const { customerName, customerPhone, issueTypeId, imageUrlList } = order
  return { ...shown(order), customerName, customerPhone, issueTypeId, imageUrlList }
})

serve(
  feedbackAdd,
  signedIn,
  ({ customerName, customerPhone, content, issueTypeId, attachment }, { member }) => {
    refuseUnless(
      issueTypes.some(one => one.id === issueTypeId && one.parentId),
      '请选择工单类型',
    )
    orders.insert({
      memberId: member.id,
      customerName,
      customerPhone,
      content,
      issueTypeId,
      imageUrlList: attachment.imageUrlList,
      status: 1,
      commitTime: nowText().slice(0, 16),
    })
  },
)
