/*
 * Feeds the random test run with the work of the leasing staff. It extends the shared market work
 * with steps for receptions, cold visits and demands, with a read that checks the monthly
 * statistics, and with rules that must hold whatever has happened. Steps act through the same
 * endpoints as the pages, as the member who owns the record, while the rules look straight at the
 * stored records.
 */
import { expect } from 'vitest'
import { queryMonthlyStatistics } from '@/api/tenantMarketing/crm'
import { levelOf } from '@/api/tenantMarketing/demand'
import {
  coldVisits,
  encounterStatuses,
  receptions,
  type EncounterKind,
} from '@/api/tenantMarketing/encounters'
import { inDays, nowText } from '@server/core/clock'
import { demoPhoto } from '@server/core/files'
import { marketWork } from '@server/marketing/customerBook/randomWork'
import { isOpen } from '@server/marketing/visits/visits'
import { ways, type Dice, type RandomWork } from '@server/randomWork'
import { person } from '@server/testing'
import { tenantCast } from './cast'
import { tenantMarket } from './customers'
import { demoDemand, demoPlace } from './demoCustomers'
import { coldVisitBook, receptionBook } from './encounters'
import { tenantVisits } from './visits'

const { officer, colleague, manager } = tenantCast
const { customers, api } = tenantMarket
/**
 * The fields that a company must have here, sent along wherever a step saves one.
 */
const company = { industriesClass: '1', cusProperty: '17', orgSale: 4 }

const work = marketWork({
  visits: tenantVisits,
  sellers: [officer, colleague],
  manager,
  customer: company,
  report: { customerDemandZsyDTO: demoDemand(0) },
})

const people = [officer, colleague].map(person)
const someDemand = ({ upTo }: Dice) => ({ ...demoDemand(upTo(4)), demandArea: String(upTo(12) * 1000) })

/** One of the latest receptions or cold visits, and its owner. */
function someMeeting({ oneOf, isLucky }: Dice) {
  // Kind and book are drawn as a pair, since field names of one kind don't fit records of the
  // other. The id is sent under the kind's own field, and memberId only decides who acts.
  const [kind, { records }] = isLucky() ? ([receptions, receptionBook] as const) : [coldVisits, coldVisitBook]
  const { id, memberId, ...meeting } = oneOf(records.all().slice(-6))
  return { kind, meeting, origin: { [kind.fields.id]: String(id) }, owner: person({ memberId }) }
}

const { open, cancelled, done } = encounterStatuses
/**
 * Only an open record may change its status. Done and cancelled have no entry, as nothing follows
 * them.
 */
const end = { [open]: [cancelled, done] }

/**
 * The shared steps, reads and rules are spread first, so an entry of the same name here would
 * replace the shared one. The level rule compares texts, because a customer stores a number and
 * levelOf gives a text, and it expects an empty list so that a failure shows the customers
 * concerned.
 */
export const randomWork: RandomWork = {
  todos: work.todos,
  steps: {
    ...work.steps,
    'record a reception or cold visit'(dice) {
      // One body serves both kinds: only a reception's receiptionType is checked. The status must
      // be open, as a new record with any other is refused.
      const { fields, add } = dice.oneOf([receptions, coldVisits])
      return dice.oneOf(people)(add, {
        name: '高志远',
        phone: '13705718888',
        customerCate: '3',
        receiptionType: '1',
        ...demoPlace(0),
        customerDemandZsyDTO: someDemand(dice),
        [fields.time]: nowText(),
        [fields.photo]: demoPhoto('现场'),
        [fields.status]: open,
      })
    },
    'end or cancel a reception or cold visit'(dice) {
      // The record drawn may have ended already, in which case the endpoint refuses the edit.
      const { kind, meeting, origin, owner } = someMeeting(dice)
      const status = dice.oneOf([done, cancelled])
      return owner(kind.edit, {
        ...meeting,
        ...origin,
        [kind.fields.status]: status,
        [kind.fields.remark]: '约定看房',
      })
    },
    'make a customer of a reception or cold visit'(dice) {
      // Refusals are possible here too: for a record that has become a customer before, and for a
      // cancelled reception.
      const { meeting, origin, owner } = someMeeting(dice)
      const { name, phone, customerDemandZsyDTO } = meeting
      return owner(api.addCustomer, { ...origin, customerCate: 3, name, phone, customerDemandZsyDTO })
    },
    "change a tenant's demand on his page"(dice) {
      const { id, name, customerCate, accountId } = dice.oneOf(customers.all().slice(-8))
      return person({ memberId: accountId })(api.editCustomer, {
        ...company,
        id,
        name,
        customerCate,
        customerDemandZsyDTO: someDemand(dice),
      })
    },
    "enter a tenant's demand on a visit"(dice) {
      // Only visits still open are drawn, and only the demand is sent, so the rest of the report
      // stays as it was.
      const visits = tenantVisits.visits.all(one => isOpen(tenantVisits, one))
      const { id, memberId } = dice.oneOf(visits.slice(-8))
      return person({ memberId })(tenantVisits.api.newVisitUpdate, {
        id,
        customerDemandZsyDTO: someDemand(dice),
      })
    },
  },
  reads: {
    ...work.reads,
    async 'read what a month has brought in leasing'(dice) {
      const who = dice.oneOf(people)
      const yearMonth = inDays(1 - dice.upTo(60)).slice(0, 7)
      const { data } = await who(queryMonthlyStatistics, { yearMonth, creator: who.member.id })
      // Counts again by way of the list what the statistics count in the store. The month works as
      // a date because the list matches prefixes, the large page holds all records at once, and
      // cancelled ones are dropped as count does.
      const held = async ({ list, fields }: EncounterKind) => {
        const day = { [fields.date]: yearMonth, pageNum: 1, pageSize: 999 }
        const own = (await who(list, day)).list.filter(one => one.creator === who.member.id)
        return own.filter(one => one[fields.status] !== cancelled).length
      }
      expect([data?.receptionNum, data?.coldVisitNum]).toEqual([
        await held(receptions),
        await held(coldVisits),
      ])
    },
  },

  rules: {
    ...work.rules,
    'a reception ends for good': ways(receptionBook.records, 'receiptionStatus', end),
    'a cold visit ends for good': ways(coldVisitBook.records, 'visitStatus', end),
    "a tenant's level follows from what he is and looks for": () => () =>
      expect(customers.all(one => String(one.level) !== levelOf(one, one.customerDemandZsyDTO))).toEqual([]),
  },
}
