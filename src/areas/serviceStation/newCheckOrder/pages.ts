/*
 * Declares the pages under `/serviceStation/newCheckOrder`: one list for stations and one for the
 * factory, a selection page and two detail pages. Each view is a dynamic import, so its code is
 * fetched when the page is needed and not with this table. The type of the finished table then
 * flows into the shared `Addresses` interface.
 */
import { allOf, factoryService, homeStations, stationManagers } from '@/api/audience'
import { checkCodes, factoryCheckers } from '@/api/serviceStation/checkOrder'
import { definePages, query } from '@/runtime/pages'

/**
 * Both station permissions below share this audience, which is wider than that of the station menu
 * entry.
 */
const dispatchers = allOf(homeStations, stationManagers)

const pages = definePages('/serviceStation/newCheckOrder', {
  borrowOrderSelect: {
    title: '选择借件单',
    view: () => import('./borrowOrderSelect.vue'),
    query: query<{ nos?: string; ids?: string; storehouseId?: number | ''; viewOnly?: string }>(),
  },
  businessIndex: {
    title: '检查单',
    view: () => import('./businessIndex.vue'),
    menu: { code: '4s:app:checkTasks-station', audience: homeStations, icon: 'list-checks', tone: 'teal' },
    permissions: { [checkCodes.stationAbnormal]: dispatchers, [checkCodes.reassign]: dispatchers },
  },
  factoryIndex: {
    title: '检查单',
    view: () => import('./factoryIndex.vue'),
    query: query<{ taskCode?: string }>(),
    menu: { code: '4s:app:checkTasks-factory', audience: factoryCheckers, icon: 'list-checks', tone: 'teal' },
    permissions: {
      [checkCodes.allocate]: factoryService,
      [checkCodes.factoryAbnormal]: factoryService,
      [checkCodes.factoryDispatch]: factoryService,
      [checkCodes.withdraw]: factoryService,
      [checkCodes.dispatchToStation]: factoryService,
    },
  },
  outDetail: {
    title: '出库检查详情',
    view: () => import('./outDetail.vue'),
    query: query<{ id?: string; isButton?: string; isSubmitShow?: string }>(),
  },
  preDetail: {
    title: '交付前检查详情',
    view: () => import('./preDetail.vue'),
    query: query<{ id?: string; isButton?: string; isSubmitShow?: string }>(),
  },
})
export default pages

declare module '@/runtime/pages' {
  // It must be an interface: declarations of the same interface merge across modules, whereas a
  // second type alias of that name would be an error.
  interface Addresses extends AddressesOf<typeof pages> {}
}
