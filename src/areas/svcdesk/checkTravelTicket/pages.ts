import { definePages, query } from '@/runtime/pages'

const pages = definePages('/svcdesk/checkTravelTicket', {
  appointmentDetail: { title: '检票入园', query: query<{ visitTime?: string }>() },
  index: { title: '检票入园' },
  scanAppointmentDetail: {
    title: '检票入园',
    query: query<{ manual?: string; id?: string; currentVisitCode?: string }>(),
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
