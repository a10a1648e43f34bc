import { salesForce } from '@/api/audience'
import { definePages } from '@/runtime/pages'

const pages = definePages('/marketing/crm/qa', {
  index: {
    title: '百问百答12',
    view: () => import('./index.vue'),
    menu: {
      code: 'salesQuestions',
      audience: salesForce,
      icon: 'message-circle-question-mark',
      tone: 'teal',
      name: '百问百答',
    },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
