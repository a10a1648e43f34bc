import { stages } from '@/api/digitalMarketing/leads'
import { codes } from '@/utils/codes'

const toClosing = [
  [10, '待跟进', 'amber'],
  [20, ' 建联首呼'],
  [30, ' 添加微信'],
  [40, '锁定产品'],
  [50, '定时再呼'],
  [60, '提供方案'],
] as const

/** The stages as the to-dos name them. Any other is "待分配" there. */
export const checkCallList = codes([...toClosing, [70, ' 逼单成交']])
export const todoStage = (stage: number) =>
  checkCallList.text(stage) ? checkCallList.tag(stage) : leadStages.tag(stages.waiting)

export const leadStages = codes([
  [0, '待分配', 'amber'],
  ...toClosing,
  [70, '逼单成交'],
  [75, '已下定'],
  [80, '已成单', 'green'],
  [90, '暂败', 'grey'],
  [99, '审批中', 'amber'],
  [100, '转推中', 'amber'],
  [110, '已逾期', 'red'],
])

/** An area store invites its customers where the head office calls them again. */
export const stageTag = ({
  followStatus,
  isHeadquarter,
}: {
  followStatus: number
  isHeadquarter?: number
}) => ({
  ...leadStages.tag(followStatus),
  ...(followStatus === 50 && isHeadquarter === 0 && { text: '邀约到店' }),
})

export const revisitStates = codes([
  [0, '待首次回访', 'amber'],
  [1, '待二次回访', 'amber'],
  [2, '首次回访逾期', 'red'],
  [3, '二次回访逾期', 'red'],
  [4, '已完成回访', 'green'],
])
