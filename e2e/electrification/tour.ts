/*
 * Gives the page tour a query for each electrification page that can't open without one. Approvals
 * and orders take theirs from sent links, the others from a week of days and a fleet.
 */
import dayjs from 'dayjs'
import { getOverLoadList } from '@/api/marketing/electrification'
import { cast, today, type Ask } from '@e2e/support'
import { tour } from '@e2e/tour/examples'
import { linkTo } from './links'

/**
 * Seven days ending yesterday: if today were 2026-12-10, they would run from 2026-12-03 to
 * 2026-12-09.
 */
const [startDay, endDay] = [7, 1].map(days => dayjs(today).subtract(days, 'day').format('YYYY-MM-DD'))
/**
 * Needs at least one fleet in the overload list of those days, as the first row is destructured
 * unchecked.
 */
async function aFleet(ask: Ask) {
  const [{ fleetId, fleetName }] = (await ask(getOverLoadList, { startDay, endDay, pageNum: 1, pageSize: 1 }))
    .list
  return { fleetId, fleetName }
}

export default tour('/marketing/crm/electrification', cast.branchHead, {
  'approval/index': { query: (_, backend) => linkTo(backend, 'approval/index') },
  'approval/maintain': { query: (_, backend) => linkTo(backend, 'approval/maintain') },
  'orderProcess/index': { query: (_, backend) => linkTo(backend, 'orderProcess/index') },
  'dailyOperateData/fleetDailyReport': {
    query: async ask => ({ fleetId: (await aFleet(ask)).fleetId, date: endDay }),
  },
  'operationalData/detail': { query: { startDate: startDay, endDate: endDay, areaName: '华东分公司' } },
  'overLoad/detail': { query: async ask => ({ ...(await aFleet(ask)), startDay, endDay }) },
})
