import { definePages, query } from '@/runtime/pages'

const pages = definePages('/futureMade/inspectionReport', {
  index: { title: '预警提醒巡检报告单', query: query<{ currDate?: string }>() },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
