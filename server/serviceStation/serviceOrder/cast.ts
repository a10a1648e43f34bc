import { orgs } from '@server/core/cast'

// Seeds, tests and stories name demo orders by this table, so it loads nothing of the back-end.

/** The demo orders of each of the two demo stations: the type, the state, the fault, and how far the crew is. */
export const demoJobs = {
  newRescue: ['OUT_REPAIR', 'NO_DISPATCHED', '高速服务区外出救援，无法启动'],
  newRepair: ['IN_REPAIR', 'NO_DISPATCHED', '变速箱异响，到店检修'],
  rescueWaits: ['OUT_REPAIR', 'DISPATCHED', '气压不足，制动抱死', 0],
  rescueDrives: ['OUT_REPAIR', 'DISPATCHED', '高压系统报警，车辆限速', 1],
  rescueArrived: ['OUT_REPAIR', 'DISPATCHED', '冷却系统渗漏', 2],
  rescueRepairs: ['OUT_REPAIR', 'DISPATCHED', '水泵异响，水温过高', 3],
  repairWaits: ['IN_REPAIR', 'DISPATCHED', '更换前制动片', 2],
  maintenance: ['IN_MAINTENANCE', 'DISPATCHED', '两万公里保养', 3],
  upgrade: ['TECHNOLOGY_UPGRADE', 'DISPATCHED', '整车控制器程序升级', 0],
  completed: ['IN_REPAIR', 'FINISHED_IN_STATION', '空气干燥器更换', 4],
  unpaid: ['OUT_REPAIR', 'FINISHED_IN_STATION', '离合器打滑，现场更换', 4],
  paid: ['IN_MAINTENANCE', 'FINISHED', '首次保养', 4],
  inspection: ['PATROL_INSPECTION', 'DISPATCHED', '冬季巡检', 2],
  batterySwap: ['IN_REPAIR', 'DISPATCHED', '换电锁止机构卡滞', 2],
  preAcceptance: ['PRE_ACCEPTANCE', 'NO_CONFIRM', '预验收发现车门异响'],
  antirust: ['ANTIRUST', 'REFUSED', '车架局部锈蚀'],
  inspectionFault: ['PATROL_INSPECTION_ERROR', 'CANCELED', '巡检发现线束磨损'],
  toEvaluate: ['IN_REPAIR', 'NOT_EVALUATE', '制动跑偏', 4],
  abnormal: ['OUT_REPAIR', 'ABNORMAL_FINISH', '仪表黑屏', 1],
  abnormalInReview: ['OUT_REPAIR', 'ABNORMAL_FINISH_AUDIT', '无法挂挡', 1],
} as const
export type DemoJob = keyof typeof demoJobs

export const demoStations = [orgs.dealer.id, orgs.socialStation.id]

export const demoOrderId = (job: DemoJob, orgId = orgs.dealer.id) =>
  100 * (1 + demoStations.indexOf(orgId)) + Object.keys(demoJobs).indexOf(job)
