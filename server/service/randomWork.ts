import { expect } from 'vitest'
import * as api from '@/api/service/invoice'
import { invoiceStatuses } from '@/api/serviceStation/invoice'
import { cast } from '@server/core/cast'
import { ways, type RandomWork } from '@server/randomWork'
import { person } from '@server/testing'
import { orders } from './tourInvoices'

const clerks = [cast.factoryClerk, cast.headquarters].map(person)
const { toInvoice, invoiced, cancelled } = api.tourStatuses

export const randomWork: RandomWork = {
  steps: {
    'enter a paid tour of the factory'(dice) {
      const { cancelReason: _, ...order } = dice.oneOf(orders.all())
      return dice.oneOf(clerks)(api.tourInvoiceAdd, { ...order, payAmount: dice.upTo(5000) })
    },
    'invoice a tour, or cancel it'(dice) {
      const { id } = dice.oneOf(orders.all().slice(-5))
      return dice.isLucky(0.7)
        ? dice.oneOf(clerks)(api.tourInvoiceApply, { id })
        : dice.oneOf(clerks)(api.tourInvoiceCancel, { id, cancelReason: '重复登记' })
    },
  },

  rules: {
    'a paid tour goes its way': ways(orders, 'status', { [toInvoice]: [invoiced, cancelled] }),
    'a tour has an invoice once it is invoiced, and its time once that is issued': () => () => {
      for (const { orderNo, status, invoice } of orders.all()) {
        expect(Boolean(invoice), orderNo).toBe(status === invoiced)
        expect(Boolean(invoice?.invoiceTime), orderNo).toBe(invoice?.status === invoiceStatuses.issued)
      }
    },
  },
}
