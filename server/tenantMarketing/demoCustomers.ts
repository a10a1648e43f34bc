/*
 * Makes the demo customers of the tenant market from a short table, one customer for each row.
 * What a row leaves out is derived from its position by remainders, so repeated calls give the
 * same places, demands and phones, though new contact ids. The helpers for places and demands
 * serve other demo records as well. Visits and to-dos find these customers by position and
 * requests find them by name, so moving or renaming a row changes what they point to.
 */
import { customerCates, customerStatuses, customerTypes, type PropertyDemand } from '@/api/customerBook'
import { demoCustomerId } from '@/api/earlierCustomers'
import { levelOf } from '@/api/tenantMarketing/demand'
import { newId } from '@server/core/database'
import { hangzhou } from '@server/marketing/cast'
import { companyNamed } from '@server/marketing/companies'
import type { Customer } from '@server/marketing/customerBook/market'
import { timeOf } from '@server/marketing/demoVisits'
import { industrialPark, tenantCast } from './cast'
import { labels } from './dictionaries'

const { officer, colleague, manager } = tenantCast

export const demoPlace = (nth: number) => ({
  ...hangzhou,
  ...(nth % 2 ? { area: '330108', areaName: '滨江区' } : { area: '330109', areaName: '萧山区' }),
  address: `${['江陵路', '建设三路', '长河路'][nth % 3]}${88 + nth * 17}号`,
})

/**
 * Use and price both cycle through four entries, so a use keeps its price, while projects cycle by
 * three and areas by five. Position 1 gives use '3', project '2', area '650' and price '75'.
 */
export const demoDemand = (nth: number): PropertyDemand => ({
  demandCurrentUse: ['1', '3', '2', '7'][nth % 4],
  projectName: String(1 + (nth % 3)),
  demandArea: ['3200', '650', '6000', '180', '900'][nth % 5],
  demandPrice: ['28', '75', '22', '120'][nth % 4],
  demandPriceUnit: '2',
  demandType: '1',
  levelOfInterest: String(1 + (nth % 3)),
})

const people = '蒋文涛 何雅琴 邵建军 潘丽华 严志远 葛春燕 汤伟 余静怡'.split(' ')

const { scene, fleet, person, government } = customerCates
const { unowned, owned, dormant } = customerStatuses

/**
 * Contacts are taken from people by position modulo 8, so the private customers at 5 and 12 and
 * the concatName at 6 match their contacts only in this order. An explicit undefined is not an
 * omission: spread last, it removes the derived demand.
 */
const rows: [name: string, category: string, owner: { memberId: number }, more?: Partial<Customer>][] = [
  ['杭州海川建材有限公司', scene, officer, { cusProperty: '15,16' }],
  ['杭州宏泰钢铁有限公司', scene, officer, { cusProperty: '11', assistantIds: [colleague.memberId] }],
  ['嘉兴瑞丰建材有限公司', scene, officer, { customerDemandZsyDTO: undefined }],
  ['湖州顺捷物流有限公司', fleet, officer],
  ['宁波众联汽车贸易有限公司', scene, officer, { cusProperty: '15' }],
  ['葛春燕', person, officer],
  ['滨江区投资促进局', government, officer, { concatName: '汤伟' }],
  ['金华东泽矿业有限公司', scene, officer],
  ['苏州鑫驰建材有限公司', scene, colleague, { assistantIds: [officer.memberId] }],
  ['温州安途港务有限公司', scene, colleague, { cusProperty: '13' }],
  ['南京海川物流有限公司', fleet, colleague, { customerStatus: dormant }],
  ['舟山宏泰建材有限公司', scene, colleague, { customerStatus: unowned }],
  ['严志远', person, colleague, { customerStatus: unowned }],
  ['徐州瑞丰钢铁有限公司', scene, manager],
  ['绍兴安途钢铁有限公司', scene, officer, { customerDemandZsyDTO: undefined }],
  ['台州顺捷建材有限公司', scene, officer],
]

export const demoCustomers = () =>
  rows.map(([name, customerCate, owner, more], nth): Customer => {
    // Only a name found in the company directory gets a company id and the company fields. Any
    // other customer carries the phone itself, beside the contact who has it in both cases.
    const companyId = companyNamed(name)?.eid
    const phone = String(13_757_122_000 + nth * 37)
    const contact = { id: newId(), name: people[nth % people.length], phone }
    const customer: Customer = {
      ...(nth === 0 && { id: demoCustomerId }),
      name,
      customerCate,
      ...demoPlace(nth),
      ...(companyId
        ? { companyId, cusProperty: '17', orgSale: 4 - (nth % 2), industriesClass: String(1 + (nth % 5)) }
        : { phone }),
      source: 1 + (nth % 4),
      type: String(customerTypes.P),
      labels: labels.customer.slice(0, nth % 3).map(({ childLabel }) => childLabel[nth % childLabel.length]),
      contactInfos: [
        {
          ...contact,
          sex: nth % 2 ? '女' : '男',
          position: '负责人',
          decisionType: '1',
          decisionTypeName: '决策者',
        },
      ],
      customerDemandZsyDTO: demoDemand(nth),
      accountId: owner.memberId,
      creatorId: owner.memberId,
      customerStatus: owned,
      assistantIds: [],
      unitId: industrialPark.id,
      createTime: timeOf(8 + nth * 6),
      intentions: [],
      painPoints: [],
      ...more,
    }
    // The level is worked out after the row's own fields are spread in, so that it fits the final
    // demand, even where a row has set that to undefined.
    return { ...customer, level: Number(levelOf(customer, customer.customerDemandZsyDTO)) }
  })
