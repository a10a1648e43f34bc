import { expect } from 'vitest'
import { salesBook } from '@/api/marketing/crm'
import * as pool from '@/api/marketing/regionalLeadPool'
import { listStatuses, visitTypes } from '@/api/visits'
import { cast } from '@server/core/cast'
import { inDays } from '@server/core/clock'
import { salesMarket } from '@server/marketing/salesCustomers'
import { salesPeople, unitsInChargeOf } from '@server/marketing/salesOrganisation'
import { salesVisits } from '@server/marketing/salesVisits'
import { ownCustomerOf, sellers } from '@server/marketing/testing'
import { listStatusOf, type Visit } from '@server/marketing/visits/visits'
import type { Dice, RandomWork } from '@server/randomWork'
import { person } from '@server/testing'
import { regionalLeads, type SalesLead } from './leads'

const people = sellers.map(person)
/**
 * The order counts: 'assign leads' takes the first entry, the province manager.
 */
const managers = [cast.provinceManager, cast.branchHead].map(person)

/** One of the latest leads, or of those that have become customers. */
function someLead({ oneOf }: Dice) {
  // Only leads of these sellers qualify, so the search for the owner below always finds one. Leads
  // waiting in the pool are left out.
  const ours = regionalLeads.all(one => people.some(({ member }) => member.id === one.memberId))
  // A recent lead with a customer can be in both parts, which makes it likelier to be drawn.
  // Closed leads aren't filtered out, so a step may pick one that its handler refuses.
  const lead = oneOf([...ours.slice(-6), ...ours.filter(one => one.customerId).slice(0, 3)])
  return { lead, owner: people.find(({ member }) => member.id === lead.memberId)! }
}

export const randomWork: RandomWork = {
  steps: {
    'report a lead': dice =>
      dice.oneOf(people)(pool.manualImport, [
        {
          name: '高志远',
          phone: String(13_900_000_000 + dice.upTo(1_000_000)),
          registrationProvince: '33',
          registrationProvinceName: '',
          registrationCity: '3301',
          registrationCityName: '',
          channelParentName: '',
        },
      ]),
    'assign leads': dice =>
      managers[0](pool.regionalLeadPoolAssign, {
        clueIds: [someLead(dice).lead.number, someLead(dice).lead.number],
        assignAccountId: dice.oneOf(people).member.id,
      }),
    'hand a lead on'(dice) {
      const { lead, owner } = someLead(dice)
      // Seven times in ten the lead goes to a seller, who may be the owner himself or outside the
      // branch. Otherwise it goes to province 32, while the leads reported above come from 33.
      const target = dice.isLucky(0.7)
        ? { accountId: dice.oneOf(people).member.id }
        : { regionCode: '3201', transferReason: '客户在外地' }
      return owner(pool.clueNewTransfer, { clueId: lead.number, ...target })
    },
    'close a lead'(dice) {
      const { lead, owner } = someLead(dice)
      // This reason needs no earlier call and no remark, so the step also works on a lead that
      // nobody has contacted.
      return owner(pool.clueNewCloseClue, { clueId: lead.number, closeReason: pool.alreadyCustomer })
    },
    'make a lead a customer'(dice) {
      const { lead, owner } = someLead(dice)
      const customer = { customerCate: 3, name: lead.name, phone: lead.phone }
      return owner(salesBook.addCustomer, { ...customer, clueNum: lead.number })
    },
    'find that a lead is a customer already'(dice) {
      const { lead, owner } = someLead(dice)
      // The customer is drawn from those of the lead's owner, so that both belong to the person
      // who sends the request.
      return owner(pool.customerCluePut, { id: ownCustomerOf(dice, owner).id, clueNum: lead.number })
    },
    'plan a visit to a lead'(dice) {
      const { lead, owner } = someLead(dice)
      return owner(salesVisits.api.newAddVisit, {
        visitType: visitTypes.lead,
        version: 3,
        clueNum: lead.number,
        cluePhone: lead.phone,
        address: { address: '', actTime: `${inDays(dice.upTo(3) - 1)} 23:00:00` },
        goalList: [],
        planResult: '了解需求',
      })
    },
  },
  todos: {
    // bizNo is the lead's number. The assignee comes from the units that this manager is in charge
    // of, as the handler demands. With an owner the lead leaves this list and becomes a 区域线索跟进 for
    // him.
    区域线索分配: ({ bizNo }, who) =>
      who(pool.regionalLeadPoolAssign, {
        clueIds: [bizNo],
        assignAccountId: salesPeople(unitsInChargeOf(who.member.id))[0].id,
      }),
    // The owner's call raises the status to followed and clears isHandedOn, and either one left as
    // it was could keep the to-do alive.
    区域线索跟进: ({ bizNo }, who) => who(pool.addOperateRecord, { clueNum: bizNo }),
  },
  reads: {
    async 'read the pool of regional leads'(dice) {
      const who = dice.oneOf(managers)
      const { totalCount, ...counts } = await who(pool.regionalLeadPoolTabCount, {})
      // The total covers all pages, so a page size of 20 doesn't limit the comparison.
      const totalOf = async (clueStatus?: number) =>
        (await who(pool.regionalLeadPoolList, { clueStatus, pageNum: 1, pageSize: 20 })).total
      // Without a status the list isn't narrowed, so this total includes closed leads, as
      // totalCount does.
      expect(totalCount).toBe(await totalOf())
      for (const [status, key] of Object.entries(pool.clueCountKeys))
        expect(counts[key], key).toBe(await totalOf(Number(status)))
    },
  },
  rules: {
    "the visit planned for a lead is its owner's, and off once it is closed": () => () => {
      // handOnLead moves the visits along and leaveLead cancels the open ones. A waiting visit
      // found here means that a change of the lead went past both.
      const isAstray = ({ clueNum, memberId }: Visit) => {
        const lead: SalesLead = regionalLeads.only({ number: clueNum! })
        return lead.memberId !== memberId || lead.status === pool.clueStatuses.closed
      }
      const isWaiting = (one: Visit) =>
        listStatusOf(salesVisits, one) === listStatuses.waiting && !one.isLeftBehind
      // Comparing the list itself with an empty one shows the stray visits when the rule fails.
      expect(salesVisits.visits.all(one => Boolean(one.clueNum) && isWaiting(one) && isAstray(one))).toEqual(
        [],
      )
    },
    'a lead that has become a customer names him': () => () =>
      expect(
        regionalLeads.all(one => pool.hasCustomer(one.status) && !salesMarket.customers.get(one.customerId)),
      ).toEqual([]),
  },
}
