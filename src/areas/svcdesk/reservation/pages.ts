import { anyOf, factoryService, homeStations, stations } from '@/api/audience'
import { forwardCode } from '@/api/svcdesk/reservation'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/svcdesk/reservation', {
  detail: {
    title: '预约单详情',
    view: () => import('./detail.vue'),
    query: query<{ appointmentOrderId?: string }>(),
  },
  index: {
    title: '预约单',
    view: () => import('./index.vue'),
    query: query<{ orderNo?: string }>(),
    menu: {
      code: 'svcdesk:reservation',
      audience: anyOf(stations, factoryService),
      icon: 'calendar-clock',
      tone: 'teal',
      children: { [forwardCode]: homeStations },
    },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
