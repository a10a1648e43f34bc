import type { PartBody } from '@/api/serviceStation/cost'
import { asCustomInfo } from '@/api/serviceStation/customer'
import type { SaleRequest } from '@/api/serviceStation/terminalSales'
import { demoCustomer } from './customers'
import { demoSaleId } from './terminalSales/cast'
import { sales } from './terminalSales/sales'

/** The parts of a terminal sale by a station's manager, who sells them to a person, unless something else is said. */
export const saleRequest = (orgId: number, changes: Partial<SaleRequest>): SaleRequest => ({
  ...sales.get(demoSaleId('saved', orgId))!.terms,
  crmInfo: asCustomInfo(demoCustomer(orgId, 'person')),
  orgType: 'INDIVIDUAL',
  materialList: [],
  attachUrlList: [],
  ...changes,
})

/** A part that a repair takes from the station's store, unless something else is said. */
export const partBody = (changes: Partial<PartBody> & { workOrderId: number }): PartBody => ({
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
