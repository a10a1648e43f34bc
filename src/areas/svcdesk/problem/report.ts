import dayjs from 'dayjs'
import { isEqual } from 'es-toolkit'
import type { PersonalQuery, ProblemCountRow, ProblemOrderRow, ProblemQuery } from '@/api/svcdesk/problem'
import { stored } from '@/device/storage'
import { codes } from '@/utils/codes'
import { dayText } from '@/utils/dates'

interface Report {
  form: ProblemQuery
  Department: Partial<ProblemCountRow>
  /** The day on which the report was shown. */
  day?: string
}
export const keptReport = stored<Report>('/svcdesk/problem/index', { until: 'switchOrg' })
export const keptPerson = stored<Partial<PersonalQuery>>('/svcdesk/problem/personal', { until: 'switchOrg' })

export const todayAndTomorrow = (today = dayText()) => ({
  startTime: today,
  endTime: dayText(dayjs(today).add(1, 'day')),
})

/** Whether the period is the default one of this day. */
export const beginsOn = (day: string, form: ProblemQuery) =>
  isEqual({ ...form, ...todayAndTomorrow(day) }, form)

export const problemTypes = codes([
  [0, '响应不及时', 'amber'],
  [1, '客户不满意', 'red'],
  [2, '超时关闭', 'blue'],
])

// The texts of the statuses, each at the index of its code. The report's codes differ from `orderStatuses`.
const bussinessStatusList = ['未跟进', '已跟进']
const workStatusList = ['', '已创建', '待处理', '待确认', '已确认', '已评价', '已关闭', '申诉中', '申述完成']
const serviceStatusList = ['待确认', '待派工', '已派工', '已拒绝', '已取消', '现场完工', '已完工', '异常完工']

/** The text of a code, or the code itself if it has none. */
const findItem = (code: number, list: string[]) => list.find((_, place) => place === code) ?? String(code)

export function statusOf({ bizStatus, bizTypeName }: Pick<ProblemOrderRow, 'bizStatus' | 'bizTypeName'>) {
  if (!bizStatus) return ''
  if (bizTypeName?.includes('商机')) return findItem(bizStatus, bussinessStatusList)
  return findItem(bizStatus, bizTypeName?.includes('咨询') ? workStatusList : serviceStatusList)
}

export const percentOf = (count: number, total: number) =>
  total ? Math.round((10_000 * count) / total) / 100 : 0

/** A ring that shows a share. */
export const ringOf = (percent: number) => ({
  title: {
    text: `${percent}%`,
    left: 'center',
    top: 'middle',
    padding: 0,
    textStyle: { fontSize: 12, fontWeight: 'normal', color: '#76777C' },
  },
  series: {
    type: 'pie',
    silent: true,
    radius: [27, 33],
    label: { show: false },
    data: [
      {
        value: percent,
        itemStyle: {
          color: {
            type: 'linear',
            colorStops: [
              { offset: 0, color: '#F6BC47' },
              { offset: 1, color: '#FF0000' },
            ],
          },
        },
      },
      { value: 100 - percent, itemStyle: { color: '#EBEAEF' } },
    ],
  },
})
