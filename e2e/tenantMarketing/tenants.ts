import { tenantBook, tenantVisitApi } from '@/api/tenantMarketing/crm'
import type { Ask } from '@e2e/support'

export const first = { pageNum: 1, pageSize: 1 }

export const customerNamed = async (ask: Ask, nameOrPhone: string) =>
  (await ask(tenantBook.getCustomerList, { ...first, nameOrPhone })).list[0]

/** The demo's offline visit that is under way, to a customer without a demand. */
export const visitUnderWay = async (ask: Ask) =>
  (await ask(tenantVisitApi.visitList, { ...first, status: 2, nameOrPhone: '绍兴安途' })).data.list[0]
