/*
 * Keeps a demo register of companies abroad and answers searches in it. A search key is first
 * taken as an exact mcs_sapnumber, which yields one company with its organisations, and otherwise
 * as part of a name, which yields a list without them. The visits read the same collection to
 * bring a company into the customer book.
 */
import { omit } from 'es-toolkit'
import { getCustomer, internationalForce, type MasterCustomer } from '@/api/gcustomer/crm'
import { collection, type Stored } from '@server/core/database'
import { finds } from '@server/core/lists'
import { serve } from '@server/core/serve'

type Organisation = Pick<MasterCustomer, 'mcs_regioncode' | 'mcs_regionname'>

/** A record of the register. Its organisations are a list, since each has fields of its own. */
interface MasterRecord extends Omit<MasterCustomer, keyof Organisation> {
  organisations: Organisation[]
}

/**
 * The codes that a demo record may be served by. The type of the demo rows is derived from these
 * keys, so a code without a name here doesn't compile.
 */
const organisations = {
  TH: '泰国国区',
  ID: '印尼国区',
  CA: '中亚国区',
  ME: '中东国区',
  AF: '南部非洲国区',
  KA: '全球大客户部',
}

/**
 * The row's position supplies the rest of the record: the second row, with index 1, becomes MC9002
 * with the number 20481014 and the stage 潜在客户. English names and country codes may be empty.
 */
const demo: [
  name: string,
  english: string,
  country: string,
  code: string,
  served: (keyof typeof organisations)[],
][] = [
  ['湄南金象物流', 'Golden Elephant Logistics', '泰国', 'TH', ['TH', 'KA']],
  ['林查班海岬港务', 'Cape Port Services', '泰国', 'TH', ['TH']],
  ['东岸冷链物流', '', '泰国', 'TH', ['TH']],
  ['爪哇星岛运输', 'Star Island Transport', '印度尼西亚', 'ID', ['ID']],
  ['天山北麓矿业', 'North Slope Mining', '哈萨克斯坦', 'KZ', ['CA', 'KA']],
  ['草原之路货运', 'Steppe Road Freight', '哈萨克斯坦', '', ['CA']],
  ['沙丘干线物流', 'Dune Line Logistics', '沙特阿拉伯', 'SA', ['ME']],
  ['好望商用车代理', 'Good Hope Trucks', '南非', 'ZA', ['AF']],
]

/** The maker's register of customers abroad, which is no part of the customer book. */
export const masterCustomers = collection<MasterRecord>('masterCustomers', () =>
  demo.map(([mcs_name, mcs_englishname, mcs_country, mcs_countrycode, served], index) => ({
    mcs_id: `MC${9001 + index}`,
    mcs_sapnumber: String(20_481_001 + index * 13),
    mcs_name,
    mcs_englishname,
    mcs_country,
    mcs_countrycode,
    mcs_accountstage: index % 2 ? '潜在客户' : '成交客户',
    mcs_accounttype: '组织客户',
    mcs_accountcategory: mcs_name.endsWith('代理') ? '代理商' : '终端客户',
    organisations: served.map(code => ({ mcs_regioncode: code, mcs_regionname: organisations[code] })),
  })),
)

/**
 * Leaves out the collection's own id and the nested organisations, which the answer carries
 * separately.
 */
const customerInfo = (record: Stored<MasterRecord>) => omit(record, ['id', 'organisations'])

serve(getCustomer, internationalForce, ({ searchKey = '' }) => {
  const key = searchKey.trim()
  const numbered = masterCustomers.find(one => one.mcs_sapnumber === key)
  if (numbered) {
    // One row for each organisation, each repeating the number: 20481001 is served by TH and KA
    // and gives two rows.
    const customerExtendInfo = numbered.organisations.map(one => ({ mcs_sapnumber: key, ...one }))
    return { data: { masterCustomerInfo: [customerInfo(numbered)], customerExtendInfo } }
  }
  // A blank key gives an empty list and not the whole register. Part of a number doesn't match
  // above, so it is searched for among the names.
  const named = key ? masterCustomers.all(one => finds(key, one.mcs_name, one.mcs_englishname)) : []
  return { data: { masterCustomerInfo: named.map(customerInfo) } }
})
