import { demoPeople, orgs } from '@server/core/cast'

const seller = (id: number, name: string, position = '销售代表') => ({
  id,
  name,
  jobs: [{ org: orgs.factory, position }],
})

/** The sales company's people beyond the common cast. `salesOrganisation.ts` says who works where. */
export const salesCast = demoPeople({
  administrator: {
    id: 200,
    name: '秦卫国',
    tryOut: 'reading the sales of the whole country',
    jobs: [{ org: orgs.factory, position: '总经理', roles: ['salesAdministrator'] }],
  },
  southBranchHead: seller(201, '梁锦华', '分公司总经理'),
  guangdongManager: seller(202, '麦伟强', '省区经理'),
  guangdongSalesperson: seller(203, '叶嘉欣'),
  guangxiSalesperson: seller(204, '覃志远'),
  keyAccountsHead: seller(205, '沈立峰', '分公司总经理'),
  keyAccountsSalesperson: seller(206, '白若楠'),
  shaoxing: seller(207, '俞晨'),
  taizhou: seller(208, '蒋一鸣'),
  quzhou: seller(209, '童晓峰'),
  wuxi: seller(210, '顾倩'),
  nantong: seller(211, '陆家栋'),
  yancheng: seller(212, '严冬'),
  yangzhou: seller(213, '卞文杰'),
  twoBranchesHead: seller(219, '韩东来', '分公司总经理'),
})

/** The representatives beyond the common cast. Their demo records are a year of history, with nothing left to do. */
export const furtherSellers = Object.values(salesCast).filter(({ jobs }) => jobs[0].position === '销售代表')

export const isFurtherSeller = (id: number) => furtherSellers.some(one => one.memberId === id)

/** Where most of the demo takes place, as a form sends it. */
export const hangzhou = { province: '33', provinceName: '浙江省', city: '3301', cityName: '杭州市' }
