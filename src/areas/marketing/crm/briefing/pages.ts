import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/briefing', {
  allBriefing: { title: '营销公司简报' },
  companyBriefing: { title: '分公司简报' },
  info: {
    title: '考勤看板',
    query: query<{
      queryDate?: string
      companyId?: string
      deptId?: string
      companyDisabled?: string
      provinceDisabled?: string
    }>(),
  },
  provinceBriefing: { title: '省级大区简报' },
  trend: {
    title: '简报趋势',
    query: query<{ page?: string; endDateStr?: string; companyId?: string; provinceId?: string }>(),
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
