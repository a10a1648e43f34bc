import { demoPeople, orgs } from '@server/core/cast'

const consultant = (id: number, name: string) => ({
  id,
  name,
  jobs: [{ org: orgs.factory, position: '销售顾问', marketing: 'SALER' as const }],
})

/** The people of the two stores, beside 陈立 and 周宁. `stores.ts` says who works where. */
export const storeCast = demoPeople({
  secondConsultant: consultant(2401, '方子昂'),
  thirdConsultant: consultant(2402, '苏晓彤'),
  nanjingManager: {
    id: 2403,
    name: '孟广平',
    tryOut: 'managing a second store: handing out leads, deciding their transfers',
    jobs: [{ org: orgs.factory, position: '门店店长', marketing: 'OWNER' }],
  },
  nanjingFirst: consultant(2404, '江一舟'),
  nanjingSecond: consultant(2405, '汤可欣'),
  nanjingThird: consultant(2406, '尹浩然'),
})
