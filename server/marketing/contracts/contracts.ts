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
import type { Contract } from './kinds'

export const contracts = collection<Contract>('contracts', demoContracts)

/** Whether the caller reads this person's work: everybody reads his own, and managers that of their people. */
export const readsWorkOf = (ownerId: number, { member }: Call) =>
  ownerId === member.id || unitsManagedBy(member.id).has(unitOf(ownerId)?.id ?? 0)

/** The member who looks after a contract: the buyer's owner, or the seller while the buyer has none. */
export const responsibleFor = ({ customerId, ownerId }: Contract) =>
  ownerIdOf(salesMarket.customers.get(customerId)!) ?? ownerId

/** Both the seller and the member who looks after the contract may read it. */
export const readsContract = (contract: Contract, call: Call) =>
  readsWorkOf(contract.ownerId, call) || readsWorkOf(responsibleFor(contract), call)

export const seenContracts = visible(contracts, '合同', readsContract)

/** Only the member who looks after a contract may hand in what it needs. Others only read it. */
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
