/*
 * Declares the part intention pages with their titles, lazily loaded views and typed queries, and
 * adds their addresses to the app's page types. It also types the event that tells of a changed
 * order.
 */
import { serviceStaff } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

declare module '@/runtime/emitter' {
  interface AppEvents {
    /** An intention order has changed. */
    'part-online-list-update': void
  }
}

const pages = definePages('/serviceStation/partOnline', {
  addressList: {
    title: '收货地址',
    // The import sits in a function, so the page's code is loaded only when the function is
    // called.
    view: () => import('./addressList.vue'),
    query: query<{ id?: string; contact?: string; contactPhone?: string }>(),
  },
  createAddress: {
    title: '编辑收货地址',
    view: () => import('./createAddress.vue'),
    query: query<{ id?: string; contact?: string; contactPhone?: string }>(),
  },
  detail: {
    title: '配件意向单详情',
    view: () => import('./detail.vue'),
    query: query<{ id: string }>(),
  },
  edit: {
    title: '新建配件意向单',
    view: () => import('./edit.vue'),
    query: query<{ id?: string; copy?: string }>(),
  },
  index: {
    title: '配件意向单',
    view: () => import('./index.vue'),
    query: query<{ orderNo?: string }>(),
    menu: { code: 'partIntentions', audience: serviceStaff, icon: 'shopping-basket', tone: 'amber' },
  },
})
export default pages

/**
 * Merges these pages into the shared `Addresses` type, so a renamed page or query field shows up
 * as a type error.
 */
declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
