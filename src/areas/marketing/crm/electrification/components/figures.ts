/*
 * Turns a fleet's figures into labelled values with their change, for a row in a list and for a
 * summary.
 */
import type { FleetFigures } from '@/api/marketing/electrification'

export type Figure = [label: string, value?: string | number, change?: number]

/**
 * A missing change counts as 0 here, whereas the summary passes it on as it is.
 */
export const fleetRowFigures = (row: FleetFigures): Figure[] => [
  ['出勤率(%)', `${row.regionAttendanceRate || 0}%`, row.regionAttendanceRateChange ?? 0],
  ['离线车辆数', row.offlineVehicleCount, row.offlineVehicleCountChange ?? 0],
  ['日里程(km)', row.dailyTotalMileage, row.dailyTotalMileageChange ?? 0],
  ['百公里电耗(kWh)', row.avgConsume, row.avgConsumeChange ?? 0],
]

/**
 * With 12 trucks running and no total, the first value is "12/-"; a real 0 stays 0.
 */
export const summaryFigures = (all: FleetFigures, period = '日'): Figure[] => [
  ['运营数/车辆总数', [all.operateVehicleCount, all.vehicleTotal].map(count => count ?? '-').join('/')],
  [`${period}总里程(km)`, all.dailyTotalMileage, all.dailyTotalMileageChange],
  ['离线车辆', all.offlineVehicleCount, all.offlineVehicleCountChange],
  [`${period}出勤率(%)`, all.regionAttendanceRate, all.regionAttendanceRateChange],
  ['日均里程(km)', all.avgVehicleMileage, all.avgVehicleMileageChange],
  ['百公里电耗(kWh)', all.avgConsume, all.avgConsumeChange],
]
