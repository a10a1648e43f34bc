import {
  queryAttendanceTable,
  queryVisitResultTable,
  queryVisitTargetTable,
  queryWorkLabelTable,
  type TableFlag,
  type TableRow,
  type VisitRatio,
} from '@/api/marketing/nationalReports'
import type { Column } from './columns'

export type PageType =
  | 'targetCustomer'
  | 'attendanceQualified'
  | 'targetAchieved'
  | 'visitHarvest'
  | 'workTag'

interface Table {
  title: string
  ask: typeof queryWorkLabelTable
  /** The query's field for the tab: "1" for the first, "0" for the second. */
  flag?: TableFlag
  tabs?: string[]
  columns: Column<TableRow>[]
}

const person: Column<TableRow>[] = [
  { label: '大客户经理', prop: 'accountName' },
  { label: '分公司', prop: 'companyName', minWidth: 170 },
]

const visitColumns = (label: string, flag: TableFlag): Column<TableRow>[] => [
  ...person,
  { label: '客户', prop: 'customerName', minWidth: 220 },
  { label, prop: flag },
  { label: '拜访方式', prop: 'visitTypeName', minWidth: 120 },
  { label: '拜访目的', prop: 'goal', minWidth: 220 },
]

const dayColumns: Column<TableRow>[] = [
  ...person,
  { label: '首次打卡', prop: 'startTime' },
  { label: '末次打卡', prop: 'endTime' },
  { label: '工作标签', prop: 'label', minWidth: 120 },
]

/** The tables behind the charts of the visit report. */
export const tables: Record<PageType, Table> = {
  targetCustomer: {
    title: '目标客户拜访',
    ask: queryVisitTargetTable,
    flag: 'targetCustomerFlag',
    tabs: ['拜访目标客户', '拜访非目标客户'],
    columns: visitColumns('目标客户', 'targetCustomerFlag'),
  },
  attendanceQualified: {
    title: '考勤合格明细',
    ask: queryAttendanceTable,
    flag: 'attendanceFlag',
    tabs: ['合格', '不合格'],
    columns: [...dayColumns, { label: '是否合格', prop: 'attendanceFlag' }],
  },
  targetAchieved: {
    title: '目标达成明细',
    ask: queryVisitResultTable,
    flag: 'goalFlag',
    tabs: ['目的达成', '目的未达成'],
    columns: visitColumns('目的达成', 'goalFlag'),
  },
  visitHarvest: {
    title: '拜访收获明细',
    ask: queryVisitResultTable,
    flag: 'harvestFlag',
    tabs: ['有收获', '无收获'],
    columns: visitColumns('有收获', 'harvestFlag'),
  },
  workTag: { title: '工作标签明细', ask: queryWorkLabelTable, columns: dayColumns },
}

/** The pies, by the texts of their buttons. The first slice opens the first tab of the table, and so on. */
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
