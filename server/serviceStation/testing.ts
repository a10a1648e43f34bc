import { pick } from 'es-toolkit'
import * as costs from '@/api/serviceStation/cost'
import { asCustomInfo } from '@/api/serviceStation/customer'
import type { SaleRequest } from '@/api/serviceStation/terminalSales'
import { at, cast, orgs } from '@server/core/cast'
import type { Dice } from '@server/randomWork'
import { backend, person } from '@server/testing'
import { demoCustomer } from './customers'
import { materials } from './catalogue'
import { demoSaleId } from './terminalSales/cast'
import { sales } from './terminalSales/sales'

/** The fields of a terminal sale by a station's manager to a person, with these changes. */
export const saleRequest = (orgId: number, changes: Partial<SaleRequest>): SaleRequest => ({
  ...sales.get(demoSaleId('saved', orgId))!.terms,
  crmInfo: asCustomInfo(demoCustomer(orgId, 'person')),
  orgType: 'INDIVIDUAL',
  materialList: [],
  attachUrlList: [],
  ...changes,
})

/** The fields of a part that a repair takes from the station's store, with these changes. */
export const partBody = (changes: Partial<costs.PartBody> & { workOrderId: number }): costs.PartBody => ({
  materialId: 1,
  materialStorehouseId: 111,
  materialSourceType: 'STORE',
  materialActualPrice: 45,
  maintainQuality: 2,
  repairType: 'REPLACE',
  faultPart: '滤清器',
  faultPhenomenon: '渗漏',
  qualityProblemFlag: 0,
  responsibleParty: '不定责',
  borrowIds: [],
  productCode: '',
  sn: '',
  entrustFlag: 0,
  ...changes,
})

/** The managers of the stations at which random work is done. */
export const managers = [cast.stationManager, at(cast.stationManager, orgs.socialStation)].map(person)
export type Manager = (typeof managers)[number]
export const managerOf = (orgId: number) => managers.find(one => one.member.orgId === orgId)!

export const lineOf = (materialId: number, cents: number, quantity: number) => ({
  ...pick(materials.get(materialId)!, ['materialNo', 'materialName']),
  materialId,
  sellPrice: cents / 100,
  quantity,
})
/** Some of the first parts in the catalogue, so that they run short. */
export function someParts({ upTo }: Dice) {
  const { id, cents } = materials.get(upTo(8))!
  return lineOf(id, cents, upTo(4))
}

/** Pays by code, or by transfer with a `payer` and an `amount`. */
export const payAsCustomer = (tradeNo: string, form: Record<string, string> = {}) =>
  backend.request(`/share/web/pay/${tradeNo}`, { method: 'POST', body: new URLSearchParams(form) })
