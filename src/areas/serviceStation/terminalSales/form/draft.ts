/*
 * Keeps a sale while it is being written and turns it into the request that saves it. Choices of
 * type, payment and contract change the draft in place; the checks, the sum and the request are
 * then derived from it without changing it. The draft may hold more than is sent: a contract's
 * rate is kept for display, but is neither sent nor taken off the sum. Whether the type needs a
 * contract therefore decides about the discount in several places, which have to agree.
 */
import dayjs from 'dayjs'
import { omit, pick, pickBy, uniq } from 'es-toolkit'
import { blankCustomer, invoiceFlags, type CustomInfo, type InvoiceFlag } from '@/api/serviceStation/customer'
import {
  buyerChecks,
  discountChecks,
  needsContract,
  plainSale,
  requirement,
  saleStatus,
  termsChecks,
  type PartsContract,
  type SaleRequest,
  type SaleTerms,
} from '@/api/serviceStation/terminalSales'
import type { VisitPhoto } from '@/api/uploads'
import { dayText } from '@/utils/dates'
import { divide, minus, times } from '@/utils/money'
import { endOfDay, materialListOf } from '@/areas/serviceStation/terminalSales/sale'
import type { Check } from '@/utils/checks'
import { calcPartsTotalAmount, type PartsLine } from './lines'

export interface SaleParams extends Omit<SaleTerms, 'invoiceFlag'> {
  orderId: number | null
  /**
   * Lives in the draft alone, like `borrowNos`: `requestOf` leaves both out.
   */
  status: number
  invoiceFlag: InvoiceFlag
  crmInfo: CustomInfo
  borrowNos: string
  supplierStorehouseId?: number | ''
}

/** A sale while it is written. */
export interface SaleDraft {
  params: SaleParams
  lines: PartsLine[]
  /** No discount, an `amount` off, or a `rate` on a scale of ten. */
  discount: { mode: 'none' | 'byAmount' | 'byRate'; rate: number | null; amount: number | string }
  discountPhotos: VisitPhoto[]
  contractPhotos: VisitPhoto[]
  /** The contract has nothing left: quantities can only go down. */
  contractItemsFrozen: boolean
}

/**
 * The latest day for repayment, three months ahead less a day: on 15 January it is 14 April. It is
 * a function so that a page left open overnight doesn't keep yesterday's limit.
 */
export const repaymentMaxDate = () => dayjs().add(3, 'month').subtract(1, 'day')
export const asPhotos = (addresses: string[] = []) => addresses.map(url => ({ url }))

/**
 * The entries are functions so that their dates are worked out when a condition is chosen, not
 * when the module loads.
 */
const payConditions: Record<string, () => [name: string, date: string]> = {
  PAYMENT_DATE: () => ['指定还款日期', dayText(repaymentMaxDate())],
  SPOT_PAYMENT: () => ['现款现付', dayText()],
  FREE: () => ['免费', ''],
}

/**
 * The date falls back to the present one only if the condition has none of its own, as with an
 * unknown code. `FREE` gives an empty text, which is not undefined, and so clears the date. A
 * given name wins over the usual one.
 */
export function setPayCondition(params: SaleParams, payCondition: string, name?: string) {
  const [usualName, repaymentDate = params.repaymentDate] = payConditions[payCondition]?.() ?? []
  Object.assign(params, { payCondition, payConditionName: name ?? usualName, repaymentDate })
}

const noPlace = { province: '', city: '', district: '', fullAddress: '', address: '' }

/**
 * Builds new objects and arrays at each call, so that two drafts never share lines, photos or a
 * customer.
 */
export function blankDraft(): SaleDraft {
  const params: SaleParams = {
    requirementType: requirement.accident,
    requirementTypeDesc: '事故车配件',
    payCondition: '',
    repaymentDate: '',
    contractNo: '',
    contractUrlList: [],
    orderClassification: '',
    expectReceiveDate: '',
    contactMan: '',
    contactPhone: '',
    receiver: '',
    receiverPhone: '',
    crmNo: '',
    contractId: null,
    borrowIds: [],
    borrowNos: '',
    orderId: null,
    status: saleStatus.saved,
    ...noPlace,
    accidentCarVin: '',
    personalBorrowFlag: false,
    remark: '',
    terminalSellType: plainSale,
    invoiceFlag: invoiceFlags.wanted,
    crmInfo: blankCustomer('INDIVIDUAL'),
  }
  // Fills in the name and the date that go with the condition; until then `params` has no
  // `payConditionName`.
  setPayCondition(params, 'PAYMENT_DATE')
  return {
    params,
    lines: [],
    discount: { mode: 'none', rate: 10, amount: 0 },
    discountPhotos: [],
    contractPhotos: [],
    contractItemsFrozen: false,
  }
}

/**
 * 0.9 becomes the mode `byRate` with a rate of 9, and 1 becomes `none` with a rate of 10. An
 * amount already in the draft is left alone.
 */
export const rateOf = (fraction: number): Partial<SaleDraft['discount']> => ({
  mode: fraction === 1 ? 'none' : 'byRate',
  rate: times(fraction, 10),
})
export const setRate = (draft: SaleDraft, fraction: number) => Object.assign(draft.discount, rateOf(fraction))

const dropContractLines = (draft: SaleDraft) => (draft.lines = draft.lines.filter(line => !line.fromContract))

/** Removes the contract with its lines and its rate. */
export function clearContractSelection(draft: SaleDraft) {
  // Must run before the id is emptied below. Without a contract the discount is the customer's own
  // or an agreed one, and stays.
  if (draft.params.contractId) setRate(draft, 1)
  Object.assign(draft.params, { contractId: null, selectedContractNo: '', sourceType: undefined })
  draft.contractItemsFrozen = false
  dropContractLines(draft)
}

export function chooseRequirement(draft: SaleDraft, type: number, name: string) {
  const { params } = draft
  // Compares the former type with the new one, so it has to come before `requirementType` is
  // overwritten. Between two types that both need a contract, the contract stays.
  if (needsContract(params.requirementType) && !needsContract(type)) clearContractSelection(draft)
  Object.assign(params, { requirementType: type, requirementTypeDesc: name })
  if (type === requirement.parts) {
    // Fills in blanks only; a receiver who was already named is kept.
    params.receiver ||= params.contactMan
    params.receiverPhone ||= params.contactPhone
  }
  // Each choice of a type resets the payment: a gift is free and loses its date, accident parts
  // may be paid until the latest day, and other types are due today.
  setPayCondition(
    params,
    { [requirement.gift]: 'FREE', [requirement.accident]: 'PAYMENT_DATE' }[type] ?? 'SPOT_PAYMENT',
  )
}

export const neverFree: Record<number, string> = {
  [requirement.contract]: '需求类型为合同销售,，付款条件不允许选择免费',
  [requirement.accident]: '需求类型为事故车配件时,，付款条件不允许选择免费',
}

/**
 * The expected day follows from the urgency: `RESERVE` on 1 March gives 29 March. `SHUTDOWN` means
 * today, which is why the days are compared with undefined and not merely tested for truth. An
 * unknown code leaves the day as it is.
 */
export function classify(params: SaleParams, code: string) {
  const days = { RESERVE: 28, URGENT: 3, SHUTDOWN: 0 }[code]
  params.orderClassification = code
  if (days !== undefined) params.expectReceiveDate = dayText(dayjs().add(days, 'day'))
}

/** Replaces dates that have passed with the usual ones. */
export function renewDates(params: SaleParams) {
  const today = dayText()
  // Days written as year, month and day sort as text in the order of time, so a plain `<` will do.
  // Today itself has not passed. The stored name is handed on, or the usual one would replace it.
  if (params.repaymentDate < today) setPayCondition(params, params.payCondition, params.payConditionName)
  if (params.expectReceiveDate >= today) return
  // Emptied first, because `classify` doesn't touch the day for a code it doesn't know, and the
  // passed one would remain.
  params.expectReceiveDate = ''
  classify(params, params.orderClassification)
}

export function populateFromContract(draft: SaleDraft, contract: PartsContract) {
  const { params } = draft
  const { id, contractNo, crmNo = '', buyerName = '', buyerPhone = '', buyerTaxNo = '' } = contract
  // The terms may be a single object, a list or absent; the first entry counts, and without one
  // each value falls back to its default.
  const terms = [contract.terms].flat()[0] ?? {}
  const { province = '', city = '', district = '' } = terms
  // After a change of the sale's type, the former contract is known only by its customer.
  const isAnother = params.contractId ? params.contractId !== id : params.crmNo && params.crmNo !== crmNo
  const payDate = contract.repaymentDate || terms.payDate
  // Clears what the former contract left before the new one is filled in. For a first contract, or
  // the same one again, this is skipped, so an address typed beforehand survives where the
  // contract names none.
  if (isAnother) {
    clearContractSelection(draft)
    Object.assign(params, noPlace)
    setPayCondition(params, 'PAYMENT_DATE')
  }
  draft.contractItemsFrozen = false

  // The address and the repayment date fall back to those of the draft, while the receiver is
  // emptied if the contract doesn't name one.
  Object.assign(params, {
    sourceType: 'CONTRACT',
    payCondition: 'PAYMENT_DATE',
    payConditionName: '指定还款日期',
    repaymentDate: payDate ? dayText(payDate) : params.repaymentDate,
    receiver: terms.consignee || contract.consignee || '',
    receiverPhone: terms.consigneePhone || contract.consigneePhone || '',
    address: terms.address || terms.deliveryAddress || params.address,
    crmNo,
    contactMan: buyerName,
    contactPhone: buyerPhone,
    contractId: id,
    contractNo,
    selectedContractNo: contractNo,
  })
  // The parts of a place are replaced together. If a contract names only its province, the old
  // city must not stay beside it.
  if (province || city || district)
    Object.assign(params, {
      province,
      city,
      district,
      fullAddress: [terms.provinceName, terms.cityName, terms.districtName].join(''),
    })
  // Read before `crmInfo` is replaced, since the identity number is kept only if the buyer has the
  // same name as before.
  const { personName, personIdCard } = params.crmInfo
  params.crmInfo = {
    ...blankCustomer(buyerTaxNo ? 'ENTERPRISE' : 'INDIVIDUAL'),
    telephone: buyerPhone,
    ...(buyerTaxNo
      ? { companyName: buyerName, businessLicenseNo: buyerTaxNo }
      : { personName: buyerName, personIdCard: personName === buyerName ? personIdCard : '' }),
  }
  if (buyerTaxNo) params.invoiceFlag = invoiceFlags.wanted
  // Turns percent into the scale of ten, 85 into 8.5. A contract without a rate leaves the
  // discount as it stands at this point.
  if (contract.discountRate)
    Object.assign(draft.discount, { mode: 'byRate', rate: divide(contract.discountRate, 10, 4) })

  // Joins both lists of papers; an address that occurs in both is shown once, and empty ones are
  // dropped.
  const papers = [...(contract.busiAttachDTOList ?? []), ...(contract.sealAttachDTOList ?? [])]
  draft.contractPhotos = asPhotos(uniq(papers.flatMap(one => one.attachUrlList ?? [])).filter(Boolean))
}

/** The names of the rows that must be filled in before the order can be saved. */
export function missingIn({ params, lines }: SaleDraft) {
  const { orgType, personName, personIdCard, companyName, businessLicenseNo, telephone } = params.crmInfo
  // A person has to give these details only if an invoice is wanted. Otherwise this is false, and
  // spreading false adds no rows.
  const ofPerson = params.invoiceFlag === invoiceFlags.wanted && {
    姓名: personName,
    身份证号: personIdCard,
    手机号: telephone,
  }
  // A value counts as filled in if it is truthy, so an order with 0 lines reports 配件. The
  // contract's row is true from the start for types that need none.
  const needed = {
    合同: !needsContract(params.requirementType) || params.contractId,
    联系人: params.contactMan,
    联系电话: params.contactPhone,
    所在地区: params.province && params.city && params.district,
    详细地址: params.address,
    配件: lines.length,
    ...(orgType === 'INDIVIDUAL'
      ? ofPerson
      : { 公司名称: companyName, 税号: businessLicenseNo, 手机号: telephone }),
  }
  return Object.keys(pickBy(needed, value => !value))
}

/**
 * Turns the scale of ten into a fraction, 8.5 into 0.85. The modes `none` and `byAmount` count as
 * 1, whatever rate is still stored.
 */
const fractionOf = ({ mode, rate }: SaleDraft['discount']) => (mode === 'byRate' ? divide(rate, 10, 6) : 1)

export function payableOf({ params, lines, discount }: SaleDraft) {
  // Comes first, as a free sale costs nothing whatever its discount. Otherwise parts for 200 cost
  // 170 with an amount of 30 off, and 180 at a rate of 9, or the full 200 if the type needs a
  // contract.
  if (params.payCondition === 'FREE') return 0
  if (discount.mode === 'byAmount') return minus(calcPartsTotalAmount(lines), discount.amount)
  return times(calcPartsTotalAmount(lines), needsContract(params.requirementType) ? 1 : fractionOf(discount))
}

export function checksOf(draft: SaleDraft): Check[] {
  const { params, lines, discount } = draft
  const { crmInfo } = params
  const wantsInvoice = params.invoiceFlag === invoiceFlags.wanted
  const isByAmount = discount.mode === 'byAmount'
  // The terms are checked on the finished request, so they see what will be sent. The discount is
  // checked on the draft instead, because the request leaves out a contract's rate.
  return [
    ...termsChecks(requestOf(draft)),
    ...(wantsInvoice ? buyerChecks(crmInfo) : []),
    [!isByAmount && !fractionOf(discount), '折扣不能为空'],
    ...discountChecks(
      calcPartsTotalAmount(lines),
      isByAmount
        ? { reduction: Number(discount.amount) }
        : { discount: fractionOf(discount), workOrderId: params.workOrderId },
    ),
  ]
}

/** The values that determine the sum, and the terms of payment. */
export const termsOf = ({ params, lines, discount }: SaleDraft) => [
  materialListOf(lines),
  discount.mode === 'byAmount' && discount.amount,
  fractionOf(discount),
  pick(params, ['requirementType', 'contractId', 'payCondition', 'repaymentDate']),
]

/**
 * Builds the request from the draft without changing it, so it can also serve for checks before
 * anything is saved.
 */
export function requestOf({
  params,
  lines,
  discount,
  discountPhotos,
  contractPhotos,
}: SaleDraft): SaleRequest {
  const { orgType } = params.crmInfo
  const isByAmount = discount.mode === 'byAmount'
  // The stored values are spread first and the derived ones follow, since the later key wins, even
  // with undefined. Papers for a discount are dropped when there is none, and a company gets an
  // invoice whatever flag the draft holds.
  return {
    ...omit(params, ['borrowNos', 'status']),
    // These two replace what a stored order had.
    discount: isByAmount || needsContract(params.requirementType) ? undefined : fractionOf(discount),
    reduceAmount: isByAmount ? Number(discount.amount) : undefined,
    orgType,
    materialList: materialListOf(lines),
    attachUrlList: discount.mode === 'none' ? [] : discountPhotos.map(photo => photo.url),
    contractUrlList: contractPhotos.map(photo => photo.url),
    invoiceFlag: orgType === 'ENTERPRISE' ? invoiceFlags.wanted : params.invoiceFlag,
    repaymentDate: endOfDay(params.repaymentDate),
  }
}
