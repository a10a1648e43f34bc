/*
 * Supplies random runs with terminal sales work: steps that change sales and returns, one read,
 * follow-ups to approval tasks and the rules that must hold whatever was drawn. A step draws a
 * record whose state fits the action, then calls the API as a manager, a return's own member or
 * the applicant of an approval. Nothing is remembered between steps, since each looks its
 * candidates up afresh in the shared collections of sales, returns, contracts and approvals. The
 * rules read those same collections and work the expected figures out a second way, so that a
 * wrong total shows after whichever step caused it.
 */
import { pick, sumBy } from 'es-toolkit'
import { expect } from 'vitest'
import { asCustomInfo } from '@/api/serviceStation/customer'
import { intentionStatuses } from '@/api/serviceStation/intention'
import { busiTypes, payWays } from '@/api/serviceStation/payment'
import * as api from '@/api/serviceStation/terminalSales'
import { sumOf, times } from '@/utils/money'
import { approvals } from '@server/core/approvals'
import { demoPhoto } from '@server/core/files'
import { expectEqual, requestIn, waitsWhileAsked, ways, type Dice, type RandomWork } from '@server/randomWork'
import { person } from '@server/testing'
import { accidents } from '../accidents'
import { borrowOrders } from '../borrowOrder'
import { customerWith, demoCustomer } from '../customers'
import { intentions } from '../intentions'
import { paymentOf } from '../payment'
import { isForSale, partLines } from '../serviceOrder/costLines'
import { materials } from '../catalogue'
import { payAsCustomer, lineOf, managerOf, managers, saleRequest, someParts, type Manager } from '../testing'
import { contracts, executableOf } from './contracts'
import { returnOf, returns } from './returns'
import { isPaid, sales } from './sales'

/**
 * Steps below compare sales with `paid` and `voided` by `<`, so they lean on the numeric order of
 * these codes as well as on their identity.
 */
const { saved, paid, voided } = api.saleStatus
/**
 * Sales and returns both have a status called `saved`. The return's one is renamed here, because
 * the two codes belong to different records and must not be mixed.
 */
const { saved: noted, inReview, rejected, done, cancelled } = api.returnStatus

/**
 * True for a saved, a rejected and also a cancelled return, since just two states are ruled out.
 */
const isUnsent = ({ status }: { status: number }) => status !== inReview && status !== done
const { toManager, toEngineer } = intentionStatuses

/** The kinds of sales that a manager makes. */
const origins: ((dice: Dice, who: Manager) => Partial<api.SaleRequest>)[] = [
  dice => ({ materialList: [someParts(dice)] }),
  dice => ({ materialList: [someParts(dice)], discount: 0.8 }),
  dice => ({
    materialList: [someParts(dice)],
    intentionOrderId: dice.oneOf(intentions.all(one => one.status === toManager || one.status === toEngineer))
      .id,
  }),
  (dice, { member }) => ({
    materialList: [someParts(dice)],
    personalBorrowFlag: true,
    borrowIds: [dice.oneOf(borrowOrders.all(one => one.memberId === member.id)).id],
  }),
  (dice, { member }) => {
    // Asks for nothing but `orgId`, so the same test serves for contracts and for accidents of the
    // manager's station.
    const isOurs = ({ orgId }: { orgId: number }) => orgId === member.orgId
    // Contracts without items are left out, because the next line has to draw one of the items.
    const contract = dice.oneOf(contracts.all(isOurs).filter(one => one.items.length))
    // The price comes from the contract's item and not from the catalogue, as a contract can have
    // a price of its own.
    const { materialId, cents } = dice.oneOf(contract.items)
    return {
      ...pick(contract, ['requirementType', 'contractNo']),
      contractId: contract.id,
      contractUrlList: [demoPhoto('合同')],
      accidentId: accidents.find(isOurs)!.id,
      crmInfo: asCustomInfo(customerWith(contract.crmNo)),
      materialList: [lineOf(materialId, cents, dice.upTo(3))],
    }
  },
  dice => {
    // The whole quantity of the cost line is taken, at the price in that line. A larger number
    // would be refused, since a sale from a service order is limited to what its costs name.
    const { workOrderId, materialId, cents, materialQuantity } = dice.oneOf(partLines.all(isForSale))
    return { workOrderId, materialList: [lineOf(materialId, cents, materialQuantity)] }
  },
]

export const randomWork: RandomWork = {
  steps: {
    'save a sale'(dice) {
      // A manager is a function that makes calls in his name, and it also carries his `member`
      // record. That is why `who` is called here and read for its station, too.
      const who = dice.oneOf(managers)
      return who(
        api.saveTerminalOrder,
        saleRequest(who.member.orgId, {
          crmInfo: asCustomInfo(demoCustomer(who.member.orgId, dice.oneOf(['person', 'regular', 'station']))),
          ...dice.oneOf(origins)(dice, who),
        }),
      )
    },
    'edit a sale'(dice) {
      // The stored terms come first, then the number and the customer, then the newly drawn
      // origin, so later entries win. Every origin brings a `materialList`, so the parts are
      // replaced, while terms that the new origin doesn't name stay: a contract sale that draws
      // the discount origin keeps its contract and gets 0.8.
      const { id: orderId, orgId, terms, customer } = dice.oneOf(sales.all(one => one.status === saved))
      const who = managerOf(orgId)
      const request = saleRequest(orgId, {
        ...terms,
        orderId,
        crmInfo: asCustomInfo(customer),
        ...dice.oneOf(origins)(dice, who),
      })
      return who(dice.oneOf([api.saveTerminalOrder, api.saveTerminalOrderDraft]), request)
    },
    'have a sale paid by code or transfer'(dice) {
      // Takes in sales that are merely saved as well as submitted ones, because both have a code
      // below `paid`.
      const { id: orderId, orgId } = dice.oneOf(sales.all(one => one.status < paid))
      return managerOf(orgId)(dice.oneOf([api.gotoPay, api.gotoPublicAccount]), { orderId })
    },
    // The three calls have to follow one another: saving gives the number, submitting needs it,
    // and the payment is looked up by it at the end. If a call is refused, its rejection ends the
    // step, so that nothing is paid for a sale that still needs an approval.
    async 'sell parts, and get paid at once'(dice) {
      const who = dice.oneOf(managers)
      const { orgId } = who.member
      const request = saleRequest(orgId, dice.oneOf(origins)(dice, who))
      const orderId = await who(api.saveTerminalOrder, request)
      await who(api.submitTerminalOrder, {
        orderId,
        invoiceFlag: 0,
        invoiceId: 0,
        payWay: payWays.byCode,
      })
      return payAsCustomer(paymentOf(busiTypes.sale, orderId)!.tradeNo)
    },
    'submit a sale'(dice) {
      const { id: orderId, orgId } = dice.oneOf(sales.all(one => one.status === saved))
      // Draws from all ways to pay, including credit, which is refused to a customer without a
      // credit account.
      const payWay = dice.oneOf(Object.values(payWays))
      return managerOf(orgId)(api.submitTerminalOrder, { orderId, invoiceFlag: 0, invoiceId: 0, payWay })
    },
    'withdraw a sale from its approval'(dice) {
      // Looks at `auditStatus` and not at `status`, as the approval of a sale is tracked in a
      // field of its own.
      const { id: orderId, auditId } = dice.oneOf(sales.all(one => one.auditStatus === api.audit.waiting))
      // The withdrawal is made by whoever applied, taken from the request itself, and that need
      // not be the manager of the station.
      const { applicantId: memberId } = approvals.get(auditId)!
      return person({ memberId })(api.withdrawTerminalOrderApproval, { orderId })
    },
    'void a sale'(dice) {
      const { id: orderId, orgId } = dice.oneOf(sales.all(one => one.status < voided))
      return managerOf(orgId)(api.cancelTerminalOrder, { orderId, cancelReason: '客户取消' })
    },
    'sign for a sale'(dice) {
      const { id: orderId, orgId } = dice.oneOf(sales.all(isPaid))
      return managerOf(orgId)(api.terminalOrderSign, { orderId, signImages: [demoPhoto('签字')] })
    },
    'return parts of a sale'(dice) {
      // `every` is true for an empty list, so a sale without a return passes, as does one whose
      // returns are unsent. A return in approval or done rules the sale out.
      const hasNone = (id: number) => returns.where('saleId', id).every(isUnsent)
      // Keeps the last six candidates in the order of the collection, or all of them if there are
      // fewer.
      const latest = sales.all(one => isPaid(one) && hasNone(one.id)).slice(-6)
      const { id: busiPurchaseOrderId, orgId, lines } = dice.oneOf(latest)
      const returned = dice.isLucky() ? lines : [dice.oneOf(lines)]
      const returnItemPhotos = { attachCode: '', attachName: '', attachUrlList: [demoPhoto('配件')] }
      // Names the return that is still open for this sale, if there is one, so that the step
      // continues it. Without one the id is undefined, and the server looks for a draft of the
      // member or begins a new return.
      return managerOf(orgId)(api.saveReturnBusiOrder, {
        busiPurchaseOrderId,
        busiReturnId: returnOf(busiPurchaseOrderId)?.id,
        retReasonOption: '配件销售错误',
        retReason: '型号不符',
        operateType: dice.isLucky(0.8) ? 'COMMIT' : 'SAVE',
        materialList: returned.map(({ materialId, quantity }) => ({
          materialId,
          materialName: materials.get(materialId)!.materialName,
          quantity: dice.isLucky() ? quantity : dice.upTo(quantity),
          returnItemPhotos,
        })),
      })
    },
    'give up a return'(dice) {
      // Acts as the member who began the return, because the server finds a return to cancel among
      // the caller's own.
      const { id: orderId, memberId } = dice.oneOf(returns.all(isUnsent))
      return person({ memberId })(api.cancelTerminalReturnOrder, { orderId, cancelReason: '' })
    },
  },

  reads: {
    // Adds up the listed lines and compares the sum with the amount in the detail, which come from
    // two separate calls. The order number is passed as the message, so a failure names its sale.
    async 'read what a sale costs'(dice) {
      const { id: orderId, orgId } = dice.oneOf(sales.all())
      const { list = [] } = await managerOf(orgId)(api.terminalSellParts, { orderId, ...api.allLines })
      const { orderNo, orderAmount } = await managerOf(orgId)(api.terminalOrderDetail, { orderId })
      expect(orderAmount, orderNo).toBe(sumOf(list, one => times(one.sellPrice, one.sellQuantity)))
    },
  },

  todos: {
    // The task carries a text in which `requestIn` finds the request's id. That id leads to the
    // one sale whose `auditId` matches, which is then cancelled.
    终端销售审批({ bizNo }, who) {
      const { id: orderId } = sales.only({ auditId: requestIn(bizNo) })
      return who(api.cancelTerminalOrder, { orderId, cancelReason: '客户取消' })
    },
    // Goes the same way for a return, whose `auditId` is that of its latest request.
    终端销售退货审批({ bizNo }, who) {
      const { id: orderId } = returns.only({ auditId: requestIn(bizNo) })
      return who(api.cancelTerminalReturnOrder, { orderId, cancelReason: '客户保留' })
    },
  },

  rules: {
    'a sale is in approval while its request waits': waitsWhileAsked(
      sales,
      'auditId',
      one => one.auditStatus === api.audit.waiting,
    ),
    'a return is in approval while its request waits': waitsWhileAsked(
      returns,
      'auditId',
      one => one.status === inReview,
    ),
    'a return goes its way': ways(returns, 'status', {
      [noted]: [inReview, cancelled],
      [inReview]: [done, rejected],
      [rejected]: [noted, inReview, cancelled],
    }),
    'what was sold was returned once, and as often as it says': () => () => {
      // A line's `returned` is undefined until a return has passed, hence the default of 0. If a
      // return leaves a material out, the lookup gives 0 as well, and the two agree.
      for (const { id, orderNo, lines } of sales.all()) {
        const back = returns.all(one => one.saleId === id && one.status === done)
        expect(back.length, orderNo).toBeLessThanOrEqual(1)
        for (const { materialId, returned = 0 } of lines)
          expectEqual(
            back[0]?.lines.find(one => one.materialId === materialId)?.quantity ?? 0,
            returned,
            orderNo,
          )
      }
    },
    'a contract has left what was neither sold nor kept': () => () => {
      for (const contract of contracts.all())
        for (const { materialId, quantity } of contract.items) {
          // Drafts and unpaid sales count, too, because a contract's quantity is taken as soon as
          // a sale is saved. Voiding a sale gives it back, so voided ones are left out.
          const made = sales.all(
            ({ terms, status, lines }) =>
              terms.contractId === contract.id &&
              status !== voided &&
              lines.some(line => line.fromContract && line.materialId === materialId),
          )
          // Sums the pieces of one material in a list of lines and works for sales and returns
          // alike, as both have the two fields it reads.
          const count = (lines: { materialId: number; quantity: number }[]) =>
            sumBy(lines, line => (line.materialId === materialId ? line.quantity : 0))
          // A return that is still in approval changes nothing yet, so just the finished ones give
          // quantity back.
          const back = returns.all(
            one => one.status === api.returnStatus.done && made.some(({ id }) => id === one.saleId),
          )
          // With 3 agreed, 2 sold and 1 returned, 3 - 2 + 1 leaves 2 that can still be sold.
          const left = quantity - sumBy(made, one => count(one.lines)) + sumBy(back, one => count(one.lines))
          expect(executableOf(contract, materialId)).toBe(left)
          // Equal figures would not be enough: both could have gone below zero if more was sold
          // than agreed.
          expect(left).toBeGreaterThanOrEqual(0)
        }
    },
  },
}
