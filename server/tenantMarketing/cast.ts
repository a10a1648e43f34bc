import { demoOrganisations, demoPeople, orgs } from '@server/core/cast'

export const { industrialPark } = demoOrganisations({
  industrialPark: { id: 220, name: 'Korvel产业园运营公司', type: 'KORVEL_FACTORY', categories: [[144]] },
})

const leasing = (position: string, ...roles: string[]) => ({
  org: industrialPark,
  position,
  roles: ['leasing', ...roles],
})

export const tenantCast = demoPeople({
  officer: {
    id: 2200,
    name: '沈嘉禾',
    tryOut: 'renting out premises: receptions, cold visits, tenants and their visits',
    jobs: [leasing('招商专员', 'earlierRecords')],
  },
  colleague: { id: 2201, name: '陆晓雯', jobs: [leasing('招商专员')] },
  manager: {
    id: 2202,
    name: '方启明',
    tryOut: 'managing the leasing: allocating tenants, approvals',
    jobs: [leasing('招商经理')],
  },
  director: {
    id: 2203,
    name: '袁立新',
    tryOut: "two customer books: the tenants, and the sales company's in the second organisation",
    jobs: [leasing('招商总监'), { org: orgs.factory, position: '销售代表' }],
  },
})
