/*
 * Declares the pages of the briefing area under one base address. Three of them have a menu entry
 * for an audience of their own, while the attendance board and the trend have none and describe
 * the query they take.
 */
import { branchHeads, provinceManagers, salesAdministrators } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/briefing', {
  allBriefing: {
    title: '营销公司简报',
    // The import sits in a function, so the page's code is loaded only when the view is asked for.
    view: () => import('./allBriefing.vue'),
    menu: { code: 'marketingAllBriefing', audience: salesAdministrators, icon: 'newspaper', tone: 'blue' },
  },
  companyBriefing: {
    title: '分公司简报',
    view: () => import('./companyBriefing.vue'),
    menu: { code: 'marketingCompanyBriefing', audience: branchHeads, icon: 'newspaper', tone: 'teal' },
  },
  info: {
    title: '考勤看板',
    view: () => import('./info.vue'),
    query: query<{
      /**
       * Every field is optional text, the ids and the disabled flags too, so a reader has to
       * convert them.
       */
      queryDate?: string
      companyId?: string
      deptId?: string
      companyDisabled?: string
      provinceDisabled?: string
    }>(),
  },
  provinceBriefing: {
    title: '省级大区简报',
    view: () => import('./provinceBriefing.vue'),
    menu: {
      code: 'marketingProvinceBriefing',
      audience: provinceManagers,
      icon: 'newspaper',
      tone: 'violet',
    },
  },
  trend: {
    title: '简报趋势',
    view: () => import('./trend.vue'),
    query: query<{ page?: string; endDateStr?: string; companyId?: string; provinceId?: string }>(),
  },
})
export default pages

/**
 * Merges these addresses into the shared interface, so their types follow the definitions above.
 */
declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
