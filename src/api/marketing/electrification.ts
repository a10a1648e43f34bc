import { get, post, type Page, type Paging } from '@/api/operation'
import type { Check } from '@/utils/checks'
import type { CodeOf } from '@/utils/codes'
import { isEmpty } from '@/utils/form'

// How customers' fleets of electric trucks run, and what a manager has to decide about them.

/** Stands for the whole country in the list of areas. */
export const wholeCountry = 1
/** Requests for the whole country leave the branch empty. */
export const branchToSend = (id: number) => (id === wholeCountry ? '' : id)

/** `subCompanyId` is a branch; without one, it is all that the user may see. */
export interface FleetArea {
  subCompanyId?: number | string
  provinceDeptId?: number | string
}
export type FleetDay = FleetArea & { date: string }
export type FleetWeek = FleetArea & { startDate: string; endDate: string }
/** The figures of some trucks over some days. Each `…Change` is in percent, against as many days before. */
export interface FleetFigures {
  vehicleTotal: number
  /** @extra How many of them have run, before their total. */
  operateVehicleCount?: number
  regionAttendanceRate: number
  regionAttendanceRateChange: number
  offlineVehicleCount: number
  offlineVehicleCountChange: number
  dailyTotalMileage: number
  dailyTotalMileageChange: number
  avgVehicleMileage: number
  avgVehicleMileageChange: number
  avgConsume: number
  avgConsumeChange: number
}
export type FleetDailyRow = FleetFigures & { fleetId: number; fleetName: string }
/** One of a day's best or worst fleets. */
export type NotableFleet = FleetDailyRow & { vehicleCount: number }
export type AreaFigures = FleetFigures & { fleetCount: number }

/** A branch, or one of its provinces. */
export interface AreaRankingRow {
  subCompanyName: string
  provinceName: string
  operateRate: number
  attendanceRate: number
  vehicleAvgMileage: number
  offlineRate: number
  avePowerConsumption: number
  /** The change of the figure that the rows are ranked by. */
  changeRate: number
  fleetOperateCount: number
  fleetNoOperateCount: number
  vehicleAttendanceCount: number
  vehicleNoAttendanceCount: number
  inlineCount: number
  offlineCount: number
}

export interface WeeklyFleetRow {
  fleetId: number
  fleetName: string
  vehicleCount: number
  attendanceRate: number
  attendanceRateChange: number
  avgTotalMileage: number
  avgTotalMileageChange: number
  avgConsume: number
  avgConsumeChange: number
  feedback?: {
    fleetName: string
    feedbackUserName: string
    painSpotContent: string
    needsAndBlockagesContent: string
    list: { content: string }[]
  }
}

export interface OfflineTruck {
  vin: string
  plate: string
  lastValidLocationTime: string
}
export interface OfflineFleetRow {
  id: number
  fleetName: string
  provinceValue: string
  cityValue: string
  offlineVehicleCount: number
  fleetVehicleCount: number
  detail: OfflineTruck[]
}

export interface SalesArea {
  subCompanyId: number
  subCompanyName: string
}
export type FleetRank = 'todayMileageRank' | 'avgConsumeRank' | 'regionAttendanceRank'

const root = 'api/electric/v1'
const business = `${root}/fleet-business`

/** The user's branches. Who has several gets the whole country first. */
export const getAreaData = get<void, SalesArea[]>(`${root}/sales4s-area/read-market-area-simple`)

/** @open the parameters and the answer */
export const getDailyOperation = get<FleetDay, AreaFigures>(`${business}/fleet-business-daily-report`)
// The areas, ranked by one figure each: the share of fleets that operate, that of trucks on the road, and so on
/** @open the parameters and the answer */
export const getDailyOperate = get<FleetDay, AreaRankingRow[]>(`${business}/area-bussiness-fleet`)
/** @open the parameters and the answer */
export const getDailyRate = get<FleetDay, AreaRankingRow[]>(`${business}/daily-attendance-rate`)
/** @open the parameters and the answer */
export const getDailyMileage = get<FleetDay, AreaRankingRow[]>(`${business}/avg-mileage`)
/** @open the parameters and the answer */
export const getDailyOffline = get<FleetDay, AreaRankingRow[]>(`${business}/offlint-vehicle`)
/** @open the parameters and the answer */
export const getDailyConsume = get<FleetDay, AreaRankingRow[]>(`${business}/avg-power-consumption`)

/** @open the parameters and the answer */
export const getDailyHighFleetList = get<FleetDay, NotableFleet[]>(`${business}/high-light-fleet-daily`)
/** @open the parameters and the answer */
export const getDailyLowFleetList = get<FleetDay, NotableFleet[]>(`${business}/abnormal-fleet-daily`)
/** Each `FleetRank` sorts the list: 1 rising, -1 falling, empty not at all. */
export const getFleetList = get<
  FleetDay & Paging & { fleetName?: string } & Partial<Record<FleetRank, number | string>>,
  Page<FleetDailyRow>
>(`${business}/fleet-daily-report`)

type OfFleet = { date: string; fleetId: number | string; vinOrPlate?: string }
export const getFleetDailyReport = get<OfFleet, FleetDailyRow>(`${business}/fleet-single-daily-report`)
export const getFleetOfflineList = get<OfFleet, OfflineTruck[] | undefined>(
  `${business}/fleet-offline-vehicle`,
)
/** The trucks that use too much energy. */
export const getFleetAbnormalList = get<
  OfFleet,
  { vin: string; plate: string; avgFuel: number }[] | undefined
>(`${business}/abnormal-truck`)

/** @open the parameters and the answer */
export const getWeeklyOperation = get<FleetWeek, AreaFigures>(`${business}/fleet-business-weekly-report`)
/** @open the parameters */
export const getWeeklyHigh = get<FleetWeek, WeeklyFleetRow[]>(`${business}/highlight-fleet`)
/** @open the parameters */
export const getWeeklyLow = get<FleetWeek, WeeklyFleetRow[]>(`${business}/abnormal-fleet`)
// The fleets that have given feedback: about their operation, and about the service
/** @open the parameters */
export const getWeeklyMarket = get<FleetWeek, WeeklyFleetRow[]>(`${business}/operating-feedback`)
/** @open the parameters */
export const getWeeklyService = get<FleetWeek, WeeklyFleetRow[]>(`${business}/service-feedback`)
export const getOfflineList = get<FleetWeek, OfflineFleetRow[] | undefined>(
  `${business}/offline-vehicle-detail`,
)

// Overloads

type Period = { startDay: string; endDay: string }
/** Overloaded trucks: all, and those of the standard, the composite and the strong version. */
export interface OverloadCounts {
  totalNum: number
  standardNum: number
  complexNum: number
  superNum: number
}
export interface OverloadedTrip {
  vin: string
  truckModelName: string
  tripStartTime: string
  tripEndTime: string
  /** The load and the overload are estimates, in tonnes. */
  preLoad: number
  preOverload: number
  /** How often the truck was overloaded this month. */
  overloadNum: number
}

/** Counts the overloaded trucks of a period, and the fleets that have any. @open the parameters and the answer */
export const getFleetOverLoad = get<
  Period,
  OverloadCounts & { totalFleetNum: number; totalVehicleNum: number }
>(`${root}/truck-load/fleet-overload-statistics`)
/** @open the parameters and the answer */
export const getOverLoadList = get<
  Period & Paging & { fleetName?: string },
  Page<OverloadCounts & { fleetId: number; fleetName: string }>
>(`${root}/truck-load/all-fleet-overload-report`)
export const getOverLoadDetail = get<
  Period & Paging & { fleetId: number | string; vin?: string },
  Page<OverloadedTrip>
>(`${root}/truck-load/overload-report`)

// Approvals. Their links hold two secrets: the case's, and the manager's own, `auditor`. The decisions are GETs.

const open = { login: false }
const decision = { ...open, repeatable: true } as const

/** Somebody asks to be the sales or the service manager of a fleet. */
export interface FleetServiceApply {
  applyUserName: string
  applyUserPhone: string
  applyUserAccount: string
  fleetName: string
  type: string
  createTime: string
  /** "UNAUDITED" until it is decided. */
  status: string
  auditAdvice?: string
}

/** A truck's maintenance, as the manager of its fleet reports it. */
export interface MaintainRecord {
  plate: string
  vin: string
  fleetName: string
  /** 1: the first maintenance. Any other is a periodic one. */
  maintainProject: number
  maintainTime: string
  totalMileage: number
  maintainLocation: string
  detail: string[]
  detailRemark: string
  /** Addresses, as JSON. */
  photo: string
  creatorName: string
  creatorPhone: string
  createTime: string
  status: number
}

export const getFleetServiceApply = get<{ code: string }, FleetServiceApply>(
  `${root}/fleet-service-apply/query`,
  open,
)
export const auditFleetServiceApply = get<{
  code: string
  auditor: string
  auditResult: boolean
  advice?: string
}>(`${root}/fleet-service-apply/audit`, decision)
export const getFleetMaintainApply = get<{ id: string }, MaintainRecord>(
  `${root}/maintainRecord/detail`,
  open,
)

export const maintainStates = { waiting: 0, passed: 1, turnedDown: 2 } as const
export type MaintainVerdict = Exclude<CodeOf<typeof maintainStates>, typeof maintainStates.waiting>
export const auditFleetMaintainApply = get<{ id: string; auditor: string; status: MaintainVerdict }>(
  `${root}/maintainRecord/audit`,
  decision,
)

// Battery faults

/** A fault that somebody has to look into, and what he found. */
export interface PreOrder {
  orderDetail: {
    fault_type: string
    create_time: string
    orderStatus: string
    vin: string
    plate: string
    fleetName: string
    soc: number
    maxTemperature: number
    voltageGap: number
  }
  handleDetail?: {
    handleResult?: string
    remark?: string
    /** @extra Who has handled it. */
    handleUserName?: string
  }
}

const chargeFaults = ['SOC估算误差大', 'SOC过低']
const chargeResults = ['故障属实，已通知车队', '故障不属实']
const cellFaults = ['电芯高温预警', '电芯压差异常预警', '单体一致性差', '电芯离群报警']
export const needsServiceOrder = '故障属实，去生成服务工单'
const cellResults = [needsServiceOrder, '故障属实，持续观察', '故障不属实']

/** The results that handling a fault can have, and the hours that it may take. */
export function handlingOf(fault: string) {
  const results = cellFaults.includes(fault) ? cellResults : chargeResults
  return {
    results,
    preselected: [...chargeFaults, ...cellFaults].includes(fault) ? results[0] : '',
    hours: fault === '电芯高温预警' ? 24 : 72,
  }
}

/**
 * A fault of a truck's battery, which somebody is to handle.
 * @open the fields with the truck and its fleet
 */
export const getPreOrder = get<{ id: string }, PreOrder>(`${root}/web/algori/preOrderDetail`)
/** The fleets' server takes from the call who has handled the case. @open the texts that `handleResult` can have */
export const handlePreOrder = post<{
  id: string
  handleResult: string
  remark: string
  handleUserId?: number
  handleUserName?: string
  handleUserPhone?: string
}>(`${root}/web/algori/preOrderHandle/{id}`)

export interface Appointment {
  truckVin: string
  truckPlate: string
  contactMan: string
  contactPhone: string
  faultTypes: string[]
  faultDescription: string
}

export const appointmentChecks = ({ truckVin, contactMan, contactPhone }: Appointment): Check[] => [
  [isEmpty(truckVin), '请输入车架号'],
  [isEmpty(contactMan), '请输入预约人姓名'],
  [!/^1\d{10}$/.test(contactPhone), '请输入联系电话'],
]
/** Asks for the repair of a customer's truck. @open the whole operation, with the kinds of faults */
export const submitAppointment = post<Appointment>('api/electric/app/v1/submitAppointment')
