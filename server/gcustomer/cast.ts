import { demoOrganisations, demoPeople, orgs } from '@server/core/cast'

export const { internationalCompany } = demoOrganisations({
  internationalCompany: { id: 210, name: 'Korvel国际营销公司', type: 'KORVEL_FACTORY', categories: [[140]] },
})

const abroad = (position: string, ...roles: string[]) => ({
  org: internationalCompany,
  position,
  roles: ['internationalSales', ...roles],
})

export const internationalCast = demoPeople({
  representative: {
    id: 2100,
    name: '顾远航',
    tryOut: 'selling abroad: international customers, visits, plans, export prices',
    jobs: [abroad('海外营销代表', 'earlierRecords')],
  },
  colleague: { id: 2101, name: '苏晴', jobs: [abroad('海外营销代表')] },
  otherRegion: { id: 2102, name: '马赛', jobs: [abroad('海外营销代表')] },
  manager: {
    id: 2103,
    name: '程思远',
    tryOut: 'managing the international sales: allocating customers, approvals',
    jobs: [abroad('海外营销经理')],
  },
  director: {
    id: 2104,
    name: '韦国平',
    tryOut:
      'two customer books: the international one, and that of the sales company in the second organisation',
    jobs: [abroad('国际业务总监'), { org: orgs.factory, position: '销售代表' }],
  },
})
