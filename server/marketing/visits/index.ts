import { pick } from 'es-toolkit'
import { isFourZeroZero, visitStatuses } from '@/api/visits'
import { isSame } from '@/utils/form'
import { addressFields } from '@/utils/regions'
import { nowText } from '@server/core/clock'
import { customerWith, followMerges, successorOf } from '@server/marketing/customerBook/customers'
import { correctedContact } from '@server/marketing/customerBook/entries'
import { serveFlatVisits } from './flat'
import { openVisitsTo, servePlanning } from './planning'
import { handOnVisits, serveSteps } from './steps'
import { pastVisitOf } from './views'
import { completedVisits, dayOf, endTimeOf, type VisitMarket } from './visits'

/** The address of a customer, or of a point of a visit. */
type Place = Partial<Record<(typeof addressFields)[number], unknown>>
const isAt = (place: Place = {}, other: Place) =>
  addressFields.every(field => isSame(place[field], other[field]))

/** Serves a market's visits, and lets its customer book read them. */
export function serveVisits(market: VisitMarket) {
  const { book, visits, todos } = market
  servePlanning(market)
  serveSteps(market)
  serveFlatVisits(market)

  book.visits = {
    of(customerId) {
      const open = openVisitsTo(market, customerId, book.customers.get(customerId)?.accountId)
      // The first entry supplies lastVisitTime below, so this relies on completedVisits returning
      // the latest visit first.
      const completed = completedVisits(market, customerId)
      return {
        /** Worked out only when asked for, since lists don't need it. */
        get past() {
          return completed.map(pastVisitOf)
        },
        lastVisitTime: completed.length ? endTimeOf(completed[0]) : '',
        nextVisitTime: open.map(dayOf).sort()[0] ?? '',
        has400Order: open.some(isFourZeroZero),
      }
    },
    hasOpen: (customerId, memberId) =>
      openVisitsTo(market, customerId, memberId).some(one => one.memberId === memberId),
    // A to-do in approval counts as open too, since anything but 'done' does.
    hasOpenTodo: customerId =>
      Boolean(todos.where('customerId', customerId).find(one => one.state !== 'done')),
  }
  book.onHandOn.push((customerId, formerId, ownerId) => {
    const customer = customerWith(book, customerId)
    // Besides the former owner, a member loses his visits if successorOf names somebody else in
    // his place.
    const loses = (memberId: number) =>
      memberId === formerId || successorOf(book, customer, memberId) !== memberId
    handOnVisits(market, one => one.customerId === customerId && loses(one.memberId), ownerId)
    // The new owner settles an open to-do with a visit of his own.
    for (const { id, state } of todos
      .where('customerId', customerId)
      .filter(one => one.memberId === formerId && one.state !== 'done'))
      todos.update(id, {
        memberId: ownerId,
        handedOn: nowText(),
        ...(state === 'open' && { visitId: undefined }),
      })
  })
  book.onChange.push((before, after) => {
    const hasMoved = !isAt(after, before)
    for (const { id, status, planAddress, ...visit } of visits.where('customerId', after.id)) {
      // Completed visits, and those with a higher status, keep the contact and address they were
      // made with.
      if (status >= visitStatuses.completed) continue
      const contact = correctedContact(before, after, {
        name: visit.intervieweeName,
        phone: visit.intervieweePhone,
      })
      if (contact) visits.update(id, { intervieweeName: contact.name, intervieweePhone: contact.phone })
      // The planned address follows the customer only if it was the customer's old one. If he
      // moves from A to B, a visit planned at A goes to B, but one planned at C stays. The planned
      // time is kept in both cases.
      if (hasMoved && isAt(planAddress, before))
        visits.update(id, {
          planAddress: { ...planAddress, ...pick(after, [...addressFields, 'fullAddress']) },
        })
    }
  })
  followMerges(book, visits)
  followMerges(book, todos)
  return market
}
