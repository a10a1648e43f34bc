import { deliveryStaff } from '@/api/marketing/deliveryOperation'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/futureMade/inspectionReport', {
  index: {
    title: '预警提醒巡检报告单',
    view: () => import('./index.vue'),
    menu: {
      code: 'warningReport',
      audience: deliveryStaff,
      icon: 'triangle-alert',
      tone: 'red',
      name: '巡检报告',
    },
    query: query<{ currDate?: string }>(),
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
