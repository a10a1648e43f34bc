import type { ServiceEngineer } from '@/api/marketing/salesOrganisation'
import { ok200, post, type Page, type Paging } from '@/api/operation'

/** The engineers of all directly served stations, to whom a tool can be handed over. */
export const queryEngineerList = post<Paging & { userName?: string }, Page<ServiceEngineer>>(
  'api/tcustomer/app/v1/queryEngineerList',
  ok200,
)
