import { branchHeads, salesForce } from '@/api/audience'
import { deleteTaskCode } from '@/api/marketing/insurance'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/insurance', {
  add: { title: '上传保险数据', query: query<{ id?: string }>() },
  index: {
    title: '北斗数据上传任务',
    menu: {
      code: 'app:crm:insurance',
      audience: salesForce,
      icon: 'satellite',
      tone: 'teal',
      name: '北斗登记',
      children: { [deleteTaskCode]: branchHeads },
    },
  },
  upload: {
    title: '上传保险数据',
    query: query<{ id?: string; type?: string; formType?: string; vinList?: string }>(),
  },
  uploadNew2: { title: '上传北斗数据', query: query<{ id?: string; type?: string; formType?: string }>() },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
