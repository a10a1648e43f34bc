import { factoryService } from '@/api/audience'
import { gateCode } from '@/api/svcdesk/travel'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/svcdesk/checkTravelTicket', {
  appointmentDetail: {
    title: '检票入园',
    view: () => import('./appointmentDetail.vue'),
    query: query<{ visitTime?: string }>(),
  },
  index: {
    title: '检票入园',
    view: () => import('./index.vue'),
    menu: { code: gateCode, audience: factoryService, icon: 'ticket-check', tone: 'violet' },
  },
  scanAppointmentDetail: {
    title: '检票入园',
    view: () => import('./scanAppointmentDetail.vue'),
    query: query<{ manual?: string; id?: string; currentVisitCode?: string }>(),
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
