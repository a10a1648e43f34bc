import { homeStations } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/serviceStation/accidentCarManage', {
  add: { title: '添加', view: () => import('./add.vue') },
  detail: { title: '查看', view: () => import('./detail.vue'), query: query<{ id: string }>() },
  edit: { title: '编辑', view: () => import('./edit.vue'), query: query<{ id: string }>() },
  index: {
    title: '事故车管理',
    view: () => import('./index.vue'),
    menu: { code: 'accidentCarManage', audience: homeStations, icon: 'triangle-alert', tone: 'red' },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
