import dayjs from 'dayjs'
import { pickBy } from 'es-toolkit'
import type { MaybeRefOrGetter } from 'vue'
import type { Paging } from '@/api/operation'
import { usePagedList } from '@/kit/list/usePagedList'
import { isEmpty } from '@/utils/form'
import { divide, fixed } from '@/utils/money'
import { withUnit } from '@/utils/number'

export const root = '/marketing/crm/visit/nationalReports'

/** A figure as a report shows it: a missing one is a dash. */
export const formatNum = <Value>(value: Value) => (isEmpty(value) ? '-' : value)

/** An amount of yuan in ten thousands. */
export const inWan = (yuan?: number) => (isEmpty(yuan) ? undefined : fixed(divide(yuan, 10_000)))

/** An amount with its unit: in hundred millions where it has them. */
export const largeAmount = (yuan?: number) =>
  Number(yuan) >= 100_000_000 ? `${fixed(divide(yuan, 100_000_000))}亿元` : withUnit(inWan(yuan), '万元')

/** The query without its empty fields. 0 is a value. */
export const getQuery = <Query extends object>(query: Query) =>
  pickBy(query as Record<string, unknown>, value => value === 0 || Boolean(value)) as Partial<Query>

/** "全部", and the month of a date with the two after it. */
export const getMonthList = (date: string) => [
  { name: '全部', code: '' },
  ...[0, 1, 2].map(later => {
    const month = dayjs(date.slice(0, 7)).add(later, 'month')
    return { name: month.format('YYYY年MM月'), code: month.month() + 1 }
  }),
]

/** The rows of a report, with its other figures in `answer`. */
export const useReportList = <Row, Figures extends object, Query extends object>(
  ask: (query: Partial<Query & Paging>) => Promise<Figures & { list: { list?: Row[]; total?: number } }>,
  query: MaybeRefOrGetter<Query>,
  failed = '获取页面数据失败',
) =>
  usePagedList(
    async (params: Query & Paging) => {
      const report = await ask(getQuery(params))
      return { ...report, ...report.list }
    },
    query,
    { failed },
  )
