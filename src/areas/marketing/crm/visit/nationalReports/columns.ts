import type { ReportFigure } from '@/api/marketing/nationalReports'
import type { Tone } from '@/runtime/pages'

// The columns and figures of the report, in their order.

export interface Column<Row> {
  label: string
  prop: keyof Row & string
  /** In 750ths of the screen's width. */
  minWidth?: number
}

export interface FigureEntry {
  subTitle: string
  /** The field, or two of them with a "/" in between. */
  numKey: ReportFigure | [ReportFigure, ReportFigure]
  unit?: '万' | '%'
  type?: 'large'
  background?: Tone
}

export const overViewList = [
  { subTitle: '出勤/销售人数', numKey: ['workManagerNum', 'totalManagerNum'], page: 'sales' },
  { subTitle: '本月回款', numKey: 'monthRepayment', unit: '万', page: 'loanDetail' },
  { subTitle: '本月目标客户', numKey: 'monthTargetCustomerNum', page: 'planDetail' },
  { subTitle: '本月计划销售', numKey: 'monthTargetCarNum', page: 'saleDetail' },
  { subTitle: '本月签订', numKey: 'monthSignCarNum', page: 'signDetail' },
  { subTitle: '本月/本年发货', numKey: ['monthFinishCarNum', 'yearFinishCarNum'], page: 'deliverDetail' },
] as const satisfies (FigureEntry & { page: string })[]

export const customerOverviewList: FigureEntry[] = [
  { subTitle: '客户总数', numKey: 'totalCustomerNum', background: 'blue' },
  { subTitle: '百大客户', numKey: 'bigCustomerNum', background: 'violet' },
  { subTitle: '本月新购', numKey: 'newPurchaseCustomerNum', background: 'green' },
  { subTitle: '本月复购', numKey: 'repurchaseCustomerNum', background: 'amber', type: 'large' },
  { subTitle: '本月反转(V类)', numKey: 'typeVCustomerNum', background: 'red', type: 'large' },
]

export const notWorkDayVisitOverviewList: FigureEntry[] = [
  { subTitle: '拜访目标客户', numKey: 'todayVisitTargetCustomerNum' },
  { subTitle: '拜访非目标客户', numKey: 'todayVisitOtherCustomerNum' },
  { subTitle: '目标客户占比', numKey: 'todayVisitTargetCustomerRatio', unit: '%' },
]

export const todayVisitOverviewList: FigureEntry[] = [
  { subTitle: '考勤合格', numKey: 'todayAttendanceSuccess' },
  { subTitle: '考勤不合格', numKey: 'todayAttendanceFail' },
  { subTitle: '考勤合格率', numKey: 'attendanceSuccessRatio', unit: '%' },
  ...notWorkDayVisitOverviewList,
]

export const customerOverviewTable = [
  { label: '等级', prop: 'level' },
  { label: 'A类', prop: 'A' },
  { label: 'V类', prop: 'V' },
  { label: 'P类', prop: 'P' },
  { label: '合计', prop: 'total' },
] as const

export const tableColumnDept = [
  { label: '排名', prop: 'rank', minWidth: 60 },
  { label: '分公司', prop: 'companyName', minWidth: 170 },
  { label: '目标台数', prop: 'targetNum' },
  { label: '签订台数', prop: 'signNum' },
  { label: '发货台数', prop: 'orderNum' },
  { label: '发货金额', prop: 'orderMoney', minWidth: 180 },
  { label: '拜访得分', prop: 'visitScore' },
] as const
