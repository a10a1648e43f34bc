import {
  queryAttendanceTable,
  queryVisitResultTable,
  queryVisitTargetTable,
  queryWorkLabelTable,
  type TableFlag,
  type VisitRatio,
} from '@/api/marketing/nationalReports'
import type { tableDetail } from './columns'

export type PageType = keyof typeof tableDetail

interface Table {
  title: string
  ask: typeof queryWorkLabelTable
  /** The first tab sends the flag "1", the second "0". */
  flag?: TableFlag
  tabs?: string[]
}

/** The tables behind the charts of the visit report. */
export const tables: Record<PageType, Table> = {
  targetCustomer: {
    title: '目标客户拜访',
    ask: queryVisitTargetTable,
    flag: 'targetCustomerFlag',
    tabs: ['拜访目标客户', '拜访非目标客户'],
  },
  attendanceQualified: {
    title: '考勤合格明细',
    ask: queryAttendanceTable,
    flag: 'attendanceFlag',
    tabs: ['合格', '不合格'],
  },
  targetAchieved: {
    title: '目标达成明细',
    ask: queryVisitResultTable,
    flag: 'goalFlag',
    tabs: ['目的达成', '目的未达成'],
  },
  visitHarvest: {
    title: '拜访收获明细',
    ask: queryVisitResultTable,
    flag: 'harvestFlag',
    tabs: ['有收获', '无收获'],
  },
  workTag: { title: '工作标签明细', ask: queryWorkLabelTable },
}

/** The pies by their buttons. Each slice opens the tab at its own position. */
export const pies: Record<string, { pageType: PageType; slices: Record<string, VisitRatio> }> = {
  考勤合格率: {
    pageType: 'attendanceQualified',
    slices: { 合格: 'attendanceSuccessRatio', 不合格: 'attendanceFileRatio' },
  },
  目标客户: {
    pageType: 'targetCustomer',
    slices: { 拜访目标客户: 'todayVisitTargetCustomerRatio', 拜访非目标客户: 'todayVisitOtherCustomerRatio' },
  },
  拜访目的: { pageType: 'targetAchieved', slices: { 达成目的: 'haveGoalRatio', 未达成目的: 'noGoalRatio' } },
  拜访收获: { pageType: 'visitHarvest', slices: { 有收获: 'haveHarvestRatio', 无收获: 'noHarvestRatio' } },
}
