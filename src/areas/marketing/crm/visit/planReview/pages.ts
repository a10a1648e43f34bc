import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/visit/planReview', {
  details: { title: '计划复盘', query: query<{ visitPlanId?: string; visitMonth?: string }>() },
  edit: { title: '计划复盘', query: query<{ visitPlanId?: string; visitMonth?: string }>() },
  list: { title: '拜访计划复盘' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
