import { referralStatus, todayStatus } from '@/api/digitalMarketing/leadLists'
import { stages } from '@/api/digitalMarketing/leads'
import { dueRevisits } from '@/api/digitalMarketing/pending'
import { codes } from '@/utils/codes'

export const leadStages = codes([
  [stages.waiting, '待分配', 'amber'],
  [stages.assigned, '待跟进', 'amber'],
  [stages.firstCall, ' 建联首呼'],
  [stages.wechat, ' 添加微信'],
  [stages.product, '锁定产品'],
  [stages.secondCall, '定时再呼'],
  [stages.proposal, '提供方案'],
  [stages.closing, '逼单成交'],
  [stages.signed, '已下定'],
  [stages.won, '已成单', 'green'],
  [stages.failed, '暂败', 'grey'],
  [Number(referralStatus.inApproval), '审批中', 'amber'],
  [todayStatus.transfer, '转推中', 'amber'],
  [todayStatus.overdue, '已逾期', 'red'],
])

/** At the stage of the second call, area stores invite their customers instead. */
export const stageTag = ({
  followStatus,
  isHeadquarter,
}: {
  followStatus: number
  isHeadquarter?: number
}) => ({
  ...leadStages.tag(followStatus),
  ...(followStatus === stages.secondCall && isHeadquarter === 0 && { text: '邀约到店' }),
})

export const revisitsDone = 4

export const revisitStates = codes([
  [dueRevisits.first, '待首次回访', 'amber'],
  [dueRevisits.second, '待二次回访', 'amber'],
  [dueRevisits.firstOverdue, '首次回访逾期', 'red'],
  [dueRevisits.secondOverdue, '二次回访逾期', 'red'],
  [revisitsDone, '已完成回访', 'green'],
])
