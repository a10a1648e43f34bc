/*
 * Drives the shipping flow with random calls and states what must hold afterwards. The steps ship
 * trucks, sign for them, and make or revoke receipts through the same API calls that clients use.
 * The rules then compare orders, deliveries and receipts with each other, so they catch a step
 * that updates one collection but not its counterpart.
 */
import { expect } from 'vitest'
import { confirmSign } from '@/api/marketing/deliveryOperation'
import { confirmCarShipOut } from '@/api/marketing/outScanCode'
import { createReceipt, revokeReceipt } from '@/api/marketing/shippingReceipt'
import { cast } from '@server/core/cast'
import { today } from '@server/core/clock'
import { demoPhoto } from '@server/core/files'
import { contractOf, orderWithVin, saleOrders } from '@server/marketing/contracts/orders'
import { ordersWithoutReceipt, receipts, serviceEngineers } from '@server/marketing/contracts/receipts'
import { stands } from '@server/marketing/contracts/requests'
import type { RandomWork } from '@server/randomWork'
import { person } from '@server/testing'
import { deliveries } from './records'

/**
 * The first person makes and revokes receipts; the other two take turns at the gate and with
 * signing.
 */
const [chen, ...gate] = [cast.salesperson, cast.factoryClerk, cast.headquarters].map(person)
/**
 * Limits the receipt steps to contracts that this salesperson owns.
 */
const isChens = (one: { contractId: number }) => contractOf(one).ownerId === chen.member.id

export const randomWork: RandomWork = {
  steps: {
    'let a truck out of the gate': dice =>
      dice.oneOf(gate)(confirmCarShipOut, {
        vin: dice.oneOf(saleOrders.all(one => Boolean(one.vin) && !one.signedAt)).vin!,
        exactQuery: 1,
        truckDispatchType: dice.upTo(4),
        imgList: [],
      }),
    'sign for a truck': dice =>
      dice.oneOf(gate)(confirmSign, {
        truckVin: dice.oneOf(deliveries.all().slice(-8)).vin,
        signTime: '',
        attachments: [],
        remark: '',
      }),
    'make a receipt for trucks'(dice) {
      const { contractId, vin } = dice.oneOf(ordersWithoutReceipt().filter(isChens))
      return chen(createReceipt, {
        contractId,
        deliveType: 1,
        receiptVinDTOS: [{ truckVin: vin! }],
        actualReceiptDate: today(),
        sealType: 2,
        attachments: [{ url: demoPhoto('签收单') }],
        serviceEngineer: serviceEngineers()[0],
      })
    },
    'revoke a receipt': dice => chen(revokeReceipt, [dice.oneOf(receipts.all(isChens)).id]),
  },

  rules: {
    'a truck that was shipped has one delivery, and is signed for once that is confirmed': () => () => {
      // Comparing sorted lists, not sets, makes the rule fail for a shipped truck with two
      // deliveries as well as for one with none.
      const shipped = saleOrders.all(one => Boolean(one.shippedAt)).map(one => one.vin!)
      expect(
        deliveries
          .all()
          .map(one => one.vin)
          .sort(),
      ).toEqual(shipped.sort())
      for (const { vin, sign } of deliveries.all())
        expect(orderWithVin(vin)!.status, vin).toBe(sign.status === 2 ? '已完成' : '待签收')
    },
    'a truck stands in one receipt': () => () => {
      // Revoked receipts don't count, so a truck may be put into a new receipt after its old one
      // was revoked.
      const standing = receipts.all(one => one.status !== '已撤销' && stands(one))
      const vins = standing.flatMap(one => one.receiptVinDTOS.map(({ truckVin }) => truckVin))
      // A set drops repeated VINs: three entries with one VIN twice would give a size of 2 against
      // a length of 3.
      expect(new Set(vins).size).toBe(vins.length)
    },
  },
}
