import { codes } from '@/utils/codes'

/** The list and the detail word the states 4 to 6 apart. */
const statusesWith = (between: string) =>
  codes([
    [1, '待处理', 'amber'],
    [2, '待确认', 'amber'],
    [3, '已关闭', 'grey'],
    ...[4, 5, 6].map(code => [code, between, 'grey'] as const),
    [7, '申诉中', 'amber'],
    [8, '申诉完成', 'grey'],
    [9, '延期关闭', 'grey'],
  ])

export const listedStatuses = statusesWith('已关闭')
export const statusText = statusesWith('待定')
