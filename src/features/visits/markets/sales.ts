import { salesReplacementApi, salesTodoApi, salesVisitApi } from '@/api/marketing/visits'
import { visitTypes } from '@/api/visits'
import { salesMarket } from '@/features/customerBook/markets/sales'
import type { VisitMarket } from '@/features/visits/market'
import RegionRow from '@/features/visits/rows/RegionRow.vue'
import { blankVisit, isNotDepart, isPastCorrection, phoneClock } from '@/features/visits/visitRecord'

const root = '/marketing/crm'
const pagesByVersion = { 3: 'detail/index', 2: 'detail/detail' } as const

export const salesVisits: VisitMarket = {
  book: salesMarket,
  api: salesVisitApi,
  todos: { api: salesTodoApi, root },
  replacementCards: { api: salesReplacementApi, root },
  openVisit(open, { id, version, visitType }) {
    if (visitType === visitTypes.lead)
      open(`${root}/xiansuo/visitDetails`, { visitId: id, backPageNumber: 1 })
    else open(`${root}/visit/${pagesByVersion[version as 2 | 3] ?? 'comm/newDetail'}`, { id })
  },
  openOtherPage(move, visitType) {
    const isLead = Number(visitType) === visitTypes.lead
    if (isLead) move(`${root}/xiansuo/createVisit`)
    return isLead
  },
  defaults: blankVisit,
  isLocked: isPastCorrection,
  isNotDepart,
  clock: phoneClock,
  phoneTime: phoneClock,
  regionRow: RegionRow,
  typedGoalType: visitTypes.innerWork,
  tracksPosition: true,
  checksNotice: true,
  asksForTrips: true,
  cancelsWith: 'newVisitcancel',
}
