import type { TripSummary } from '@/api/office/tripSummary'

/** A summary as text, to be copied and sent on. */
export const textOf = ({
  submitDate,
  signInTime = '',
  signOutTime = '',
  workScheduleList,
  aiSummary = '',
}: TripSummary) =>
  [
    `${submitDate} 工作总结`,
    '',
    `签到签退：${signInTime}~${signOutTime}`,
    '',
    '工作历程：',
    ...workScheduleList.map(({ matterTypeName, signInfo = '' }) => `【${matterTypeName}】${signInfo}`),
    '',
    '工作总结：',
    `${aiSummary}\n`,
  ].join('\n')
