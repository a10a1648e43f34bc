/*
 * Turns a hand-written list of conversations into records for the chat: threads, lines and each
 * member's view of a thread. The three exported functions walk the same list and fit together by
 * position, since a thread's id is its index added to `firstThread`. Names become ids by a lookup
 * in `members`, which must hold those people before the functions are called. Times count back
 * from the current clock, so the talks look recent whenever the data is made.
 */
import { now } from '@server/core/clock'
import { members } from '@server/core/people'
import type { Content, Line, Thread, View } from './kinds'

const text = (words: string): Content => ({ type: 'TIMTextElem', payload: { text: words } })
const card = (data: string, description: string, extension: object): Content => ({
  type: 'TIMCustomElem',
  payload: { data, description, extension: JSON.stringify(extension) },
})
const notice = (words: string): Content => ({
  type: 'TIMGroupSystemNoticeElem',
  payload: { userDefinedField: words },
})

interface DemoThread extends Omit<Thread, 'memberIds'> {
  orgId: number
  people: string[]
  /** How many lines the first member hasn't read. */
  unread?: number
  /**
   * Goes to the first of `people` alone, as does `unread`; the others have read everything and
   * keep the defaults.
   */
  view?: Partial<View>
  /**
   * Written from old to new, because ids are given in this order and the last entry counts as the
   * newest. An empty `who` leaves the line without a sender.
   */
  said: [hoursAgo: number, who: string, what: string | Content][]
}

/**
 * A new thread belongs at the end, as one put in between would shift the ids of those after it.
 */
const demo: DemoThread[] = [
  {
    type: 'C2C',
    orgId: 11,
    people: ['林晓航', '赵敏'],
    unread: 1,
    said: [
      [27, '林晓航', '赵主管，恒达物流的那台重卡今天能交车吗？'],
      [26.5, '赵敏', '变速箱配件下午到，预计五点前完工。'],
      [26.4, '林晓航', '好的，我先和客户约六点。'],
      [1.2, '赵敏', '车已经交付，记得明天做一次回访。'],
    ],
  },
  {
    type: 'C2C',
    orgId: 11,
    people: ['林晓航', '韩雪'],
    said: [
      [52, '韩雪', '新版本已经发布，麻烦大家检查一下更新。'],
      [
        52,
        '韩雪',
        card('新版本已发布', '新版本已发布', {
          extType: 'Button',
          imageUrl: '/pages/my/settings/index',
        }),
      ],
    ],
  },
  {
    type: 'GROUP',
    orgId: 11,
    name: '岚川服务一线',
    notification: '外出救援请先在群里报备车牌和地点',
    people: ['林晓航', '赵敏', '吴志强', '马超群', '郑国栋'],
    unread: 2,
    view: { messageRemindType: 'AcceptNotNotify' },
    said: [
      [
        75,
        '吴志强',
        {
          type: 'TIMGroupTipElem',
          payload: { operationType: 1, memberList: [{ userID: '', nick: '马超群' }] },
        },
      ],
      [74.8, '吴志强', '欢迎超群加入。'],
      [5, '马超群', '我去高速服务区救援，车牌尾号 5K7。'],
      [4.1, '郑国栋', '收到，备件已经装车。'],
    ],
  },
  {
    type: '@TIM#SYSTEM',
    orgId: 11,
    people: ['林晓航'],
    said: [[100, '', notice('您已加入群聊“岚川服务一线”')]],
  },
  {
    type: 'C2C',
    orgId: 12,
    people: ['陈立', '周宁'],
    view: { isPinned: true },
    said: [
      [99, '周宁', '陈立，顺通运输的需求确认了吗？'],
      [98.9, '陈立', '确认了，10 台牵引车，主跑长途。'],
      [98.8, '周宁', '电动还是燃气？'],
      [98.7, '陈立', '燃气，客户线路上加气站多。'],
      [98.6, '周宁', '价格谈到哪一步了？'],
      [98.5, '陈立', '客户想再看一次金融方案。'],
      [98.4, '周宁', '让徐佳今天把方案发给你。'],
      [98.3, '陈立', '好的。'],
      [74, '陈立', '方案已经给客户讲过，首付比例没有异议。'],
      [73.9, '周宁', '很好，交车时间呢？'],
      [73.8, '陈立', '希望下个月中旬。'],
      [73.7, '周宁', '我来协调排产。'],
      [50, '周宁', '排产确认了，15 号可以提车。'],
      [49.9, '陈立', '太好了，我马上通知客户。'],
      [26, '陈立', '合同条款客户在走内部审批。'],
      [25.9, '周宁', '有进展随时告诉我。'],
      [3, '陈立', '客户明天上午签合同。'],
      [2.9, '周宁', '明天我和你一起去。'],
    ],
  },
  {
    type: 'C2C',
    orgId: 12,
    people: ['陈立', '徐佳'],
    unread: 2,
    said: [
      [97, '陈立', '徐佳，顺通运输的报价单做好了吗？'],
      [96, '徐佳', card('order', '6×4 燃气牵引车，10 台', { title: '顺通运输购车订单', price: 3860000 })],
      [95, '徐佳', card('evaluation', '顺通运输的服务评价', { score: 5, comment: '响应及时，讲解清楚。' })],
    ],
  },
  {
    type: 'GROUP',
    orgId: 12,
    name: '大客户项目组',
    people: ['陈立', '周宁', '王海涛', '李娜'],
    said: [
      [29, '王海涛', '本周重点客户的拜访计划已经更新。'],
      [28, '李娜', '我这边周四去港口车队。'],
    ],
  },
  {
    type: '@TIM#SYSTEM',
    orgId: 12,
    people: ['陈立'],
    said: [[120, '', notice('您已加入群聊“大客户项目组”')]],
  },
]

/**
 * The organisation is needed too, since a name alone may occur in several. Gives undefined if
 * nobody fits, as with the empty name of a system notice.
 */
const idOf = (name: string, orgId: number) =>
  members.find(one => one.name === name && one.orgId === orgId)?.id

const firstThread = 801
const firstLine = 821

export const demoThreads = (): (Thread & { id: number })[] =>
  demo.map(({ type, name, notification, people, orgId }, index) => ({
    id: firstThread + index,
    type,
    name,
    notification,
    memberIds: people.map(one => idOf(one, orgId)!),
  }))

/**
 * Ids are given after flattening, so they run on across threads: the first thread's four lines get
 * 821 to 824, and the second starts at 825. A line from 1.2 hours ago is set back by 4,320,000 ms.
 */
export const demoLines = (): (Line & { id: number })[] =>
  demo
    .flatMap(({ said, orgId }, index) =>
      said.map(([hoursAgo, who, what]) => ({
        threadId: firstThread + index,
        from: idOf(who, orgId),
        content: typeof what === 'string' ? text(what) : what,
        sentAt: now() - hoursAgo * 3_600_000,
      })),
    )
    .map((line, index) => ({ id: firstLine + index, ...line }))

export function demoViews(): View[] {
  const all = demoLines()
  return demo.flatMap(({ people, orgId, unread = 0, view }, index) => {
    const threadId = firstThread + index
    const said = all.filter(line => line.threadId === threadId)
    // `readTo` is the last line a member has read. With `unread` 1 in the first thread, its first
    // member gets the line at -2, which is 823, and the other one 824. If no line is that far
    // back, it is 0.
    return people.map((one, place) => ({
      threadId,
      memberId: idOf(one, orgId)!,
      readTo: said.at(place ? -1 : -1 - unread)?.id ?? 0,
      isPinned: false,
      messageRemindType: '',
      ...(place === 0 && view),
    }))
  })
}
