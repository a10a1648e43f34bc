/*
 * Turns a request into a stored terminal sale, either as a draft or as a submission that may start
 * the approval of its discount. Both ways go through `save`, which has `saleFrom` rebuild the sale
 * from the request: first the customer, then the terms, then the priced lines, and last the
 * discount, since each step needs results of the one before. An edit keeps the member, order
 * number, status and origin of the stored sale. What happens to an earlier approval is decided in
 * `save`, by comparing the old deal with the new one.
 */
import { isEqual, omit, sortBy, sumBy } from 'es-toolkit'
import { serviceStaff } from '@/api/audience'
import { invoiceChoiceOf, invoiceFlags } from '@/api/serviceStation/customer'
import { isGivenUp } from '@/api/serviceStation/serviceOrder'
import * as api from '@/api/serviceStation/terminalSales'
import { firstWrong } from '@/utils/checks'
import { isDay, nowText } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { stationDictionaries } from '@server/core/dictionaries'
import { requireFile } from '@server/core/files'
import { orderNumber } from '@server/core/orderNumbers'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { accidents } from '../accidents'
import { borrowOrders, sharesFrom } from '../borrowOrder'
import { invoiceCustomer, keepCustomer } from '../customers'
import { actionsOn, seenIntentions } from '../intentions'
import { toCents } from '../cents'
import { seenOrders } from '../serviceOrder'
import { countedParts, materials } from '../catalogue'
import { availableIn, priceIn, refuseShortage, storehouses } from '../stock'
import { linkAccident } from './accidentLinks'
import { executableOf, ourContracts } from './contracts'
import type { Sale, SaleLine } from './kinds'
import {
  askForApproval,
  changeSale,
  needsApproval,
  ourSales,
  partsToSell,
  payableOf,
  sales,
  totalOf,
} from './sales'

type Before = Stored<Sale> | undefined

/**
 * Checks the terms after `saleFrom` has derived them, so the contract and accident tested here are
 * the ones that will be stored, not the ones requested.
 */
function checkTerms(terms: api.SaleTerms, { org }: Call) {
  refuseWrong(api.termsChecks(terms))
  const { requirementType: type, payCondition, orderClassification } = terms
  const chosen = {
    termianl_requirement_type: type,
    pay_condition: payCondition,
    order_classification: orderClassification,
  }
  // The keys of `chosen` are looked up as dictionary names, so they have to match the registered
  // names letter for letter.
  for (const [dictionary, code] of Object.entries(chosen))
    refuseUnless(stationDictionaries.entryOf(dictionary, code), '订单条款有误')
  const isFree = payCondition === 'FREE'
  refuseUnless(!isFree || !api.needsContract(type), '该需求类型的付款条件不允许选择免费')
  // Spot payment needs a date as well; only a free sale goes without.
  refuseUnless(isFree || isDay(terms.repaymentDate), '请先选择付款日期')
  refuseUnless(terms.contactMan.trim() && terms.district && terms.address.trim(), '请完善联系人和收货地址')
  // The parts come either from a store of the caller's own organization or from borrow orders, and
  // the flag decides which of the two has to be filled in.
  refuseUnless(
    terms.personalBorrowFlag || storehouses.get(terms.toStorehouseId)?.orgId === org.id,
    '请先选择仓库',
  )
  refuseUnless(!terms.personalBorrowFlag || terms.borrowIds.length, '请先选择借件单')
  refuseUnless(
    type !== api.requirement.accident || accidents.get(terms.accidentId)?.orgId === org.id,
    '请先选择事故车车架号',
  )
}

/** The customer of a sale. A person without papers who wants no invoice is known by the contact's name and phone. */
const customerIn = ({ crmInfo, invoiceFlag, contactMan, contactPhone }: api.SaleRequest) =>
  crmInfo.orgType === 'INDIVIDUAL' &&
  invoiceFlag === invoiceFlags.unwanted &&
  firstWrong(api.buyerChecks(crmInfo))
    ? { orgType: crmInfo.orgType, customerName: contactMan, phone: contactPhone, idNo: '', taxNo: '' }
    : invoiceCustomer(crmInfo, api.buyerChecks(crmInfo))

/** The chosen borrow orders. They have to be the caller's own, or stand in the sale already. */
const borrowingsFor = ({ borrowIds }: api.SaleTerms, before: Before, { member }: Call) =>
  borrowOrders.all(
    ({ id, memberId }) =>
      borrowIds.includes(id) && (memberId === member.id || Boolean(before?.terms.borrowIds.includes(id))),
  )

/** The lines of a sale. Refuses prices that are neither the store's nor agreed, and more parts than there are. */
function linesOf(
  items: api.SaleRequest['materialList'],
  terms: api.SaleTerms,
  before: Before,
  call: Call,
): SaleLine[] {
  refuseUnless(items.length, '请至少添加一个数量大于0的配件')
  // An empty store id becomes 0 or NaN in `Number`, and both end as undefined here.
  const storeId = Number(terms.toStorehouseId) || undefined
  const contract = terms.contractId ? ourContracts(call).need(terms.contractId) : undefined
  // The sale being edited is left out of what was sold, or its own pieces would count against it.
  // With 5 pieces in the costs and 3 of them in this sale, an edit may still take 5, not 2.
  const ofCosts = terms.workOrderId ? partsToSell(terms.workOrderId, before?.id) : []
  const borrowings = terms.personalBorrowFlag ? borrowingsFor(terms, before, call) : undefined

  // The price is read from `items` by index, so `countedParts` has to return one line per item in
  // the same order.
  return countedParts(items).map((line, index) => {
    const { materialId, quantity } = line
    const name = materials.get(materialId)!.materialName
    const cents = toCents(items[index].sellPrice)
    const isPrice = (one: { materialId: number; cents: number }) =>
      one.materialId === materialId && one.cents === cents
    const fromContract = contract?.items.some(isPrice)
    // A price has to match to the cent. For a service order it must be that of a cost line with
    // pieces left, otherwise that of the store.
    const isKnown = terms.workOrderId ? ofCosts.some(isPrice) : cents === priceIn(storeId, materialId)
    refuseUnless(fromContract || isKnown, `${name}的价格已变化，请重新添加`)
    refuseUnless(
      !fromContract || quantity <= executableOf(contract!, materialId, before?.id),
      `${name}的销售数量不能大于本次最大可执行数量`,
    )
    // Cost lines with the same part and price add up: lines of 2 and 3 pieces allow 5. Lines at
    // another price add nothing, so a contract price alone isn't enough for the parts of a service
    // order.
    refuseUnless(
      !terms.workOrderId || quantity <= sumBy(ofCosts.filter(isPrice), part => part.materialQuantity),
      `${name}的销售数量不能大于工单费用中的数量`,
    )

    // `shares` stays undefined for a sale from the store. `deliver` relies on this to choose
    // between moving stock and settling borrow orders.
    const shares = borrowings && sharesFrom(borrowings, materialId, quantity, { saleId: before?.id })
    const left = shares
      ? sumBy(shares, share => share.quantity)
      : availableIn(storeId!, materialId, before?.id)
    refuseShortage(materialId, quantity, left, shares && '借件')
    return { ...line, cents, fromContract, shares }
  })
}

/** The service order or intention order from which the sale was made, which an edit doesn't replace. */
function originOf({ workOrderId, intentionOrderId }: api.SaleTerms, before: Before, call: Call) {
  // An edit returns before the checks for new sales. Its own lines may have taken the last parts
  // of the service order, and `partsToSell` below, called without a sale to leave out, would then
  // find none and refuse it.
  if (before)
    return { workOrderId: before.terms.workOrderId, intentionOrderId: before.terms.intentionOrderId }
  if (workOrderId) {
    const order = seenOrders(call).need(workOrderId)
    refuseUnless(!isGivenUp(order), '该工单已申请异常完工')
    refuseUnless(partsToSell(order.id).length, '该工单没有待销售的配件')
  }
  if (intentionOrderId) {
    const offered = actionsOn(seenIntentions(call).need(intentionOrderId))
    refuseUnless(offered.includes('TO_TERMINAL_SELL_ORDER'), '该意向单已转为销售订单或已取消')
  }
  return { workOrderId, intentionOrderId }
}

function saleFrom(request: api.SaleRequest, before: Before, call: Call): Sale {
  const { materialList, reduceAmount = 0, attachUrlList } = request
  const customer = keepCustomer(call.org.id, customerIn(request), before?.customer)
  const accident =
    request.requirementType === api.requirement.accident ? accidents.get(request.accidentId) : undefined
  const hasContract = api.needsContract(request.requirementType)
  // Whatever isn't omitted here is stored with the terms, so a new request field that belongs
  // elsewhere has to join the list. The properties after the spread replace requested values: a
  // contract is dropped if the requirement type needs none, and the origin comes from `originOf`.
  const terms: api.SaleTerms = {
    ...omit(request, [
      'orderId',
      'crmInfo',
      'orgType',
      'materialList',
      'discount',
      'reduceAmount',
      'attachUrlList',
    ]),
    ...originOf(request, before, call),
    crmNo: customer.crmNo,
    accidentId: accident?.id,
    accidentCarVin: accident?.vin ?? '',
    contractId: hasContract ? request.contractId : null,
    invoiceFlag:
      request.crmInfo.orgType === 'INDIVIDUAL' ? invoiceChoiceOf(request.invoiceFlag) : invoiceFlags.wanted,
  }
  checkTerms(terms, call)
  refuseUnless(
    !terms.contractId || ourContracts(call).need(terms.contractId).crmNo === customer.crmNo,
    '客户与所选合同不一致',
  )
  for (const address of [...attachUrlList, ...terms.contractUrlList]) requireFile(address)

  const lines = linesOf(materialList, terms, before, call)
  const reduceCents = toCents(reduceAmount)
  // A reduction in money and a discount rate exclude each other, and the reduction wins. For a
  // total of 20000 cents, a reduction of 1500 gives 18500 and the rate is stored as 1; without a
  // reduction, a rate of 0.9 gives 18000.
  const discount = hasContract || reduceCents ? 1 : (request.discount ?? 1)
  refuseWrong(
    api.discountChecks(totalOf({ lines }), {
      reduction: reduceCents,
      discount,
      workOrderId: terms.workOrderId,
    }),
  )
  // For an edit, `before` also brings along its `auditStatus` and `auditId`. `save` decides
  // whether that status may stay.
  return {
    ...(before ?? {
      orgId: call.org.id,
      memberId: call.member.id,
      orderNo: orderNumber('XS'),
      status: api.saleStatus.saved,
      createTime: nowText(),
      signImages: [],
    }),
    customer,
    terms,
    lines,
    discount,
    reduceCents,
    attachments: attachUrlList,
  }
}

/** The data for which an approval is given. */
const dealOf = (sale: Sale) => [
  sale.terms.crmNo,
  payableOf(sale),
  sortBy(sale.lines, ['materialId']).map(({ materialId, quantity, cents }) => [materialId, quantity, cents]),
]

/** Stores a sale. It keeps an approval as long as the data for which that was given stay the same. */
function save(request: api.SaleRequest, call: Call) {
  const before = request.orderId ? ourSales(call).need(request.orderId) : undefined
  refuseUnless(!before || before.status === api.saleStatus.saved, '该订单已提交或已作废，不能修改')
  const made = saleFrom(request, before, call)
  const isWaiting = before?.auditStatus === api.audit.waiting
  // Lines are compared in the order of their part ids, so rearranging them changes nothing, nor
  // does a new address or contact. Another customer, payable amount, quantity or price does.
  const keepsApproval =
    (isWaiting || before?.auditStatus === api.audit.passed) && isEqual(dealOf(before), dealOf(made))
  // While an approval is waiting, only edits that leave the deal alone get through. A sale that
  // has passed may change its deal, but loses the approval.
  refuseUnless(!isWaiting || keepsApproval, '该订单正在审批中，请先撤回')

  // A new sale goes through `changeSale` too, because that also updates the intention order from
  // which it was made.
  const { id } = before ?? sales.insert(made)
  // A rejected status isn't kept either, so that submitting the sale again can ask for a new
  // approval.
  const sale = changeSale(id, { ...made, auditStatus: keepsApproval ? made.auditStatus : undefined })
  // The accident from before the edit is passed along because the edit may have replaced or
  // removed it.
  linkAccident(sale, before?.terms.accidentId)
  return sale
}

serve(api.saveTerminalOrderDraft, serviceStaff, (request, call) => save(request, call).id)
// The sale is saved first, as the approval needs its id and order number. One whose approval is
// waiting or passed still has its `auditStatus` and isn't asked for twice.
serve(api.saveTerminalOrder, serviceStaff, (request, call) => {
  const sale = save(request, call)
  if (!sale.auditStatus && needsApproval(sale))
    changeSale(sale.id, { auditStatus: api.audit.waiting, auditId: askForApproval(sale, call.member.id) })
  return sale.id
})

// Reports the first problem with the buyer's data as a message instead of refusing the call. An
// individual without an identity number counts as wanting no invoice and passes unchecked.
serve(api.saveTerminalOrderSure, serviceStaff, info => {
  const wantsNoInvoice = info.orgType === 'INDIVIDUAL' && !info.personIdCard
  const message = wantsNoInvoice ? undefined : firstWrong(api.buyerChecks(info))
  return { data: !message, message }
})
