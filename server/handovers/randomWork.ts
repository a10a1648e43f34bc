/*
 * Describes the handover of trucks to the runner of random work: steps that act on orders picked
 * by dice, rules that must hold whatever happens, and ways to deal with the to-dos. Some steps
 * pick an order without regard to whether its status allows the action, so the server may well
 * refuse them. The rules read the stored orders and trucks directly and don't rely on the answers
 * to requests.
 */
import { expect } from 'vitest'
import { acceptanceStatus, bootStatus, deskHandovers as api, halves } from '@/api/handovers'
import { at, cast, orgs } from '@server/core/cast'
import { inDays, today } from '@server/core/clock'
import { demoPhoto } from '@server/core/files'
import { idIn, waitsWhileAsked, ways, type Dice, type RandomWork } from '@server/randomWork'
import { person } from '@server/testing'
import { truckWithVin } from '@server/trucks/trucks'
import { acceptances } from './acceptance'
import { bootOrders } from './bootOrders'

const { atFactory, savedAtFactory, atPartner, savedAtPartner, complete, cancelled } = acceptanceStatus
const { toStart, inApproval, rejected, completed } = bootStatus
const factory = person(cast.headquarters)
const partner = person(at(cast.headquarters, orgs.abroad))

/**
 * The reason goes along with passes too, which does no harm, and without it a failure would be
 * refused.
 */
const checked = (beQualified: 0 | 1) =>
  ['11', '12', '21', '31'].map(itemCode => ({ itemCode, beQualified, exceptionDesc: '漏油' }))
const photosOf = (...codes: string[]) =>
  codes.map(attachCode => ({ attachCode, attachUrlList: [demoPhoto(attachCode)] }))

/**
 * The half follows from the organisation of whoever examines: the factory does the departure,
 * anyone else the receipt.
 */
const examine = (id: number, who: typeof factory, beQualified: 0 | 1 = 1) =>
  who(api.saveAcceptanceData, {
    id,
    busiType: (who.member.orgId === orgs.factory.id ? halves.leave : halves.receive).busiType,
    itemList: checked(beQualified),
    picList: photosOf('front'),
  })
const start = (id: number, who: typeof factory, day = today(), plate = 'KV-77') =>
  who(api.submitBootOrder, {
    id,
    customName: 'Siam Freight',
    nationCode: '+66',
    customPhone: '812345678',
    startTime: day,
    plate,
    attachList: photosOf('truckNameplates', 'salesNameplates'),
  })
/**
 * Compares by number, so it counts on the statuses before completion being lower than complete.
 */
const someAcceptance = ({ oneOf }: Dice) => oneOf(acceptances.all(one => one.status < complete))

export const randomWork: RandomWork = {
  steps: {
    'examine a truck that goes abroad'(dice) {
      const { id, status } = someAcceptance(dice)
      // Below atPartner it is the factory's turn, otherwise the partner's. About one examination
      // in five fails, which holds up the submit until a later examination passes.
      return examine(id, status < atPartner ? factory : partner, dice.isLucky(0.8) ? 1 : 0)
    },
    'accept a truck that goes abroad'(dice) {
      const { id, status } = someAcceptance(dice)
      const [who, { busiType }] = status < atPartner ? [factory, halves.leave] : [partner, halves.receive]
      // Nothing ensures that the half was saved or has passed, so this also tries submits that
      // come too early.
      return who(api.subMitAcceptanceData, { id, busiType })
    },
    'cancel the handover of a truck that goes abroad': dice =>
      dice.oneOf([factory, partner])(api.cancelAcceptance, {
        id: dice.isLucky(0.2) ? someAcceptance(dice).id : dice.oneOf(acceptances.all()).id,
        reason: '客户取消',
      }),
    'start a truck abroad': dice =>
      start(dice.oneOf(bootOrders.all()).id, partner, inDays(-dice.upTo(9)), `KV-${dice.upTo(99)}`),
  },

  rules: {
    'an acceptance goes its way': ways(acceptances, 'status', {
      [atFactory]: [savedAtFactory, cancelled],
      [savedAtFactory]: [atPartner, cancelled],
      [atPartner]: [savedAtPartner, cancelled],
      [savedAtPartner]: [complete, cancelled],
    }),
    'a first start goes its way': ways(bootOrders, 'status', {
      [toStart]: [inApproval],
      [inApproval]: [completed, rejected, toStart],
      [rejected]: [inApproval],
    }),
    'a truck that is accepted abroad has one first start, and no other has': () => {
      // Lists the acceptances whose number of boot orders is wrong: Number(true) makes it 1 for a
      // completed one, and 0 for all others.
      const strangers = () =>
        acceptances
          .all()
          .filter(({ vin, status }) => bootOrders.where('vin', vin).length !== Number(status === complete))
          .map(one => one.code)
      // Demo order 8107 is complete, but the demo boot orders belong to other shipments, so it is
      // on the list from the start. Comparing with the list from before lets it pass and still
      // catches new ones.
      const before = strangers() // the demo data may have some
      return () => expect(strangers()).toEqual(before)
    },
    'a first start is in approval while its request waits': waitsWhileAsked(
      bootOrders,
      'approvalId',
      one => one.status === inApproval,
    ),
    "a truck that was started abroad is its buyer's": () => {
      const wrong = () =>
        bootOrders
          .all(one => one.status === completed)
          .filter(({ vin, plate, customName, startTime }) => {
            // A completed order and its truck must agree on plate, owner and day. This works
            // because the starts in this work always name a plate; with an empty one, the truck
            // would keep its own and differ from the order.
            const truck = truckWithVin(vin)!
            return truck.plate !== plate || truck.ownerName !== customName || truck.deliveredOn !== startTime
          })
          .map(one => one.code)
      const before = wrong() // the demo data may have some
      return () => expect(wrong()).toEqual(before)
    },
  },

  todos: {
    // The id of the order is read from the link of the to-do. By default an examination passes all
    // items, and it saves without submitting.
    出厂验收: ({ appUrl }, who) => examine(idIn(appUrl), who),
    收车验收: ({ appUrl }, who) => examine(idIn(appUrl), who),
    // Also answers a refused first start, as a rejected order takes a new submit.
    交机单: ({ appUrl }, who) => start(idIn(appUrl), who),
  },
}
