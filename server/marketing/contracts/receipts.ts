/*
 * Follows the receipts for shipped trucks from their approval to the electronic seal or to the
 * return of the signed paper. A receipt has a status of its own and an approval beside it, and
 * both are needed to tell where it stands: the status leaves 待审核 once the approval passes, and
 * `step` governs the moves after that. A truck is free for a new receipt if no valid, unrevoked
 * one holds it. The development pages at the end take the part of the seal platform and of the
 * office, and complete the last move by hand.
 */
import { customerCates } from '@/api/customerBook'
import {
  authenticationStatuses,
  contractRoles,
  receiptStatuses,
  sealTypes,
  signerCategories,
  type NewReceipt,
  type SignerParty,
} from '@/api/marketing/shippingReceipt'
import { seedsWithRequests } from '@server/core/approvals'
import { cast } from '@server/core/cast'
import { collection, type Stored } from '@server/core/database'
import { developmentRoute } from '@server/core/development'
import { demoPhoto } from '@server/core/files'
import { html, htmlPage } from '@server/core/html'
import { hasRole, isWorking, members } from '@server/core/people'
import { steps } from '@server/core/records'
import { refuseUnless } from '@server/core/refusal'
import { salesMarket } from '@server/marketing/salesCustomers'
import { refusalsIn } from '@server/office/todos'
import { daysAgo } from './demo'
import type { Contract } from './kinds'
import { contractOf, looksAfterContract, saleOrders, shipmentsOf } from './orders'
import { contractRequests, isValid, stateOf } from './requests'

/** A rejected or withdrawn receipt stays "待审核", with the state of its approval. */
export type ReceiptState = '待审核' | '电子签章中' | '电子已签章' | '纸质已审核' | '纸质已回司' | '已撤销'

/**
 * While `status` is 待审核, `stateOf` has to be asked whether the receipt waits, was refused or was
 * withdrawn.
 */
export interface Receipt extends NewReceipt {
  status: ReceiptState
  createTime: string
  /**
   * Each receipt needs an approval of its own, because the callback for a passed approval finds
   * the receipt by this id alone.
   */
  auditFlowId: number
  remindedAt?: string
}

/**
 * Computed anew on each call, so members who have stopped working or lost the role drop out.
 */
export const serviceEngineers = () =>
  members
    .all(one => hasRole(one, '服务工程师') && isWorking(one))
    .map(({ name, domainAccount }) => ({ name, domainAccount }))

/** The parties that sign a receipt. The seal platform certifies only companies, so persons sign on paper. */
export function partiesOf({ customerId, buyer }: Contract): SignerParty[] {
  // The customer of a contract must exist in the sales book. One without contacts gives a buyer
  // with no candidates, and then no signer can be preselected.
  const { customerCate, contactInfos = [] } = salesMarket.customers.get(customerId)!
  const certified = {
    customerCategory: signerCategories.company,
    authenticationStatus: authenticationStatuses.certified,
    authenticationStatusName: '已认证',
  }
  const person = {
    customerCategory: signerCategories.person,
    authenticationStatus: authenticationStatuses.missing,
    authenticationStatusName: '未认证',
  }
  // The buyer's certification follows from the category of the customer, while the seller is
  // certified in any case. The category is compared as text, so a number and its string count as
  // the same.
  return [
    {
      contractRole: contractRoles.buyer,
      contractRoleName: '买受方',
      signPartyName: buyer,
      signerCandidates: contactInfos.map(({ id, name = '' }) => ({
        individualId: Number(id),
        individualName: name,
      })),
      ...(String(customerCate) === customerCates.person ? person : certified),
    },
    {
      contractRole: contractRoles.seller,
      contractRoleName: '出卖方',
      signPartyName: 'Korvel卡车销售公司',
      signerCandidates: [
        { individualId: cast.factoryClerk.memberId, individualName: cast.factoryClerk.name },
      ],
      ...certified,
    },
  ]
}

/**
 * Asks for the chosen seal and not for the status, because 待审核 is shared by both ways.
 */
const isElectronic = ({ sealType }: Receipt) => sealType === sealTypes.electronic

export const pageOfReceipt = ({ id }: { id: number }) =>
  `/marketing/crm/shippingReceipt/detail?id=${id}&receiptStatus=${receiptStatuses.inApproval}`

/**
 * The status is written directly, since `step` has no move out of 待审核: the approval alone lets a
 * receipt go on. The kind of seal then decides between signing on the platform and waiting for the
 * paper.
 */
export const receiptRequests = contractRequests('车辆签收单', {
  passed({ id }) {
    const receipt = receipts.only({ auditFlowId: id })
    receipts.update(receipt.id, {
      status: isElectronic(receipt) ? '电子签章中' : '纸质已审核',
    })
  },
})

/** Demo receipts, each with the id of its contract. Those of the latest shipments are still under way. */
function demoReceipts() {
  // Trucks signed for within the last day are left out, so they remain available for a new
  // receipt.
  const shipments = shipmentsOf(saleOrders.all(({ signedAt }) => Boolean(signedAt && signedAt < daysAgo(1))))
  const underWay: ReceiptState[] = [
    '待审核',
    '电子签章中',
    '纸质已审核',
    '待审核',
    '电子签章中',
    '纸质已审核',
  ]
  // Newest first, and this has to happen before `map`, which hands out the states under way in
  // that order.
  return shipments
    .sort(([a], [b]) => b.signedAt!.localeCompare(a.signedAt!))
    .map((orders, index): Receipt & { id: number } => {
      // The first order stands for the whole shipment. `shipmentsOf` groups by contract and way of
      // delivery, so these are the same for all its trucks.
      const [{ signedAt: createTime = '', deliveType }] = orders
      const contract = contractOf(orders[0])
      const isOfChen = contract.ownerId === cast.salesperson.memberId
      // `shift` runs just for this salesperson's shipments, so his latest six get the states under
      // way. Once the list is used up it gives undefined and the index decides, as it does for the
      // others: 3 gives 纸质已回司, 4 and 5 give 电子已签章.
      const status = (isOfChen && underWay.shift()) || (index % 3 ? '电子已签章' : '纸质已回司')
      const parties = partiesOf(contract).map(party => ({ ...party, signer: party.signerCandidates[0] }))
      return {
        id: contract.id,
        contractId: contract.id,
        deliveType,
        receiptVinDTOS: orders.map(({ vin }) => ({ truckVin: vin! })),
        actualReceiptDate: createTime,
        serviceEngineer: serviceEngineers()[0],
        ...(status.startsWith('电子')
          ? { sealType: sealTypes.electronic, contractSignatureRecordDTOList: parties }
          : {
              sealType: sealTypes.onPaper,
              attachments: [{ url: demoPhoto('车辆签收单'), fileName: '车辆签收单.jpg' }],
            }),
        status,
        createTime,
        auditFlowId: receiptRequests.demo(
          contract,
          createTime,
          status === '待审核' ? 'waiting' : 'passed',
          pageOfReceipt(contract),
        ),
      }
    })
}

export const receipts = collection<Receipt>('receipts', demoReceipts)
seedsWithRequests.push(receipts)

/** Whether a later receipt has taken the truck over from a refused one. A withdrawn receipt doesn't count. */
const hasSuccessor = ({ id }: Stored<Receipt>, vin: string) =>
  receipts
    .all(one => one.id > id && stateOf(one) !== 'withdrawn')
    .some(one => one.receiptVinDTOS.some(({ truckVin }) => truckVin === vin))
// A refused receipt isn't corrected but replaced. If it held A and B and a later one holds just A,
// the to-do stays because of B. It goes once later receipts cover both, even if these are refused,
// as they then have a to-do of their own.
refusalsIn(
  receipts,
  receipt =>
    stateOf(receipt) === 'rejected' &&
    receipt.receiptVinDTOS.some(({ truckVin }) => !hasSuccessor(receipt, truckVin)) &&
    receipt.auditFlowId,
  () => '/marketing/crm/shippingReceipt/index', // a new receipt is made from the list
  looksAfterContract,
)

/**
 * A reminder leaves the status as it is, but is listed here so that it is tied to receipts that
 * are out for signing. A receipt on paper can't be revoked.
 */
export const step = steps(receipts, 'status', {
  remind: [['电子签章中'], '电子签章中'],
  revoke: [['电子签章中'], '已撤销'],
  seal: [['电子签章中'], '电子已签章'],
  takeBack: [['纸质已审核'], '纸质已回司'],
})

/** The shipped trucks without a valid receipt. */
export function ordersWithoutReceipt() {
  // Both tests are needed. A revoked receipt had passed its approval, so `isValid` alone would
  // keep its trucks taken. A refused one still has the status 待审核, so the status alone would do
  // the same.
  const standing = receipts.all(one => one.status !== '已撤销' && isValid(one))
  const taken = new Set(standing.flatMap(one => one.receiptVinDTOS).map(one => one.truckVin))
  // Orders have a VIN well before they are shipped, so it is present wherever the first test
  // holds.
  return saleOrders.all(({ shippedAt, vin }) => Boolean(shippedAt) && !taken.has(vin!))
}

/** The person who has sealed a truck's receipt for its buyer. On paper, no name is recorded. */
export const sealerOf = (vin: string | undefined) =>
  receipts
    .find(one => one.status === '电子已签章' && one.receiptVinDTOS.some(({ truckVin }) => truckVin === vin))
    ?.contractSignatureRecordDTOList?.find(one => one.contractRole === contractRoles.buyer)?.signer
    ?.individualName

// Plays the seal platform, and the office to which the paper returns.

const form = (receipt: Stored<Receipt>) =>
  html`<form method="post">
    <h2>${contractOf(receipt).contractNumber} ${contractOf(receipt).buyer}</h2>
    <p><small>${receipt.status} · ${receipt.receiptVinDTOS.map(one => one.truckVin).join('、')}</small></p>
    <button name="id" value="${receipt.id}">${isElectronic(receipt) ? '完成签章' : '纸质单回司'}</button>
  </form>`

developmentRoute('receipts', http => {
  // Receipts that wait for the seal and those that wait for the paper share one list, with the
  // latest first.
  const waiting = receipts.all(one => step.seal.isPossible(one) || step.takeBack.isPossible(one)).toReversed()
  return http.html(htmlPage('电子签章与纸质回司', waiting.length ? waiting.map(form) : '没有待处理的签收单'))
})

// Takes the id from the button that was pressed, as each receipt on the page has its own form.
developmentRoute(
  'receipts',
  async http => {
    const receipt = receipts.get(String((await http.req.parseBody()).id))
    refuseUnless(receipt, '签收单不存在')
    // The kind of seal picks the move, and the status must still allow it, for instance if the
    // page was opened before the receipt was revoked.
    step[isElectronic(receipt) ? 'seal' : 'takeBack'](receipt)
    // After a 303 the browser loads the list with GET, so reloading the page doesn't send the form
    // again.
    return http.redirect('receipts', 303)
  },
  'post',
)
