import { definePages, query } from '@/runtime/pages'

const pages = definePages('/digitalMarketing/clue', {
  'myClues/addFollowUp/index': { title: '新增跟进', query: query<{ id?: string }>() },
  'myClues/clustomerQuestions/clustomerQuestions': { title: '客户问题' },
  'myClues/components/addNotes': { title: '备注', query: query<{ id?: string }>() },
  'myClues/detail': {
    title: '线索详情',
    query: query<{ id?: string; ismanager?: string; isfour?: string }>(),
  },
  'myClues/index': { title: '我的线索', query: query<{ type?: string }>() },
  'myReferrals/index': { title: '我的转推' },
  'privateSea/index': { title: '线索私海' },
  'storeReferrals/index': { title: '门店转推' },
  'temporaryFailure/index': { title: '暂败私海' },
  'todayClue/index': { title: '今日线索' },
  'visit/addVisit': { title: '首次回访', query: query<{ id?: string; visitType?: string }>() },
  'visit/myVisit/info': {
    title: '回访详情',
    query: query<{ clueId?: string; visitType?: string; isEdit?: string }>(),
  },
  'visit/myVisit/myVisit': { title: '我的回访', query: query<{ type?: string }>() },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
