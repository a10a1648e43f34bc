/*
 * Defines the three pages under /marketing/van, whose views load on demand; only the index has a
 * menu entry, with bodyPeople as its audience.
 */
import { bodyPeople } from '@/api/marketing/van'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/van', {
  'topManager/apply': {
    title: '上装申请',
    view: () => import('./topManager/apply.vue'),
    query: query<{ id?: string }>(),
  },
  'topManager/history': {
    title: '历史记录',
    view: () => import('./topManager/history.vue'),
    query: query<{ id?: string; flowOneId?: string; flowTwoId?: string }>(),
  },
  'topManager/index': {
    title: '上装管理',
    view: () => import('./topManager/index.vue'),
    menu: {
      code: 'truckBodies',
      audience: bodyPeople,
      icon: 'container',
      tone: 'amber',
    },
  },
})
export default pages

/**
 * Declaration merging adds these addresses to the shared interface, with types taken from the
 * definitions above.
 */
declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
