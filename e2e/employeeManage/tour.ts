/*
 * Sets up one tour per page folder, each from a path prefix, a cast member who opens the pages,
 * and a table of page names with their queries. A query is either a fixed object or a function
 * that gets an `ask` and looks up a current id in the backend. Such lookups take the first record
 * of a list, so the demo data must hold at least one that fits each filter. The service advisor
 * opens every folder but the profile, which the engineer opens.
 */
import type { Ask } from '@e2e/support/backend'
import { tour } from '@e2e/tour/examples'
import {
  getCompensateCardList,
  getCustomerSoundList,
  getWorkMatterList,
  initCalendar,
} from '@/api/serviceStation/employeeManage'
import { getMyCustomerList, getMyVisitList, queryVisitPlanList } from '@/api/serviceStation/visitPlan'
import { cast, orgs } from '@server/core/cast'
import { demoOrderId } from '@server/serviceStation/serviceOrder/cast'

const lin = cast.serviceAdvisor
/**
 * Two rows are plenty, since the queries read only `list[0]`.
 */
const first = { pageNum: 1, pageSize: 2 }

/**
 * Matters are listed by calendar, so the id of the calendar of 2026-12-15 has to be fetched first.
 * A day without matters would make `[0]` undefined and the query would throw.
 */
async function aMatter(ask: Ask) {
  const { id } = await ask(initCalendar, { createDate: '2026-12-15' })
  return { id: (await ask(getWorkMatterList, { calendarId: id! }))[0].id }
}
const aVoice = async (ask: Ask) => ({ workId: (await ask(getCustomerSoundList, first)).list[0].workId })

export const days = tour('/serviceStation/employeeManage', lin, {
  'workMatter/addWorkMatter': { query: aMatter },
  'workMatter/addWokMatterNoClock': { query: aMatter },
  'workMatter/workMatterDetail': { query: aMatter },
  'workMatter/icsFilling': { query: { customerName: '恒远物流有限公司', visitName: '张建军' } },
  'workMatter/icsDetail': { query: aVoice },
  'workMatter/icsProcessProgress': { query: aVoice },
  'attendance/makeUpCard': { query: { type: 'MATTER', typeName: '客户拜访', date: '2026-12-15' } },
  'attendance/makeUpCardDetail': {
    query: async ask => ({ id: (await ask(getCompensateCardList, first)).list[0].id }),
  },
})

export const customers = tour('/serviceStation/myCustomer', lin, {
  detail: {
    query: async ask => ({ id: (await ask(getMyCustomerList, { typeCode: 3, ...first })).list[0].id }),
  },
})
export const plans = tour('/serviceStation/visitPlan', lin, {
  detail: {
    // The page gets the same status 4 that the list was filtered by, so that the query and the
    // record agree.
    query: async ask => ({
      id: (await ask(queryVisitPlanList, { status: 4, ...first })).list[0].id,
      status: 4,
      visitMonth: '2026-10',
    }),
  },
})
export const tasks = tour('/serviceStation/myVisit', lin, {
  detail: { query: async ask => ({ id: (await ask(getMyVisitList, { status: 3, ...first })).list[0].id }) },
})
export const profile = tour('/serviceStation/serviceProfile', cast.engineer, {
  table: { query: { type: 'time', month: '2026-12', isShop: 'true' } },
})
export const referral = tour('/serviceStation/miniInfo', lin)

/**
 * The pages below take this one id under three names: `subFranchiseeId`, `stationId` and plain
 * `id`.
 */
const subFranchiseeId = orgs.dealer.id
export const stations = tour('/serviceStation/station', lin, {
  detail: { query: { subFranchiseeId, workerOrderType: 'OUT_REPAIR' } },
})
export const picker = tour('/serviceStation/serviceStand', lin, {
  detail: { query: { subFranchiseeId, typeUrl: 2 } },
  evaluate: { query: { id: demoOrderId('toEvaluate') } },
  evaluateList: { query: { stationId: subFranchiseeId } },
})
export const links = tour('/servicePage/pages', lin, {
  'order/detail': { query: { id: demoOrderId('paid') }, leaves: true },
  'serviceStation/detail': { query: { id: subFranchiseeId }, leaves: true },
})
