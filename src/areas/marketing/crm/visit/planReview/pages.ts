/*
 * Registers the three plan review pages under one path, each view behind a dynamic import, and
 * adds their addresses to the types of the runtime's page module; only the list has a menu entry,
 * for salesForce.
 */
import { salesForce } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/visit/planReview', {
  details: {
    title: '计划复盘',
    view: () => import('./details.vue'),
    query: query<{ visitPlanId?: string; visitMonth?: string }>(),
  },
  edit: {
    title: '计划复盘',
    view: () => import('./edit.vue'),
    query: query<{ visitPlanId?: string; visitMonth?: string }>(),
  },
  list: {
    title: '拜访计划复盘',
    view: () => import('./list.vue'),
    menu: { code: 'salesPlanReviews', audience: salesForce, icon: 'clipboard-check', tone: 'violet' },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
