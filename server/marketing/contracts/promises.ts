/*
 * Keeps the trucks promised as a gift with a contract, and the requests that count them as
 * delivered or take that back. How many are fulfilled isn't stored: it is summed from the requests
 * whose approval has passed, so a decision changes the result without touching the promise.
 * `commitmentCashIn` checks a request against what is still possible, asks for an approval and
 * appends the request. The list and the details page read the same derived row, and refused
 * fulfilments become to-dos until a newer request replaces them.
 */
import dayjs from 'dayjs'
import { omit, sumBy } from 'es-toolkit'
import { factory, salesForce } from '@/api/audience'
import * as api from '@/api/marketing/marketingPromise'
import { approvals, approvalWith, seedsWithRequests } from '@server/core/approvals'
import { isDay } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import { requireFile } from '@server/core/files'
import { finds, latestBy, pageOf } from '@server/core/lists'
import { nameOf } from '@server/core/people'
import { visible } from '@server/core/records'
import { refuseUnless } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { refusalsIn } from '@server/office/todos'
import { contracts, mayChange } from './contracts'
import { contractOf, looksAfterContract, readsContractOf } from './orders'
import { contractRequests, stateOf } from './requests'

/** Trucks that were promised with a contract, as a gift. */
interface Commitment {
  contractId: number
  productName: string
  taxPrice: number
  commitmentDate: string
  productCount: number
  /**
   * Requests to count trucks as delivered for the promise, or to take that back if `cashNum` is below 0. Requests
   * without an approval are older than the app.
   */
  requests: (Pick<api.CashIn, 'cashDate' | 'cashNum' | 'remark' | 'fileList'> & { auditFlowId?: number })[]
}

/** A demo promise has the id of its contract. */
export const promises = collection<Commitment>('marketingPromises', () =>
  contracts
    .demo(one => Boolean(one.signDate))
    .map(({ id, signDate, products: [{ modelName, unitPrice }] }) => {
      // The remainder is 0, 1 or 2 and `productCount` is 2 or 3, so a demo promise can't be
      // overfulfilled. Id 5 gives 2 of 3, id 2 gives 2 of 2, and id 3 gives 0, which leaves the
      // list of requests empty.
      const cashNum = id % 3
      const fulfilled = { cashDate: signDate!, cashNum, remark: '随首批车辆交付', fileList: [] }
      return {
        id,
        contractId: id,
        productName: modelName,
        taxPrice: unitPrice,
        commitmentDate: dayjs(signDate).add(6, 'month').format('YYYY-MM-DD'),
        productCount: 2 + (id % 2),
        requests: cashNum ? [fulfilled] : [],
      }
    }),
)
seedsWithRequests.push(promises)

/**
 * The to-dos and the approvals both link here, and the id of the promise is read back from the
 * query.
 */
const pageOfPromise = ({ id }: { id: number }) => `/marketing/crm/marketingPromise/details?id=${id}`

/**
 * Whether a refused request still has to be corrected. It doesn't if another of its kind was sent after the refusal
 * and not withdrawn.
 */
function isToCorrect(one: Commitment['requests'][number], { requests }: Commitment) {
  if (stateOf(one) !== 'rejected') return false
  // The last entry in the log of a rejected approval is taken as the time of the refusal.
  const refused = approvalWith(one.auditFlowId).log.at(-1)!.time
  // New requests are appended, so those behind this one were sent later. The sign of `cashNum`
  // tells fulfilments from cancellations.
  const later = requests
    .slice(requests.indexOf(one) + 1)
    .filter(other => other.cashNum > 0 === one.cashNum > 0 && stateOf(other) !== 'withdrawn')
  // With a refusal at 10:00, a request sent at 09:00 was already under way and replaces nothing,
  // but one sent at 11:00 does. Without later requests, `every` is true and the correction is
  // still due.
  return later.every(({ auditFlowId }) => approvalWith(auditFlowId).createTime < refused)
}

/** Only refused fulfilments have to be corrected. After a refused cancellation the trucks stay fulfilled. */
refusalsIn(
  promises,
  promise => promise.requests.findLast(one => one.cashNum > 0 && isToCorrect(one, promise))?.auditFlowId,
  pageOfPromise,
  looksAfterContract,
)

const cashRequests = contractRequests('营销承诺兑现')
const seenPromises = visible(promises, '营销承诺', readsContractOf, ({ requests }) =>
  requests.map(one => one.auditFlowId),
)

/**
 * Cancellations are negative, so passed requests of 2 and -1 give 1. Waiting and refused ones add
 * 0.
 */
export const fulfilledOf = ({ requests }: Commitment) =>
  sumBy(requests, one => (stateOf(one) === 'passed' ? one.cashNum : 0))

function promiseRow(promise: Stored<Commitment>): api.MarketingPromise {
  const { id, productName, commitmentDate, productCount } = promise
  const commitmentNum = fulfilledOf(promise)
  // 3 of 3 gives 2, 1 of 3 gives 1 and 0 of 3 gives 0. The number is also the index of the text
  // below, so the sum must not fall below 0.
  const commitmentStatus = commitmentNum === productCount ? 2 : Math.sign(commitmentNum)
  return {
    id,
    contractNo: contractOf(promise).contractNumber,
    buyer: contractOf(promise).actualBuyer,
    productName,
    commitmentDate,
    productCount,
    commitmentNum,
    commitmentStatus,
    commitmentStatusText: ['未兑现', '部分兑现', '已兑现'][commitmentStatus],
  }
}

serve(api.commitmentMyQuery, salesForce, ({ keyWord, ...page }, call) => {
  const found = seenPromises(call)
    .all(one => finds(keyWord, contractOf(one).contractNumber, one.productName))
    .sort(latestBy('commitmentDate'))
  return pageOf(found, page, promiseRow)
})

/**
 * `cashNum` keeps its sign here. Without an approval there is no applicant, so the owner of the
 * contract is named instead.
 */
const recordsOf = (promise: Stored<Commitment>) =>
  promise.requests
    .filter(one => stateOf(one) !== 'withdrawn')
    .map(one => ({
      ...omit(one, ['fileList']),
      files: one.fileList.map(({ wfxFileId: url, fileName }) => ({ url, fileName })),
      cashPerson: nameOf(approvals.get(one.auditFlowId)?.applicantId ?? contractOf(promise).ownerId),
      isWaiting: stateOf(one) === 'waiting',
      isRefused: stateOf(one) === 'rejected',
      isToCorrect: isToCorrect(one, promise),
    }))

serve(api.commitmentDetail, factory, ({ id }, call) => {
  const promise = seenPromises.readableBy(call).need(id)
  return {
    ...promiseRow(promise),
    taxPrice: promise.taxPrice,
    commitmentDetailList: recordsOf(promise),
  }
})

serve(api.commitmentCashIn, salesForce, ({ id, cashInType, cashNum, ...request }, call) => {
  // All checks come before `ask`, so a refused call leaves neither an approval nor a request
  // behind.
  const promise = seenPromises(call).need(id)
  const contract = contractOf(promise)
  refuseUnless(mayChange(contract, call), '只能兑现自己的承诺')
  refuseUnless(isDay(request.cashDate), '请选择时间')
  refuseUnless(Number.isInteger(cashNum) && cashNum >= 1, '数量应为大于0的整数')
  request.fileList.forEach(file => requireFile(file.wfxFileId))

  const isFulfilment = cashInType === api.cashInTypes.fulfil
  // The limit is worked out from the same row and records that the details page gets, so both
  // start from the same numbers.
  const most = api.mostToCashIn(
    { ...promiseRow(promise), commitmentDetailList: recordsOf(promise) },
    cashInType,
  )
  refuseUnless(cashNum <= most, `最多还能${isFulfilment ? '兑现' : '取消兑现'}${most}辆`)

  // The caller sends a positive number either way. Taking back 2 trucks is stored as -2, which is
  // what `fulfilledOf` and `isToCorrect` rely on.
  const asked = {
    ...request,
    cashNum: isFulfilment ? cashNum : -cashNum,
    auditFlowId: cashRequests.ask(contract, call, pageOfPromise(promise)),
  }
  // The new request has to go last, because `isToCorrect` and the to-dos take the position as the
  // order of sending.
  promises.update(id, { requests: [...promise.requests, asked] })
})
