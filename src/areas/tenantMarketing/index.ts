import { componentOnDemand } from '@/runtime/onDemand'

/** The month's figures, as a card of the workbench. */
export const MonthStatistics = componentOnDemand(() => import('./components/MonthStatistics.vue'))
