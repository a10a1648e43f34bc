/*
 * Makes up a register of companies and answers searches and lookups in it. Names are combined from
 * cities, businesses and words, and numbers and registry details are derived from a company's
 * position, so they are the same on every start. A search gives short entries, registryRecord the
 * full record of one company.
 */
import { anybody, signedIn } from '@/api/audience'
import type { RegistryRecord } from '@/api/customerBook'
import { queryCompanyList, queryRecommendCompanyList, type Company } from '@/api/marketing/companies'
import { finds } from '@server/core/lists'
import { refuseUnless } from '@server/core/refusal'
import { serve } from '@server/core/serve'

/** Companies that are nobody's customers yet. */
const strangers = [
  '恒远物流有限公司',
  '恒远冷链运输有限公司',
  '岚川市恒远供应链管理有限公司',
  '北岭砂石运输有限公司',
  '北岭建材集团有限公司',
  '澄湾港务集团有限公司',
  '澄湾临港集装箱运输有限公司',
  '泰田物流有限公司',
  '岚川城市配送有限公司',
  '岚川汽车贸易有限公司',
]

/**
 * A city is recognised later by the beginning of a name, so no city here may be the beginning of
 * another.
 */
const cities = [
  ...'杭州 宁波 温州 嘉兴 湖州 金华 舟山 南京 苏州 徐州 石家庄 唐山'.split(' '),
  ...'广州 南宁 邯郸 绍兴 台州 衢州 无锡 南通 盐城 扬州'.split(' '),
]
const businesses = '港务 矿业 钢铁 建材 物流 运输 汽车贸易'.split(' ')
const words = '海川 宏泰 瑞丰 顺捷 众联 东泽 鑫驰 安途'.split(' ')

/**
 * The ten strangers come first, followed by 22 × 7 × 8 = 1,232 combinations. A name put in
 * anywhere but at the end moves all later companies to other numbers.
 */
const names = [
  ...strangers,
  ...cities.flatMap(city =>
    businesses.flatMap(business => words.map(word => `${city}${word}${business}有限公司`)),
  ),
]

export const companies = names.map((name, index): Company => {
  // Steps of 37 keep the numbers apart: the first company has 4100, the second 4137.
  const number = 4100 + index * 37
  return {
    name,
    creditNo: `91330100MA2K${String(number).padStart(6, '0')}`,
    eid: `company-${number}`,
    regNo: `33010000${number}`,
  }
})

/**
 * Wants the whole name. For an unknown or undefined one the result is undefined.
 */
export const companyNamed = (name: string | undefined) => companies.find(one => one.name === name)

/** For each outside service, a company for which it fails. */
export const troubles = {
  register: '泰田物流有限公司',
  classification: '岚川城市配送有限公司',
  centralCrm: '北岭建材集团有限公司',
  holdings: '澄湾港务集团有限公司',
  credit: '岚川汽车贸易有限公司',
}

/** The register's record of a company, by its registration number or its whole name. */
export function registryRecord(keyword: string): RegistryRecord {
  // Without a match the index is −1 and the company undefined, which the refusal below catches
  // together with the company that the register fails for.
  const index = companies.findIndex(one => [one.regNo, one.name].includes(keyword))
  const company = companies[index]
  refuseUnless(company && company.name !== troubles.register, '未查询到该企业的工商信息', 404)
  const { name, creditNo, eid, regNo } = company
  // The strangers' names begin with none of the cities, so they fall back to 岚川.
  const city = cities.find(one => name.startsWith(one)) ?? '岚川'
  // Gives years from 2001 to 2019 and months from 1 to 9, which is why a fixed zero can stand
  // before the month.
  const start = `${2001 + (index % 19)}-0${1 + (index % 9)}-12`
  return {
    id: eid,
    name,
    operName: ['许文昌', '罗慧敏', '唐建业'][index % 3],
    registCapi: `${(1 + (index % 9)) * 500}万元人民币`,
    status: '存续',
    startDate: start,
    domainName: name.includes('贸易') ? '批发业' : '道路运输业',
    historyNames: index % 4 ? [] : [name.replace('有限公司', '有限责任公司')],
    regNo,
    creditNo,
    belongOrg: `${city}市市场监督管理局`,
    checkDate: `2024-0${1 + (index % 9)}-20`,
    econKind: '有限责任公司（自然人投资或控股）',
    termStart: start,
    termEnd: '长期',
    address: `${city}市产业大道${100 + index}号`,
    scope: '道路货物运输；国内货物运输代理；普通货物仓储服务；汽车销售。',
  }
}

/**
 * Ends after 50 matches, as a common word such as 物流 would find well over a hundred companies.
 */
export const searchCompanies = ({ keyword }: { keyword: string }) => ({
  data: { items: companies.filter(({ name }) => finds(keyword, name)).slice(0, 50) },
})

serve(queryCompanyList, signedIn, searchCompanies)
/** For guests, who recommend a company as a customer. */
serve(queryRecommendCompanyList, anybody, searchCompanies)
