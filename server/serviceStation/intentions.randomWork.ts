/*
 * Tries out intention orders for parts, together with a station's addresses and invoice titles, as
 * random station managers. The steps create orders, move them on and edit the address and title
 * lists. The rules check that orders and their sales point to each other and that default
 * addresses stay unique. The to-do entry only tells whether an order still has something to do.
 */
import { expect } from 'vitest'
import * as wishes from '@/api/serviceStation/intention'
import * as invoicing from '@/api/serviceStation/invoice'
import { saleStatus } from '@/api/serviceStation/terminalSales'
import { expectEqual, type RandomWork } from '@server/randomWork'
import { actionsOn, intentions } from './intentions'
import { receiverAddresses } from './receiverAddresses'
import { mainStoreOf } from './stock'
import { sales } from './terminalSales/sales'
import { managerOf, managers, someParts } from './testing'

const { saved, voided } = saleStatus

const firstPage = { pageNum: 1, pageSize: 20 }

export const randomWork: RandomWork = {
  steps: {
    'order parts for a customer'(dice) {
      const who = dice.oneOf(managers)
      // The customer, cars and address are borrowed from the first stored order, so at least one
      // must exist.
      const { userName, userPhone, nationCode, receiverAddressVO, carInfoList } = intentions.all()[0]
      return who(wishes.intentionProxyCustomerCreate, {
        userName,
        userPhone,
        nationCode,
        carInfoList,
        selfPickupFlag: 0,
        receiverAddress: receiverAddressVO,
        storehouseId: mainStoreOf(who.member.orgId),
        materialList: [someParts(dice)],
      })
    },
    'move an intention order on'(dice) {
      const order = dice.oneOf(intentions.all())
      const { id, orgId } = order
      // The order's own station decides who acts, unlike in the step above, where the manager is
      // drawn first.
      const who = managerOf(orgId)
      const person = { intentionOrderId: id, account: who.member.id, accountName: '', accountPhone: '' }
      // The entries are functions, so that only the chosen request is sent.
      const acts: Partial<Record<wishes.IntentionAction, () => Promise<unknown>>> = {
        CANCEL: () => who(wishes.cancelIntenionOrder, { id }),
        TO_PARTS_MANAGER: () => who(wishes.intentionDispatchToPartsManager, person),
        CHANGE_PARTS_MANAGER: () => who(wishes.intentionChangePartsManager, person),
        TO_SERVICE_PERSON: () => who(wishes.intentionToServicePerson, person),
        CHANGE_SERVICE_PERSON: () => who(wishes.intentionChangeServicePerson, person),
        DELIVERY: () => who(wishes.intentionDelivery, { intentionOrderId: id, deliveryMethod: 1 }),
        CONFIRM_RECEIPT: () => who(wishes.intentionConfirmReceipt, { intentionOrderId: id }),
      }
      // Open actions without an entry in acts turn into an empty list and drop out. If an order
      // allows CANCEL and one action not listed above, the choice is CANCEL alone.
      return dice.oneOf(actionsOn(order).flatMap(action => acts[action] ?? []))()
    },

    async "change a station's addresses or invoice titles"(dice) {
      const who = dice.oneOf(managers)
      const known = await who(wishes.intentionReceiverAddressList)
      const titles = (await who(invoicing.historyInvoiceList, { invoiceName: '', orgType: '', ...firstPage }))
        .list
      // Again only the drawn function runs, so an empty list of titles matters only if a title
      // request is picked. The second entry clears the id, which turns a known address into a new
      // one.
      return dice.oneOf([
        () => who(wishes.intentionAddOrUpdateAddress, { ...dice.oneOf(known), isDefault: dice.upTo(2) - 1 }),
        () => who(wishes.intentionAddOrUpdateAddress, { ...dice.oneOf(known), id: undefined as never }),
        () => who(wishes.intentionDeleteAddress, { id: Number(dice.oneOf(known).id) }),
        () => who(invoicing.historyInvoiceAdd, dice.oneOf(titles ?? [])),
        () => who(invoicing.historyInvoiceUpdate, dice.oneOf(titles ?? [])),
        () => who(invoicing.historyInvoiceDelete, { id: dice.oneOf(titles ?? []).id! }),
      ])()
    },
  },

  rules: {
    'a wish for parts and its sale name each other as long as that stands': () => () => {
      // From the order's side: a sale that it names and that still exists must name it back. The
      // id in the terms is converted because the comparison is with a number.
      for (const { id, orderNo, terminalSellOrderId } of intentions.all())
        if (terminalSellOrderId && sales.get(terminalSellOrderId))
          expectEqual(Number(sales.get(terminalSellOrderId)!.terms.intentionOrderId), id, orderNo)
      // From the sale's side: one that names an order must be named by it, unless it is voided. A
      // voided sale may keep the old id while the order has moved on to another.
      for (const { id, orderNo, status, terms } of sales.all())
        if (terms.intentionOrderId && status !== voided)
          expectEqual(intentions.get(terms.intentionOrderId)?.terminalSellOrderId, id, orderNo)
    },
    'a station has one default address at most': () => () => {
      // Lists the station of each default address. A station with two appears twice, and the set
      // is then smaller than the list: 3, 3, 8 gives a size of 2 against a length of 3.
      const defaults = receiverAddresses.all(one => Boolean(one.isDefault)).map(one => one.orgId)
      expect(new Set(defaults).size).toBe(defaults.length)
    },
  },

  todos: {
    配件意向单({ bizNo }) {
      // There is a next step: to submit the order's sale, or an action other than calling the customer.
      const order = intentions.only({ orderNo: bizNo })
      // The sale decides only until the order reaches toShip. From then on, or without a sale, the
      // open actions do.
      const sale = sales.get(order.terminalSellOrderId)
      return sale && order.status < wishes.intentionStatuses.toShip
        ? sale.status === saved
        : actionsOn(order).length > 1
    },
  },
}
