import { branchHeads, salesForce } from '@/api/audience'
import { deleteTaskCode } from '@/api/marketing/insurance'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/insurance', {
  add: { title: '保险登记', view: () => import('./add.vue'), query: query<{ id?: string }>() },
  index: {
    title: '北斗数据上传任务',
    view: () => import('./index.vue'),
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
    view: () => import('./upload.vue'),
    query: query<{ id?: string; type?: string; formType?: string; vinList?: string }>(),
  },
  uploadNew2: {
    title: '上传北斗数据',
    view: () => import('./uploadNew2.vue'),
    query: query<{ id?: string; type?: string; formType?: string }>(),
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
