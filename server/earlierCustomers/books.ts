import { isEqual } from 'es-toolkit'
import { isNotEmpty } from '@/utils/form'
import { isMobileNumber } from '@/utils/phoneNumbers'
import { collection, type Collection, type Stored } from '@server/core/database'
import { internationalVisits } from '@server/gcustomer/visits'
import { correctedContact } from '@server/marketing/customerBook/entries'
import type { Customer, Market } from '@server/marketing/customerBook/market'
import { salesVisits } from '@server/marketing/salesVisits'
import type { VisitMarket } from '@server/marketing/visits/visits'
import { tenantVisits } from '@server/tenantMarketing/visits'
import { demoAnnexes, demoRounds } from './demo'
import type { Annex, Round } from './kinds'

/** The data of a market's customers that only the earlier pages show. */
export interface EarlierBook {
  market: Market
  visits: VisitMarket
  annexes: Collection<Annex>
  rounds: Collection<Round>
  /** Whether today's page takes a text as a person's phone. */
  isPhone: (text: string) => boolean
  /** True if a customer's level follows from other fields. */
  ratesCustomers: boolean
}

export const annexOf = ({ annexes }: EarlierBook, customerId: number) =>
  annexes.where('customerId', customerId).at(0)

const openRound = ({ rounds }: EarlierBook, customerId: number) =>
  rounds.where('customerId', customerId).find(one => !one.isFiled)

export const newRound = (customerId: number, startTime: string): Round => ({
  customerId,
  startTime,
  moves: [],
  completions: [],
  findings: {},
})

/** A customer's open round. The first one begins when he is added. */
export const roundOf = (book: EarlierBook, { id, createTime }: Stored<Customer>): Round =>
  openRound(book, id) ?? newRound(id, createTime)

export function changeRound(book: EarlierBook, customer: Stored<Customer>, changes: Partial<Round>) {
  const { id } = openRound(book, customer.id) ?? book.rounds.insert(roundOf(book, customer))
  book.rounds.update(id, changes)
}

/**
 * Joins the earlier data of merged customers. The remaining one keeps his own, and gets the other's sources and
 * history.
 */
function merge(book: EarlierBook, fromId: number, customerId: number) {
  const { annexes, rounds } = book
  const [from, into] = [fromId, customerId].map(id => annexOf(book, id))
  if (from && into) {
    annexes.update(into.id, { sources: [...into.sources, ...from.sources] })
    annexes.remove(from.id)
  } else if (from) annexes.update(from.id, { customerId })

  const isUnderWay = Boolean(openRound(book, customerId))
  for (const { id } of rounds.where('customerId', fromId))
    rounds.update(id, { customerId, ...(isUnderWay && { isFiled: true }) })
}

function bookOf(
  visits: VisitMarket,
  { hasStages = true, isPhone = isMobileNumber, ratesCustomers = true },
): EarlierBook {
  const book = {
    market: visits.book,
    visits,
    isPhone,
    ratesCustomers,
    annexes: collection<Annex>(`${visits.name}CustomerAnnexes`, () => demoAnnexes(visits.book)),
    rounds: collection<Round>(`${visits.name}SalesRounds`, hasStages ? demoRounds : undefined),
  }
  visits.book.onMerge.push((fromId, intoId) => merge(book, fromId, intoId))
  // Contacts that were corrected on today's page are also corrected among the decision makers.
  visits.book.onChange.push((before, after) => {
    const decisionMakers = after.decisionMakers?.map(one => {
      const contact = correctedContact(before, after, one)
      return contact ? { ...one, name: contact.name, phone: contact.phone } : one
    })
    if (!isEqual(decisionMakers, after.decisionMakers))
      visits.book.customers.update(after.id, { decisionMakers })
  })
  return book
}

export const earlierBooks = [
  bookOf(salesVisits, { ratesCustomers: false }),
  bookOf(internationalVisits, { isPhone: isNotEmpty }),
  bookOf(tenantVisits, { hasStages: false }),
]
