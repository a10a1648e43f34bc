import { clamp, sumBy } from 'es-toolkit'
import { returnTypes } from '@/api/serviceStation/borrowOrder'
import { intentionStatuses } from '@/api/serviceStation/intention'
import { busiTypes, type PayWay } from '@/api/serviceStation/payment'
import { audit, plainSale, requirement, saleStatus } from '@/api/serviceStation/terminalSales'
import { round, times } from '@/utils/money'
import { approvalKind, backdate, seedsWithRequests } from '@server/core/approvals'
import { nowText } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import { stationDictionaries } from '@server/core/dictionaries'
import { members } from '@server/core/people'
import { visible } from '@server/core/records'
import { refusalsIn } from '@server/office/todos'
import { reviewerId } from '@server/stations/headquarters'
import { settleBorrowed } from '../borrowOrder/settling'
import { priceShareOf } from '../customers'
import { intentions, type Intention } from '../intentions'
import type { Bill } from '../payment'
import { isForSale, partsOf, type PartLine } from '../serviceOrder/costLines'
import { holders, moveStock } from '../stock'
import { allDemoSales } from './demo'
import type { SaleLine, Sale } from './kinds'

stationDictionaries.add({
  terminal_sell_status: {
    [saleStatus.saved]: '已保存',
    [saleStatus.submitted]: '待收款',
    [saleStatus.paid]: '已支付',
    [saleStatus.signed]: '已签收',
    [saleStatus.voided]: '已作废',
  },
  terminal_sell_type: { [plainSale]: '终端销售', 202: '工单销售' },
  termianl_requirement_type: {
    [requirement.accident]: '事故车配件',
    [requirement.gift]: '免费赠送',
    [requirement.parts]: '配件销售',
    [requirement.contract]: '合同销售',
  },
  pay_condition: { PAYMENT_DATE: '指定还款日期', SPOT_PAYMENT: '现款现付', FREE: '免费' },
  order_classification: { RESERVE: '储备', URGENT: '紧急', SHUTDOWN: '停机' },
})

export const sales = collection<Sale>('terminalSales', (): Sale[] =>
  allDemoSales().map(sale =>
    sale.auditStatus === audit.waiting
      ? { ...sale, auditId: backdate(askForApproval(sale), sale.createTime) }
      : sale,
  ),
)
seedsWithRequests.push(sales)
refusalsIn(sales, sale => sale.status === saleStatus.saved && !isCleared(sale) && sale.auditId)
export const ourSales = visible(sales, '终端销售订单', (sale, { org }) => sale.orgId === org.id)

/** How many pieces of a line were sold and not returned. */
export const soldQuantityOf = ({ quantity, returned = 0 }: SaleLine) => quantity - returned
/** Whether a sale stands: it is neither voided nor wholly returned. */
export const isValid = ({ status, lines }: Sale) => status !== saleStatus.voided && lines.some(soldQuantityOf)
export const validSales = (matches: (sale: Stored<Sale>) => boolean) =>
  sales.all(sale => isValid(sale) && matches(sale))
/** The terminal sales of a service order's parts. */
export const salesOfCosts = (workOrderId: number) =>
  validSales(({ terms }) => terms.workOrderId === workOrderId)

/** How many pieces of a part the sales of its service order's costs have taken. */
const soldOf = ({ workOrderId, materialId }: PartLine, exceptSaleId?: number) =>
  sumBy(
    salesOfCosts(workOrderId)
      .filter(sale => sale.id !== exceptSaleId)
      .flatMap(sale => sale.lines.filter(line => line.materialId === materialId)),
    soldQuantityOf,
  )

/** How many pieces of a part for sale are left. Where the costs have it several times, the first lines are sold first. */
export function leftToSell(part: Stored<PartLine>, exceptSaleId?: number) {
  const upToThis = partsOf({ id: part.workOrderId }).filter(
    one => one.materialId === part.materialId && isForSale(one) && one.id <= part.id,
  )
  const left = sumBy(upToThis, one => one.materialQuantity) - soldOf(part, exceptSaleId)
  return clamp(left, 0, part.materialQuantity)
}
/** Whether some pieces of a part that a service order leaves to a terminal sale have been sold there. */
export const isSold = (part: Stored<PartLine>) => isForSale(part) && leftToSell(part) < part.materialQuantity
/** The parts of a service order that wait for a sale, in the quantities that are left. */
export const partsToSell = (workOrderId: number, exceptSaleId?: number) =>
  partsOf({ id: workOrderId })
    .filter(isForSale)
    .map(part => ({ ...part, materialQuantity: leftToSell(part, exceptSaleId) }))
    .filter(part => part.materialQuantity > 0)
export const isPaid = ({ status }: Sale) => status === saleStatus.paid || status === saleStatus.signed

export const totalOf = ({ lines }: Pick<Sale, 'lines'>) => sumBy(lines, line => line.cents * line.quantity)

/** The cents that a sale costs after its discount. */
export function payableOf(sale: Sale) {
  if (sale.terms.payCondition === 'FREE') return 0
  return sale.reduceCents ? totalOf(sale) - sale.reduceCents : round(times(totalOf(sale), sale.discount), 0)
}

/** Whether a sale costs less than the customer has a right to. The prices of a contract are his right. */
export function needsApproval(sale: Sale) {
  const priceShare = sale.terms.contractId ? 1 : priceShareOf(sale.customer)
  return payableOf(sale) < round(times(totalOf(sale), priceShare), 0)
}
/** Whether a sale can be paid: its discount is approved, or needs no approval. */
export const isCleared = (sale: Sale) =>
  sale.auditStatus === audit.passed || (!sale.auditStatus && !needsApproval(sale))

export const billFor = (sale: Stored<Sale>, payWay: PayWay): Bill => ({
  orgId: sale.orgId,
  busiType: busiTypes.sale,
  linkBusiId: sale.id,
  linkBusiNo: sale.orderNo,
  customer: sale.customer,
  payWay,
  cents: payableOf(sale),
})

/** Changes a sale, and the intention order from which it was made. */
export function changeSale(id: number, changes: Partial<Sale>): Stored<Sale> {
  const sale = sales.update(id, changes)
  const intention = intentions.get(sale.terms.intentionOrderId ?? undefined)
  const hasOtherSale = (intention?.terminalSellOrderId ?? id) !== id
  if (intention && !hasOtherSale) updateIntention(intention, sale)
  return sale
}

const { toManager, toEngineer, inApproval, toPay, toShip } = intentionStatuses

/** The status of an intention order by its sale. If no sale goes on, the order waits for the member who has it. */
function statusWith(sale: Sale | undefined, { status, servicePersonId }: Intention) {
  if (sale && isPaid(sale)) return status > toShip ? status : toShip
  if (sale?.auditStatus === audit.waiting) return inApproval
  if (sale && isCleared(sale)) return toPay
  return servicePersonId ? toEngineer : toManager
}

/** What has kept a sale from being paid, or undone it. */
function setbackOf(sale: Sale) {
  if (sale.cancelReason) return `已取消：${sale.cancelReason}`
  if (!isValid(sale)) return '已退货'
  return sale.auditStatus === audit.rejected ? '折扣被驳回' : undefined
}

function updateIntention(intention: Stored<Intention>, last: Stored<Sale>) {
  const sale = isValid(last) ? last : undefined
  const status = statusWith(sale, intention)
  const reason = setbackOf(last)
  intentions.update(intention.id, {
    status,
    ...(status !== intention.status && { movedAt: nowText() }),
    toSellTime: sale?.createTime,
    terminalSellOrderId: sale?.id,
    terminalSellOrderNo: sale?.orderNo,
    terminalSellOrderStatus: sale?.status,
    sentBack: reason ? { at: nowText(), reason: `销售单 ${last.orderNo} ${reason}` } : undefined,
    ...(!sale && { deliveryNo: undefined, deliveryMethod: undefined }),
  })
}

const discounts = approvalKind<{ id: number }>(
  '终端销售审批',
  ({ data }, outcome) => void changeSale(data.id, { auditStatus: audit[outcome] }),
)

/** Asks for the approval of a discount, and returns its id. */
export function askForApproval(
  { id, orderNo, customer, memberId }: Stored<Sale>,
  applicantId = memberId,
): number {
  return discounts.start({
    title: `终端销售 ${orderNo} ${customer.customerName}`,
    applicant: members.get(applicantId)!,
    steps: { 厂家审批: [reviewerId()] },
    data: { id },
    appUrl: `/serviceStation/terminalSales/detail?id=${id}&channel=todo`,
  }).id
}

holders.push(() =>
  validSales(sale => !isPaid(sale)).flatMap(({ id: saleId, terms, lines }) =>
    lines.flatMap(({ materialId, quantity, shares }) =>
      (shares ?? [{ storeId: Number(terms.toStorehouseId), quantity }]).map(source => ({
        ...source,
        saleId,
        materialId,
      })),
    ),
  ),
)

/** Takes sold parts out of their store or borrow orders, or puts them back if the quantity is negative. */
export function deliver({ id, orderNo, terms, lines }: Stored<Sale>, materialId: number, quantity: number) {
  const { shares } = lines.find(line => line.materialId === materialId)!
  if (!shares) return moveStock(Number(terms.toStorehouseId), materialId, -quantity)
  settleBorrowed({
    type: quantity > 0 ? returnTypes.sold : returnTypes.saleReturned,
    borrowIds: shares.map(share => share.borrowId),
    materialId,
    quantity: Math.abs(quantity),
    bizNo: orderNo,
    sourceId: id,
  })
}
