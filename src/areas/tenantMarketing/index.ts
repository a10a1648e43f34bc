import { defineAsyncComponent } from 'vue'

/** The month's figures, as a card of the workbench. */
export const MonthStatistics = defineAsyncComponent(() => import('./components/MonthStatistics.vue'))
