import { groupBy, sumBy } from 'es-toolkit'
import { expect } from 'vitest'
import * as lost from '@/api/marketing/lostOrders'
import { approvals } from '@server/core/approvals'
import { nowText } from '@server/core/clock'
import { withChange } from '@server/marketing/changes'
import { isOwnedBy, ownerIdOf } from '@server/marketing/customerBook/customers'
import type { Customer } from '@server/marketing/customerBook/market'
import { salesMarket } from '@server/marketing/salesCustomers'
import { sellers } from '@server/marketing/testing'
import { idIn, requestIn, ways, type Dice, type RandomWork } from '@server/randomWork'
import { person } from '@server/testing'
import { beidouRecords, recordStatuses } from './beidou'
import { demoLostOrders } from './demo'
import type { LostOrder } from './kinds'
import { lostOrders } from './lostOrders'

/**
 * Each entry can be called with an operation and its input, and also carries its `member`, which
 * the steps compare with owners and creators.
 */
const people = sellers.map(person)

/** A report in one of these states, and who has made it. */
function someReport({ oneOf }: Dice, ...states: number[]) {
  const isOurs = ({ creatorId }: LostOrder) => people.some(({ member }) => member.id === creatorId)
  // withChange comes before the filter below, so the states are matched against the status it
  // yields rather than the stored one.
  const ours = lostOrders.all(isOurs).map(withChange)
  // The slice comes after the filter, so up to six matching reports are left to choose from, taken
  // from the end of the list.
  const report = oneOf(ours.filter(one => states.includes(one.auditStatus)).slice(-6))
  // The assertion holds because isOurs has kept only reports whose creator is among these people.
  return { report, who: people.find(({ member }) => member.id === report.creatorId)! }
}
const { waiting, rejected, returned, withdrawn, passed } = lost.lostOrderStatuses
const { open, relating, related, transferring, explaining, explained } = recordStatuses

export const randomWork: RandomWork = {
  steps: {
    'report a lost order'(dice) {
      const customer = dice.oneOf(
        salesMarket.customers.all(one => people.some(({ member }) => isOwnedBy(one, member))).slice(-8),
      )
      // The customer was picked for being owned by one of these people, so somebody is found.
      const who = people.find(({ member }) => isOwnedBy(customer, member))!
      const lostTime = nowText()
      // A demo report fills in whatever the step doesn't choose; the fields after the spread
      // replace the demo values.
      return who(lost.saveLostOrder, {
        ...demoLostOrders()[1],
        id: '',
        customerId: customer.id,
        quantity: dice.upTo(9),
        lostTime,
      })
    },
    async 'give up what a customer wanted, as a rival has won'(dice) {
      const isWanted = (one: Customer) =>
        Boolean(ownerIdOf(one)) && one.intentions.some(wish => wish.demandFlag === 1)
      const customer = dice.oneOf(salesMarket.customers.all(isWanted).slice(-8))
      // The owner acts here, even one who isn't among the sellers above.
      const who = person({ memberId: customer.accountId })
      // Read first, because closing sends the whole wish back with only some fields changed. The
      // trucks are read as `truckRefResps` but sent as `intentionTruckRef`.
      const wish = (await who(lost.getIntention, { customerId: customer.id }))!
      await who(lost.closeIntention, {
        ...wish,
        demandFlag: 0,
        source: 'customer',
        demandCloseReason: '丢单',
        intentionTruckRef: wish.truckRefResps,
      })
      // Once closed, the wish must no longer be found; the customer's name is shown if it is.
      expect(await who(lost.getIntention, { customerId: customer.id }), customer.name).toBeUndefined()
    },
    'correct a lost order'(dice) {
      const { report, who } = someReport(dice, rejected, returned, withdrawn, passed)
      // A passed report is corrected through an operation of its own; the other three states share
      // the one that also makes new reports.
      const operation = report.auditStatus === passed ? lost.saveLostOrder2 : lost.saveLostOrder
      return who(operation, { ...report, quantity: dice.upTo(9) })
    },
    'take back a lost order, or delete it'(dice) {
      const { report, who } = someReport(dice, waiting, rejected, returned, passed)
      // Rejected and returned reports are deleted, while waiting and passed ones are withdrawn.
      const isRefused = [rejected, returned].includes(report.auditStatus)
      return who(isRefused ? lost.deleteLostOrder : lost.withdrawLostOrderAudit, { id: report.id })
    },
    async "account for a rival's trucks"(dice) {
      const who = dice.oneOf(people)
      const { id, beidouId, enterDate } = dice.oneOf(
        beidouRecords.all(one => one.memberId === who.member.id && one.status === open).slice(0, 6),
      )
      // The second draw is reached only if the first fails. With a chance of 0.2 each, 20% are
      // transferred, 16% explained (0.2 of the remaining 0.8) and 64% related to a report.
      if (dice.isLucky(0.2))
        return who(lost.transferBdAudit, { id, beidouId, accountId: dice.oneOf(people).member.id })
      if (dice.isLucky(0.2)) return who(lost.reportLostOrderAudit, { id, beidouId, reason: '不在客户名下' })
      // The report is chosen from the candidates the server offers for the record's date, not
      // straight from the collection.
      const reports = await who(lost.getLostOrderBdCandidates, { enterDate })
      return who(lost.relateLostOrderAudit, {
        id,
        beidouId,
        lostId: dice.oneOf(reports).id,
        reason: '与丢单报备的客户和数量一致',
        attachments: [],
      })
    },
  },
  todos: {
    丢单报备: ({ appUrl }, who) => who(lost.deleteLostOrder, { id: idIn(appUrl) }),
    丢单变更: ({ appUrl }, who) => who(lost.deleteLostOrder, { id: idIn(appUrl) }),
    北斗丢单({ bizNo }, who) {
      // The business number leads to the request, whose id is also the key of the record.
      const { id, beidouId } = beidouRecords.get(requestIn(bizNo))!
      return who(lost.reportLostOrderAudit, { id, beidouId, reason: '不在客户名下' })
    },
  },
  rules: {
    'a lost order is being decided while a request about it waits': () => {
      // Lists reports whose state and latest approval disagree, in either direction: one that
      // waits without a waiting approval, or one that is settled while its approval still waits.
      const astray = () =>
        lostOrders
          .all()
          .map(withChange)
          .filter(({ auditStatus, changeStatus, auditFlowId }) => {
            // The last id is that of the latest request. An approval that isn't found counts as
            // not waiting.
            const isAsked = approvals.get(auditFlowId.at(-1))?.state === 'waiting'
            return (auditStatus === waiting || changeStatus !== lost.changeStatuses.unchanged) !== isAsked
          })
          .map(one => one.id)
      const before = astray() // the demo data may have some
      // Compared by id, so a report that was astray at the start is let off for the whole run.
      return () => expect(astray().filter(id => !before.includes(id))).toEqual([])
    },
    "a rival's trucks go their way, and a lost order accounts for no more of them than it lost": () => {
      // Lists the statuses that may follow each one. `related` and `explained` have no entry of
      // their own, and a transfer leads back to `open`.
      const check = ways(beidouRecords, 'status', {
        [open]: [relating, transferring, explaining],
        [relating]: [related, open],
        [transferring]: [open],
        [explaining]: [explained, open],
      })()
      return () => {
        check()
        // Records are added up per report: totals of 3 and 4 against a quantity of 6 fail, as 7 is
        // more than 6. A report that no longer exists gives NaN, which fails as well.
        for (const [lostId, some] of Object.entries(
          groupBy(
            beidouRecords.all(one => Boolean(one.lostId)),
            one => one.lostId!,
          ),
        ))
          expect(
            sumBy(some, one => one.total),
            `report ${lostId}`,
          ).toBeLessThanOrEqual(Number(lostOrders.get(lostId)?.quantity))
      }
    },
  },
}
