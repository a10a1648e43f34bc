import { confirmsSigns, signConfirmers } from '@/api/marketing/deliveryOperation'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/marketingCompany/signList', {
  index: { title: '签收列表', permissions: { [confirmsSigns]: signConfirmers } },
  indexOther: { title: '签收列表' },
  signConfirm: { title: '电卡签收', query: query<{ id?: string; vin?: string }>() },
  truckCheck: { title: '实车点检', query: query<{ vinList?: string }>() },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
