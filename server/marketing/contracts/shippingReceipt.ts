/*
 * Handles the receipts that buyers sign for shipped trucks, from shipments that still lack one to
 * sealed or paper receipts. `createReceipt` rebuilds what was sent from the contract and its open
 * orders, stores it as 待审核 and then asks for the approval whose id the receipt keeps. Lists,
 * details and previews read through `seenReceipts`, while withdrawing, reminding and revoking go
 * through `ownReceipts`. `rowOf` makes the columns that shipments and receipts share,
 * `receiptRecord` adds the state of the seal, and `receiptInApproval` adds the approval on top.
 */
import { omit } from 'es-toolkit'
import { factory, salesForce } from '@/api/audience'
import * as api from '@/api/marketing/shippingReceipt'
import { approvalWith, withdraw } from '@server/core/approvals'
import { actTypes } from '@server/core/approvers'
import { isDay, nowText } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { pdf } from '@server/core/documents'
import { saveMadeFile, requireFile } from '@server/core/files'
import { finds, pageOf } from '@server/core/lists'
import { withRoot } from '@server/core/params'
import { nameOf } from '@server/core/people'
import { visible } from '@server/core/records'
import { refuseFuture, refuseUnless, refuseWrong } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { mayChange, newestFirst, ownContracts, responsibleNameOf } from './contracts'
import { contractOf, orderWithVin, readsContractOf, shipmentsOf } from './orders'
import {
  ordersWithoutReceipt,
  partiesOf,
  receiptRequests,
  pageOfReceipt,
  receipts,
  serviceEngineers,
  step,
  type Receipt,
  type ReceiptState,
} from './receipts'
import { auditOf } from './requests'

const seenReceipts = visible(receipts, '签收单', readsContractOf, one => one.auditFlowId)
/**
 * Reading a receipt follows the right to read its contract. Acting on one takes the right to
 * change that contract.
 */
const ownReceipts = visible(receipts, '签收单', (one, call) => mayChange(contractOf(one), call))

/**
 * What a stored receipt and a shipment without one have in common. For such a shipment the id is
 * that of its first order, not of a receipt.
 */
type Consignment = Pick<Stored<Receipt>, 'id' | 'contractId' | 'deliveType' | 'receiptVinDTOS'>

/**
 * Needs at least one truck, since the departure date is taken from the first. The delivery number
 * is the count of trucks, so three VINs give 3.
 */
function rowOf<Given extends Consignment>(given: Given) {
  const contract = contractOf(given)
  return {
    ...given,
    contractNumber: contract.contractNumber,
    buyer: contract.buyer,
    departureDate: orderWithVin(given.receiptVinDTOS[0].truckVin)!.shippedAt,
    deliveryNumber: given.receiptVinDTOS.length,
    responsiblePerson: responsibleNameOf(contract),
  }
}

/** A receipt that is sealed or being sealed, without its approval. */
const receiptRecord = (receipt: Stored<Receipt>): api.SignOffReceipt => ({
  ...omit(rowOf(receipt), ['auditFlowId']),
  creatorName: nameOf(approvalWith(receipt.auditFlowId).applicantId),
  contractStatusName: receipt.status,
  signStatusName: receipt.status === '电子已签章' ? '已签章' : receipt.remindedAt ? '已催办' : '待签章',
  contractSignatureRecordDTOList: receipt.contractSignatureRecordDTOList?.map(party => ({
    ...party,
    sendTime: auditOf(receipt).flowAuditTime,
  })),
})

/** Any other receipt, with its approval and the form of that, which its salesperson sees, too. */
function receiptInApproval(receipt: Stored<Receipt>): api.SignOffReceipt {
  // The row goes out twice, at the top level and again inside the form, where the trucks are
  // called `dtos`. `receiptRecord` has left out the approval's id, so it is put back here.
  const row = receiptRecord(receipt)
  const { auditFlowId, receiptVinDTOS: dtos } = receipt
  return { ...row, ...auditOf(receipt), auditFlowId, confirmTruckSignDTO: { ...row, dtos } }
}

/** The shipments without a receipt that the caller may read, the latest first. */
const openShipments = (call: Call) =>
  shipmentsOf(ordersWithoutReceipt().filter(order => readsContractOf(order, call)))
    .sort(([a], [b]) => b.shippedAt!.localeCompare(a.shippedAt!))
    .map(orders => {
      const [{ id, contractId, deliveType }] = orders
      const receiptVinDTOS = orders.map(({ vin }) => ({ truckVin: vin! }))
      // An order that isn't signed gives an empty day here, which the next line looks for.
      const signDays = orders.map(({ signedAt = '' }) => signedAt.slice(0, 10))
      // The receipt date is known only once every truck is signed, and is then the latest day:
      // 2027-03-02 and 2027-03-05 give the 5th, but a single unsigned truck leaves it empty.
      const actualReceiptDate = signDays.every(Boolean) ? signDays.sort().at(-1) : ''
      return { ...rowOf({ id, contractId, deliveType, receiptVinDTOS }), actualReceiptDate }
    })

/**
 * The tabs for looking up and for waiting have no entry, because they list open shipments and are
 * answered before this table is used.
 */
const tabs: Record<string, ReceiptState> = {
  [api.receiptStatuses.inApproval]: '待审核',
  [api.receiptStatuses.sealing]: '电子签章中',
  [api.receiptStatuses.sealed]: '电子已签章',
  [api.receiptStatuses.approvedOnPaper]: '纸质已审核',
  [api.receiptStatuses.returnedOnPaper]: '纸质已回司',
}

serve(api.queryReceiptList, salesForce, (query, call) => {
  const { receiptStatus, contractNumber: keyword, vinOrContractNumber = '' } = query
  if (receiptStatus === api.receiptStatuses.lookUp) {
    // The length is measured without outer blanks, so blanks can't make up for missing characters.
    refuseUnless(vinOrContractNumber.trim().length >= api.shortestLookUp, '请输入车架号或合同号(至少7位)')
    const found = openShipments(call).filter(({ contractNumber, receiptVinDTOS }) =>
      finds(vinOrContractNumber, contractNumber, ...receiptVinDTOS.map(one => one.truckVin)),
    )
    return pageOf(found, query)
  }
  // Takes a `Consignment`, so the same filter serves open shipments and stored receipts.
  const isWanted = (one: Consignment) => finds(keyword, contractOf(one).contractNumber, contractOf(one).buyer)
  if (receiptStatus === api.receiptStatuses.waiting)
    return pageOf(openShipments(call).filter(isWanted), query)
  const found = seenReceipts(call).all(one => one.status === tabs[receiptStatus] && isWanted(one))
  const { sealing, sealed } = api.receiptStatuses
  // Only the two tabs of electronic seals show receipts without their approval. The others need it
  // for their form.
  const view = receiptStatus === sealing || receiptStatus === sealed ? receiptRecord : receiptInApproval
  return pageOf(newestFirst(found), query, view)
})

serve(api.queryReceiptDetail, salesForce, ({ id }, call) => ({
  data: receiptRecord(seenReceipts.readableBy(call).need(id)),
}))
serve(api.queryAuditReceiptDetail, factory, ({ id }, call) => ({
  data: receiptInApproval(seenReceipts.readableBy(call).need(id)),
}))

// Without an approval's id, the log is that of all receipts for the contract.
serve(api.getOperateLog, factory, ({ busiId, auditFlowId, ...page }, call) => {
  // The ids are turned into numbers before they are compared with the stored ones. Access is
  // checked first, so a contract's log holds only receipts that the caller may read.
  const found = seenReceipts
    .readableBy(call)
    .all(one => (auditFlowId ? one.auditFlowId === Number(auditFlowId) : one.contractId === Number(busiId)))
  refuseUnless(found.length, '签收单不存在', 404)
  // The logs are joined receipt by receipt, not sorted by time across them.
  const log = found.flatMap(one => approvalWith(one.auditFlowId).log)
  return pageOf(log, page, ({ act, name, time, comment }) => ({
    operTypeDesc: actTypes[act].operTypeDesc,
    userName: name,
    time,
    comment,
  }))
})

serve(api.getReceiptSignerParty, salesForce, ({ contractId }, call) => ({
  data: partiesOf(ownContracts(call).need(contractId)),
}))
serve(api.queryServiceEngineerList, salesForce, page => ({ data: pageOf(serviceEngineers(), page) }))

// Every check comes before the insert, so a refused receipt leaves nothing stored and no approval
// started.
serve(api.createReceipt, salesForce, (sent, call) => {
  const contract = ownContracts(call).need(sent.contractId)
  const open = new Map(ordersWithoutReceipt().map(order => [order.vin, order]))
  const orders = sent.receiptVinDTOS.map(({ truckVin }) => {
    const order = open.get(truckVin)
    refuseUnless(order?.contractId === contract.id, `车辆${truckVin}未发运或已有签收单`)
    // Taking the truck out of the map makes a VIN that was sent twice fail the second time, as if
    // it already had a receipt.
    open.delete(truckVin)
    return order
  })

  // The parties and their people are known here. The sender only chooses who signs.
  const parties = partiesOf(contract).map(party => {
    const chosen = sent.contractSignatureRecordDTOList?.find(one => one.contractRole === party.contractRole)
    // The signer is taken from the party's own candidates. An id that isn't among them leaves the
    // party without a signer.
    const signer = party.signerCandidates.find(one => one.individualId === chosen?.signer?.individualId)
    return { ...party, signer }
  })
  // Values worked out here replace those sent. One delivered truck among several fetched ones
  // makes the whole receipt a delivery. Parties are kept only for an electronic seal, and
  // attachments only for paper.
  const receipt = {
    ...sent,
    deliveType: orders.some(order => order.deliveType === api.deliveTypes.delivered)
      ? api.deliveTypes.delivered
      : api.deliveTypes.fetched,
    serviceEngineer: serviceEngineers().find(
      one => one.domainAccount === sent.serviceEngineer?.domainAccount,
    ),
    contractSignatureRecordDTOList: sent.sealType === api.sealTypes.electronic ? parties : undefined,
    attachments: sent.sealType === api.sealTypes.onPaper ? sent.attachments : undefined,
  }
  // Checks the receipt as put together above, not as sent, so a signer or engineer that wasn't
  // recognised is already missing here.
  refuseWrong(api.receiptChecks(receipt))
  refuseUnless(isDay(receipt.actualReceiptDate), '请选择签收日期')
  refuseFuture('签收日期', receipt.actualReceiptDate)
  receipt.attachments?.forEach(({ url }) => requireFile(url))
  // The approval needs the page of the stored receipt, so the receipt comes first, with 0 for an
  // approval. `stateOf` takes 0 as passed, so keep the update right behind the insert, with no
  // await between them.
  const stored = receipts.insert({ ...receipt, status: '待审核', createTime: nowText(), auditFlowId: 0 })
  receipts.update(stored.id, { auditFlowId: receiptRequests.ask(contract, call, pageOfReceipt(stored)) })
})

serve(api.getWithdrawNew, salesForce, ({ auditId }, call) => {
  // The approval is reached through a receipt that the caller may change, so the id of some other
  // approval finds nothing here.
  withdraw(ownReceipts(call).need(one => one.auditFlowId === auditId).auditFlowId, call.member)
})
serve(api.remindReceipt, salesForce, (ids, call) => {
  // The time makes `receiptRecord` show 已催办 until the receipt is sealed.
  for (const id of ids) step.remind(ownReceipts(call).need(id), { remindedAt: nowText() })
})
serve(api.revokeReceipt, salesForce, (ids, call) => {
  for (const id of ids) step.revoke(ownReceipts(call).need(id))
})

serve(api.previewReceipt, salesForce, async ({ id }, call) => {
  const receipt = seenReceipts.readableBy(call).need(id)
  // A paper receipt has no list of parties, and the lines below read that list without checking
  // for it.
  refuseUnless(receipt.sealType === api.sealTypes.electronic, '纸质签收单没有电子文件')
  // The seal's state belongs to the whole receipt, so each party's line shows the same one.
  const { contractNumber, buyer, signStatusName } = receiptRecord(receipt)
  const content = await pdf('车辆签收单', [
    `合同号：${contractNumber}`,
    `买受方：${buyer}`,
    `签收日期：${receipt.actualReceiptDate.slice(0, 10)}`,
    '',
    ...receipt.receiptVinDTOS.map(({ truckVin }) => `${truckVin}  ${orderWithVin(truckVin)!.modelName}`),
    '',
    ...receipt.contractSignatureRecordDTOList!.map(
      party => `${party.contractRoleName}：${party.signPartyName}（${signStatusName}）`,
    ),
  ])
  // The address gets its origin here: `serve` adds it to the addresses in an answer, but can't find them in Base64.
  const address = withRoot(saveMadeFile(`车辆签收单${contractNumber}.pdf`, content), call.address(''))
  return { data: { downUrl: Buffer.from(address).toString('base64') } }
})
