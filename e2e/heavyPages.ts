// The pages that `npm run bench` measures without a limit.
import type { APIRequestContext } from '@playwright/test'
import { cast } from '@server/core/cast'
import { salesCast } from '@server/marketing/cast'
import { demoOrderId } from '@server/serviceStation/serviceOrder/cast'
import { Backend } from './support/backend'
import { aVisit } from './visit/visits'

/** Each page has loaded once its `shown` is visible. */
export async function heavyPages(request: APIRequestContext) {
  const ask = new Backend(request).as(cast.salesperson)
  const running = await aVisit(ask, { status: 2 }, ({ version }) => version === 3)
  return [
    {
      what: 'a running visit',
      as: cast.salesperson,
      address: `/marketing/crm/visit/detail/index?id=${running.id}`,
      shown: '.action-bar',
    },
    {
      what: "a service order's completion",
      as: cast.engineer,
      address: `/serviceStation/serviceOrder/rescueImg?id=${demoOrderId('rescueRepairs')}&urlType=OUT_REPAIR`,
      shown: '.action-bar',
    },
    {
      what: "the resource map with all of a branch's markers",
      as: cast.branchHead,
      address: '/marketing/crm/customerResourceMap/index',
      shown: '.map-mark',
    },
    {
      what: 'the national report',
      as: salesCast.administrator,
      address: '/marketing/crm/visit/nationalReports/index',
      shown: ':has(td button) canvas', // the chart alone is there before the figures
    },
  ]
}
