/*
 * Declares the order confirmation page with its menu entry and permission, both for factory
 * service. It also adds the page to the shared address types and gives the app's event list an
 * `orderConfirmation` event.
 */
import { factoryService } from '@/api/audience'
import { confirmCode } from '@/api/serviceStation/orderConfirmation'
import { definePages, query } from '@/runtime/pages'

declare module '@/runtime/emitter' {
  // Merges into the emitter's own interface, so the payload of this event is typed as a string.
  interface AppEvents {
    /** The order number that was entered on the search page. */
    orderConfirmation: string
  }
}

const pages = definePages('/serviceStation/orderConfirmation', {
  index: {
    title: '工单确认',
    view: () => import('./index.vue'),
    query: query<{ typeCode?: string; orderNo?: string }>(),
    menu: {
      code: '4s:app:orderConfirmation',
      audience: factoryService,
      icon: 'map-pin-check',
      tone: 'green',
    },
    permissions: { [confirmCode]: factoryService },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
