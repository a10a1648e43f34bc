import { consultants, storeManagers, storeStaff } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/digitalMarketing/clue', {
  'myClues/index': {
    title: '我的线索',
    view: () => import('./myClues/index.vue'),
    query: query<{ type?: string }>(),
    menu: { code: 'h5:cm:xiansuo', audience: consultants, icon: 'contact-round', tone: 'blue' },
  },
  'myClues/detail': {
    title: '线索详情',
    view: () => import('./myClues/detail.vue'),
    query: query<{ id: string; ismanager?: string; isfour?: string }>(),
  },
  'myClues/addFollowUp/index': {
    title: '新增跟进',
    view: () => import('./myClues/addFollowUp/index.vue'),
    query: query<{ id: string }>(),
  },
  'myClues/components/addNotes': {
    title: '添加备注',
    view: () => import('./myClues/components/addNotes.vue'),
    query: query<{ id: string }>(),
  },
  'myClues/clustomerQuestions/clustomerQuestions': {
    title: '客户问题',
    view: () => import('./myClues/clustomerQuestions/clustomerQuestions.vue'),
  },
  'todayClue/index': {
    title: '今日线索',
    view: () => import('./todayClue/index.vue'),
    menu: { code: 'jf:crm:app:today-clues', audience: storeStaff, icon: 'calendar-clock', tone: 'amber' },
  },
  'privateSea/index': {
    title: '线索私海',
    view: () => import('./privateSea/index.vue'),
    menu: { code: 'jf:crm:app:private-sea', audience: storeStaff, icon: 'waves', tone: 'teal' },
  },
  'temporaryFailure/index': {
    title: '暂败私海',
    view: () => import('./temporaryFailure/index.vue'),
    menu: { code: 'jf:crm:app:failed-clues', audience: storeStaff, icon: 'archive-restore', tone: 'grey' },
  },
  'myReferrals/index': {
    title: '我的转推',
    view: () => import('./myReferrals/index.vue'),
    menu: { code: 'jf:crm:app:my-referrals', audience: consultants, icon: 'forward', tone: 'green' },
  },
  'storeReferrals/index': {
    title: '门店转推',
    view: () => import('./storeReferrals/index.vue'),
    menu: { code: 'jf:crm:app:store-referrals', audience: storeManagers, icon: 'store', tone: 'green' },
  },
  'visit/myVisit/myVisit': {
    title: '我的回访',
    view: () => import('./visit/myVisit/myVisit.vue'),
    query: query<{ type?: string }>(),
    menu: [
      {
        code: 'jf:crm:app:my-revisits',
        audience: consultants,
        icon: 'phone-outgoing',
        tone: 'blue',
        query: { type: 1 },
      },
      {
        code: 'jf:crm:app:store-revisits',
        audience: storeManagers,
        icon: 'phone-call',
        tone: 'teal',
        name: '回访私海',
        query: { type: 0 },
      },
    ],
  },
  'visit/myVisit/info': {
    title: '回访详情',
    view: () => import('./visit/myVisit/info.vue'),
    query: query<{ clueId: string; visitType?: string; isEdit?: string }>(),
  },
  'visit/addVisit': {
    title: '首次回访',
    view: () => import('./visit/addVisit.vue'),
    query: query<{ id: string; visitType?: string }>(),
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
