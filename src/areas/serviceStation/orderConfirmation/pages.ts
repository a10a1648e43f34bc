import { checkCodes } from '@/api/serviceStation/checkOrder'
import { factoryService } from '@/api/serviceStation/serviceOrder'
import { definePages } from '@/runtime/pages'

const pages = definePages('/serviceStation/orderConfirmation', {
  index: { title: '工单确认', permissions: { [checkCodes.confirmStation]: factoryService } },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
