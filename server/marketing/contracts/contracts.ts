import { sumBy } from 'es-toolkit'
import { sumOf, times } from '@/utils/money'
import { collection, type Stored } from '@server/core/database'
import { latestFirst } from '@server/core/lists'
import { nameOf } from '@server/core/people'
import { visible } from '@server/core/records'
import type { Call } from '@server/core/serve'
import { ownerIdOf } from '@server/marketing/customerBook/customers'
import { salesMarket } from '@server/marketing/salesCustomers'
import { placeInCompany, unitOf, unitsManagedBy } from '@server/marketing/salesOrganisation'
import { demoContracts } from './demo'

export interface ContractProduct {
  modelCode: string
  modelName: string
  /** In yuan. */
  unitPrice: number
  quantity: number
}

/** A sales contract, as another system has written it. What has become of it is counted from its orders. */
export interface Contract {
  contractNumber: string
  /** One of the sales book. */
  customerId: number
  buyer: string
  actualBuyer: string
  /** The member who has sold it. */
  ownerId: number
  createTime: string
  /** "YYYY-MM-DD". Missing while the contract is in review. */
  signDate?: string
  /** Where the trucks go. */
  destination: string
  cityCode: string
  products: ContractProduct[]
}

export const contracts = collection<Contract>('contracts', demoContracts)

/** Everybody reads his own work, and managers that of their people. */
export const readsWorkOf = (ownerId: number, { member }: Call) =>
  ownerId === member.id || unitsManagedBy(member.id).has(unitOf(ownerId)?.id ?? 0)

/** Whoever has the buyer now goes on with the contract, and while nobody has, whoever has sold it. */
export const responsibleFor = ({ customerId, ownerId }: Contract) =>
  ownerIdOf(salesMarket.customers.get(customerId)!) ?? ownerId

/** Whoever has sold it reads it for good. */
export const readsContract = (contract: Contract, call: Call) =>
  readsWorkOf(contract.ownerId, call) || readsWorkOf(responsibleFor(contract), call)
export const readContracts = visible(contracts, '合同', readsContract)
/** May hand in what a contract needs. Whoever else reads it may not. */
export const mayChange = (contract: Contract, { member }: Pick<Call, 'member'>) =>
  responsibleFor(contract) === member.id
export const ownContracts = visible(contracts, '合同', mayChange)

export const quantityOf = ({ products }: Contract) => sumBy(products, one => one.quantity)
export const valueOf = ({ products }: Contract) => sumOf(products, one => times(one.unitPrice, one.quantity))
export const responsibleNameOf = (contract: Contract) => nameOf(responsibleFor(contract))
export const branchOf = (contract: Contract) =>
  placeInCompany(unitOf(responsibleFor(contract))?.id).subCompanyName

export const newestFirst = <T extends { createTime: string }>(records: Stored<T>[]) =>
  records.toSorted(latestFirst)
