import { allOf, keepersOfEarlierRecords, type Audience } from '@/api/audience'
import { demoCustomerId } from '@/api/earlierCustomers'
import { query, type Menu } from '@/runtime/pages'

/** Titles and queries of the customer pages, the same in each market. */
export const customerPages = {
  list: {
    title: '客户',
    query: query<{ onclikItem?: string; urlType?: string; changeFale?: string; customerCate?: string }>(),
  },
  detail: {
    title: '客户详情',
    query: query<{ customId: string; customerCate?: string; regionalCustomer?: string; from?: string }>(),
  },
  locationMap: { title: '选择公司位置', query: query<{ latitude?: string; longitude?: string }>() },
  riskProfile: {
    title: '初画像信息确认页',
    query: query<{
      localCustId?: string
      custType?: string
      phoneNum?: string
      customerCompanyName?: string
    }>(),
  },
  earlierDetail: {
    title: '客户详情',
    query: query<{ id?: string; navIndex?: string; visitId?: string }>(),
  },
}

/** Returns the pages of earlier versions of the app, with their tiles on the workbench. */
export function earlierPages(market: 'sales' | 'international', audience: Audience) {
  const tile = (code: string, name: string, icon: string, query?: Menu['query']): Menu => ({
    code: `${market}${code}`,
    name,
    icon,
    audience: query ? allOf(audience, keepersOfEarlierRecords) : audience,
    tone: 'grey',
    query,
  })
  const { earlierDetail } = customerPages
  const demo = { id: demoCustomerId }
  return {
    create: { title: '新增客户', menu: tile('EarlierCreate', '旧版建客户', 'user-plus') },
    newCreate: { title: '新增客户', menu: tile('EarlierNewCreate', '旧版建公司', 'house-plus') },
    detail: { ...earlierDetail, menu: tile('EarlierDetail', '旧版客户', 'book-user', demo) },
    newDetail: { ...earlierDetail, menu: tile('SalesStages', '销售阶段', 'milestone', demo) },
  }
}
