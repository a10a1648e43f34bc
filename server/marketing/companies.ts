import { queryCompanyList, queryRecommendCompanyList, type Company } from '@/api/marketing/crm'
import { serve } from '../core/serve'

const names = [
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

/** The company register. */
const companies = names.map((name, index): Company => {
  const number = String(4100 + index * 37)
  return {
    name,
    creditNo: `91330100MA2K${number}X${index}`,
    eid: `company-${number}`,
    regNo: `33010000${number}`,
  }
})

for (const search of [queryCompanyList, queryRecommendCompanyList])
  serve(search)(({ keyword }) => ({
    data: { items: companies.filter(({ name }) => name.includes(keyword)) },
  }))
