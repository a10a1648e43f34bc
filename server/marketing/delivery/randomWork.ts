/*
 * Supplies random steps, reads and rules that exercise the gate, the checks, the signing, the
 * scans and the oil orders through the API. The steps change data as one of two gate members or a
 * dealer, the reads compare two answers of the server, and the rules compare whole collections
 * with each other. The steps draw their trucks from the current orders, so what earlier steps have
 * done decides what a later one meets.
 */
import { expect } from 'vitest'
import * as api from '@/api/marketing/deliveryOperation'
import { confirmCarShipOut } from '@/api/marketing/outScanCode'
import { getModelInfo, saveCarMessage, SubmitWriteOffOrder } from '@/api/marketing/scanVerification'
import { cast } from '@server/core/cast'
import { demoPhoto } from '@server/core/files'
import { orderWithVin, saleOrders } from '@server/marketing/contracts/orders'
import type { Dice, RandomWork } from '@server/randomWork'
import { person } from '@server/testing'
import { dispatches } from './gate'
import { oilOrders } from './oilOrders'
import { deliveries } from './records'

/**
 * One of the two may confirm signs and the other may not, so drawing between them produces both
 * signed and confirmed deliveries.
 */
const gate = [cast.factoryClerk, cast.headquarters].map(person)
const dealer = person(cast.stationManager)
/** The VIN of a truck that nobody has signed for yet. */
const someVin = ({ oneOf }: Dice) => oneOf(saleOrders.all(one => Boolean(one.vin) && !one.signedAt)).vin!

const sign = (truckVin: string, who: (typeof gate)[number]) =>
  who(api.confirmSign, { truckVin, signTime: '', attachments: [], remark: '' })

export const randomWork: RandomWork = {
  steps: {
    async 'let a truck out of the gate'(dice) {
      const guard = dice.oneOf(gate)
      const vin = someVin(dice)
      const truckDispatchType = dice.upTo(4)
      await guard(confirmCarShipOut, { vin, exactQuery: 1, truckDispatchType, imgList: [] })
    },
    'hold a truck back': dice =>
      dice.oneOf(gate)(api.noNeedlRelease, {
        vin: someVin(dice),
        notDeliverTruckReasonValue: '1',
        remark: '',
      }),
    async 'check trucks against their certificates'(dice) {
      const who = dice.oneOf(gate)
      // Both draws are independent and can give the same truck twice.
      const { data = [] } = await who(api.batchCertcheckQuery, { vinList: [someVin(dice), someVin(dice)] })
      return who(api.batchCertCheck, {
        reqList: data.map(one => ({
          ...one,
          status: '1' as const,
          checkData: one.checkData.map(item => ({ ...item, status: '0' as const })),
        })),
      })
    },
    'hand in the papers of trucks': dice =>
      dice.oneOf(gate)(api.batchAaddReleaseFile, {
        dataList: [{ vin: someVin(dice) }],
        fileList: [{ receiptPhotoUrl: demoPhoto('权证签收单') }],
      }),
    async 'scan the key parts of a truck'(dice) {
      const who = dice.oneOf(gate)
      const { vin: vinCode = '', modelCode } = dice.oneOf(saleOrders.all(one => Boolean(one.vin)))
      // The state before the save is needed for the comparison at the end: the sent engine code
      // must be read back, while the null for `rearAxle` must leave the old value alone.
      const before = await who(getModelInfo, { vin: vinCode })
      const engineCode = `TZ400${dice.upTo(1_000_000)}`
      await who(saveCarMessage, { vinCode, modelCode, modelCodeTitle: null, engineCode, rearAxle: null })
      const { engineCode: read, rearAxle } = await who(getModelInfo, { vin: vinCode })
      expect([read, rearAxle], vinCode).toEqual([engineCode, before.rearAxle])
    },
    'hand out the oil of an order'(dice) {
      const { id, userId } = dice.oneOf(oilOrders.all())
      return dealer(SubmitWriteOffOrder, { id: String(id), userId: String(userId), userToken: '1' })
    },
    'sign for a truck': dice => sign(dice.oneOf(deliveries.all().slice(-8)).vin, dice.oneOf(gate)),
  },

  reads: {
    async 'read which trucks are signed for'(dice) {
      const who = dice.oneOf(gate)
      // The count shown for each status must equal the total of the list filtered by that status.
      for (const { statusCode: status, value } of await who(api.getStatistics))
        expect((await who(api.getSignList, { status, pageNum: 1, pageSize: 20 })).total, `${status}`).toBe(
          value,
        )
    },
  },

  rules: {
    'a truck that was shipped has one delivery, and is signed for once that is confirmed': () => () => {
      const shipped = saleOrders.all(one => Boolean(one.shippedAt)).map(one => one.vin!)
      const delivered = deliveries.all().map(one => one.vin)
      // Sorted lists are compared, not sets, so a second delivery of the same truck would show up
      // as an extra entry.
      expect(delivered.sort()).toEqual(shipped.sort())
      for (const { vin, sign } of deliveries.all())
        expect(orderWithVin(vin)!.status, vin).toBe(sign.status === 2 ? '已完成' : '待签收')
    },
    'what the gate has posted has left, and was out': () => () => {
      // Dispatches with a failure are left out, because loans and trucks whose order isn't ready
      // pass the gate without a delivery.
      const posted = new Set(dispatches.all(one => !one.failure).map(one => one.vin))
      expect(new Set(deliveries.all().map(one => one.vin))).toEqual(posted)
    },
  },

  todos: {
    电卡签收: ({ bizNo }, who) => sign(saleOrders.only({ orderNo: bizNo }).vin!, who),
  },
}
