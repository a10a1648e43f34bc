import { range, sumBy } from 'es-toolkit'
import { expect } from 'vitest'
import * as insurance from '@/api/marketing/insurance'
import { commitmentCashIn } from '@/api/marketing/marketingPromise'
import { marketingAdd } from '@/api/marketing/salesContract'
import * as api from '@/api/marketing/shippingReceipt'
import { cast } from '@server/core/cast'
import { thisMonth, today } from '@server/core/clock'
import { demoPhoto } from '@server/core/files'
import { hangzhou } from '@server/marketing/cast'
import { expectEqual, idIn, requestIn, ways, type Dice, type RandomWork } from '@server/randomWork'
import { backend, person } from '@server/testing'
import { contractOf, ordersOf, saleOrders } from './orders'
import { fulfilledOf, promises } from './promises'
import { ordersWithoutReceipt, receipts, serviceEngineers, type Receipt } from './receipts'
import { openVins, registrations, registrationsOf, registrationTasks, vinsOf } from './registrations'
import { isValid, stateOf } from './requests'
import { stockPlans } from './salesContracts'

const chen = person(cast.salesperson)
const branchHead = person(cast.branchHead)
/**
 * Steps that act as this salesperson pick from his own contracts, as ownership decides much of
 * what a member may do.
 */
const isChens = (one: { contractId: number }) => contractOf(one).ownerId === chen.member.id
const picture = [{ url: demoPhoto('证件'), fileName: '证件.jpg' }]

/**
 * One booking covers all the trucks, whereas the form for Beidou below has a booking for each
 * truck.
 */
const insure = (id: number, vins: string[], who = chen) =>
  who(insurance.saveInsuranceRegister, [
    {
      insuranceId: id,
      registerStatus: 'submit',
      vins: vins.map(truckVin => ({ truckVin })),
      insuranceName: '安途财险',
      insuranceStartDate: thisMonth(),
      ...hangzhou,
      attachments: picture,
    },
  ])
/**
 * The plate is made from the end of the VIN, so one ending in 00123 gets 浙A00123D. Trucks that
 * differ in their last five characters get different plates.
 */
const registerWithBeidou = (id: number, vins: string[], who = chen) =>
  who(insurance.saveOrSubmitBeiDouDataApproval, {
    registrationType: insurance.registrationTypeMap.all,
    notOperateLicenseReason: '',
    bookingNewDTOList: vins.map(vin => ({
      insuranceId: id,
      registerStatus: 'submit',
      vin,
      carNumber: `浙A${vin.slice(-5)}D`,
      bdsStartDate: today(),
      operateLicense: insurance.operateLicenses.yes,
      driverAttachments: [],
      bdsAttachments: picture,
    })),
  })
/**
 * Both helpers take the same arguments, so a kind is enough to choose the form.
 */
const forms = { insurance: insure, beidou: registerWithBeidou }
type Kind = keyof typeof forms
/**
 * The to-do carries the document number of the task as its `bizNo`. All trucks that are still open
 * go into one submission, since the to-do stays as long as one of them is left.
 */
const register = (kind: Kind) => (todo: { bizNo: string }, who: typeof chen) => {
  const task = registrationTasks.only({ documentNumber: todo.bizNo })
  return forms[kind](task.id, openVins(task, kind), who)
}

/**
 * The picks are independent, so one item can come up twice. The step for receipts removes such
 * duplicates, while the others send them on.
 */
const someOf = <T>({ upTo, oneOf }: Dice, all: T[]) => range(upTo(3)).map(() => oneOf(all))

export const randomWork: RandomWork = {
  steps: {
    async 'make a receipt for trucks'(dice) {
      // A random truck decides the contract, and the trucks are then drawn from that contract
      // alone, because a receipt belongs to a single one.
      const { contractId } = dice.oneOf(ordersWithoutReceipt().filter(isChens))
      const { data: parties = [] } = await chen(api.getReceiptSignerParty, { contractId })
      const orders = ordersWithoutReceipt().filter(one => one.contractId === contractId)
      return chen(api.createReceipt, {
        contractId,
        deliveType: api.deliveTypes.delivered,
        receiptVinDTOS: [...new Set(someOf(dice, orders))].map(({ vin }) => ({ truckVin: vin! })),
        actualReceiptDate: today(),
        sealType: dice.oneOf(Object.values(api.sealTypes)),
        attachments: [{ url: demoPhoto('签收单') }],
        serviceEngineer: serviceEngineers()[0],
        contractSignatureRecordDTOList: parties.map(party => ({
          ...party,
          signer: party.signerCandidates[0],
        })),
      })
    },
    'seal a receipt, or get it back on paper': dice =>
      backend.request('/development/receipts', {
        method: 'POST',
        body: new URLSearchParams({ id: String(dice.oneOf(receipts.all(isChens)).id) }),
      }),
    'remind of a receipt, withdraw or revoke it'(dice) {
      // A rejected or withdrawn receipt also has the status 待审核, so the step may try to withdraw
      // one that is no longer waiting.
      const isOpen = (one: Receipt) => isChens(one) && ['待审核', '电子签章中'].includes(one.status)
      const { id, status, auditFlowId: auditId } = dice.oneOf(receipts.all(isOpen))
      // Withdrawing concerns the approval and takes its id. Reminding and revoking concern the
      // receipt and take a list of receipt ids.
      if (status === '待审核') return chen(api.getWithdrawNew, { auditId })
      return chen(dice.oneOf([api.remindReceipt, api.revokeReceipt]), [id])
    },

    'insure trucks, or register them with Beidou'(dice) {
      // The trucks are drawn from all of the task, not just the open ones, so repeated
      // registrations are attempted too. The rule that a truck is insured once depends on how
      // those are handled.
      const task = dice.oneOf(registrationTasks.all(isChens).slice(-4))
      const kind = dice.oneOf(Object.keys(forms) as Kind[])
      return forms[kind](task.id, someOf(dice, vinsOf(task)))
    },
    'register trucks with Beidou by groups, as in earlier versions'(dice) {
      // This form has a list of trucks for each group, with their plates in one text joined by
      // commas. With a single truck, one plate is enough.
      const task = dice.oneOf(registrationTasks.all(isChens).slice(-4))
      const proof = { carNumber: '浙A22222D', driverAttachments: picture, bdsAttachments: picture }
      return chen(insurance.saveBdsRegister, [
        {
          ...proof,
          insuranceId: task.id,
          registerStatus: 'submit',
          vins: [{ truckVin: dice.oneOf(vinsOf(task)) }],
          bdsStartDate: thisMonth(),
        },
      ])
    },
    'delete a task to register trucks'(dice) {
      // The first six tasks are spared, so the other steps keep some to work with.
      const { id } = dice.oneOf(registrationTasks.all().slice(6))
      return branchHead(insurance.deleteInsurance, { id })
    },
    'fulfil a promise, or not after all': dice =>
      chen(commitmentCashIn, {
        id: dice.oneOf(promises.all(isChens).slice(-4)).id,
        cashInType: dice.isLucky(0.7) ? '1' : '2',
        cashDate: today(),
        cashNum: dice.upTo(2),
        remark: '',
        fileList: [],
      }),
    'plan the production of trucks'(dice) {
      // The contract is chosen by an order without a VIN, but the orders to plan are drawn from
      // all of its orders, including those already planned or produced.
      const order = dice.oneOf(saleOrders.all(one => !one.vin && isChens(one)))
      const { contractNumber } = contractOf(order)
      return chen(marketingAdd, {
        contractNumber,
        saleOrderNos: someOf(dice, ordersOf(contractOf(order))).map(one => one.orderNo),
        stockOrderVO: [],
        reason: '客户急用',
      })
    },
  },

  rules: {
    'a receipt goes its way': ways(receipts, 'status', {
      待审核: ['电子签章中', '纸质已审核'],
      电子签章中: ['电子已签章', '已撤销'],
      纸质已审核: ['纸质已回司'],
    }),
    'a receipt is under way once it has passed, and for trucks that have left': () => () => {
      for (const receipt of receipts.all()) {
        // This holds in both directions: a passed approval must have moved the receipt on, and a
        // refused or withdrawn one must have left it at 待审核.
        expectEqual(receipt.status === '待审核', stateOf(receipt) !== 'passed', `${receipt.id}`)
        const left = ordersOf({ id: receipt.contractId }).filter(one => one.shippedAt)
        const vins = left.map(one => one.vin)
        // Comparing the strays with an empty list shows the offending trucks if the rule fails.
        expect(receipt.receiptVinDTOS.filter(one => !vins.includes(one.truckVin))).toEqual([])
      }
    },
    'a truck stands in one receipt': () => () => {
      // Revoked and refused receipts give their trucks free, so the same truck may stand in one of
      // those and in a new one.
      const standing = receipts.all(one => one.status !== '已撤销' && isValid(one))
      const vins = standing.flatMap(one => one.receiptVinDTOS.map(({ truckVin }) => truckVin))
      // Receipts for A and B and for B again give three VINs but a set of two, which fails.
      expect(new Set(vins).size).toBe(vins.length)
    },
    'a truck is insured once, and joins the network once': () => () => {
      for (const task of registrationTasks.all())
        for (const kind of Object.keys(forms) as Kind[]) {
          const vins = registrationsOf(task, kind).flatMap(one => (isValid(one) ? one.vins : []))
          // Open trucks are those without a valid registration, so both lists together must give
          // each truck once. If A is registered twice and B is open, the left side is A, A, B
          // against A, B. Both sides are sorted because their order differs.
          expectEqual([...vins, ...openVins(task, kind)].sort(), vinsOf(task).sort(), task.documentNumber)
        }
      // Deleting a task must take its registrations along.
      expect(registrations.all(one => !registrationTasks.get(one.taskId))).toEqual([])
    },
    'a promise is fulfilled within its bounds, whatever is decided': () => () => {
      for (const promise of promises.all()) {
        // Waiting requests can be decided in any order and either way, so the extremes are
        // checked: all fulfilments pass and no cancellation, or the reverse. With 3 promised, 1
        // fulfilled and requests of 2 and -1 waiting, the bounds are 3 and 0, which is just
        // allowed.
        const waiting = promise.requests.filter(one => stateOf(one) === 'waiting').map(one => one.cashNum)
        const most = fulfilledOf(promise) + sumBy(waiting, one => Math.max(0, one))
        const least = fulfilledOf(promise) + sumBy(waiting, one => Math.min(0, one))
        expect(most, `${promise.id}`).toBeLessThanOrEqual(promise.productCount)
        expect(least, `${promise.id}`).toBeGreaterThanOrEqual(0)
      }
    },
    'a truck belongs to one order': () => () => {
      // Orders that have no VIN yet are dropped, or they would count as duplicates of each other.
      const vins = saleOrders.all().flatMap(one => one.vin ?? [])
      expect(new Set(vins).size).toBe(vins.length)
    },
    'a truck is planned once': () => () => {
      const planned = stockPlans.all().flatMap(one => one.saleOrderNos)
      expect(new Set(planned).size).toBe(planned.length)
    },
  },

  todos: {
    保险数据上传: register('insurance'),
    北斗数据上传: register('beidou'),
    // Refused cancellations make no to-do, so this is a fulfilment, type 1. It asks for one truck,
    // the smallest number that is accepted.
    营销承诺兑现: ({ appUrl }, who) =>
      who(commitmentCashIn, {
        id: idIn(appUrl),
        cashInType: '1',
        cashDate: today(),
        cashNum: 1,
        remark: '',
        fileList: [],
      }),
    // Sends no new receipt. It tells whether at least one truck of the refused receipt is offered
    // for a new one, matching the to-do, which stays until all its trucks are taken over.
    async 车辆签收单({ bizNo }, who) {
      const { receiptVinDTOS } = receipts.only({ auditFlowId: requestIn(bizNo) })
      // The large page is meant to hold the whole list, since a truck on a second page would be
      // missed.
      const { list } = await who(api.queryReceiptList, {
        receiptStatus: api.receiptStatuses.waiting,
        pageNum: 1,
        pageSize: 1000,
      })
      const open = list.flatMap(one => one.receiptVinDTOS?.map(({ truckVin }) => truckVin))
      return receiptVinDTOS.some(one => open.includes(one.truckVin))
    },
  },
}
