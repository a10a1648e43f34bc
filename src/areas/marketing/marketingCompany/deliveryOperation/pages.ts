import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/marketingCompany/deliveryOperation', {
  detail: { title: '权证签收单图片详情', query: query<{ vin?: string; id?: string }>() },
  noDelivery: { title: '暂不发车', query: query<{ vin?: string }>() },
  reuploadReceiptForm: { title: '重新上传权证签收单' },
  sentCarsDetails: { title: '发运发车详情', query: query<{ vin?: string }>() },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
