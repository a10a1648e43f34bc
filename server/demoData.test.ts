/*
 * Seeds the demo data at awkward moments and searches it for contradictions in time. The first
 * test walks through every record of all collections with `ahead`, the second compares visits with
 * their customers in three markets.
 */
import { expect, test } from 'vitest'
import { now, setClock, timeText } from './core/clock'
import { allCollections, seedAll } from './core/database'
import { internationalMarket } from './gcustomer/customers'
import { internationalVisits } from './gcustomer/visits'
import { salesMarket } from './marketing/salesCustomers'
import { salesVisits } from './marketing/salesVisits'
import type { Visit } from './marketing/visits/visits'
import { tenantMarket } from './tenantMarketing/customers'
import { tenantVisits } from './tenantMarketing/visits'
import './testing'

/**
 * Matches `createTime`, `actualArriveTime` or `publishedAt`, but not `planTime`, since plans may
 * lie ahead.
 */
const done = /^(create|submit|pass|reject|modify|approve|sign|retire|actual\w*)Time$|^\w+edAt$/

/** The fields, at any depth, that say something was done at a time still to come. */
function ahead(value: unknown, path: string): string[] {
  if (!value || typeof value !== 'object') return []
  // One second of tolerance, because the clock may run on between seeding and checking.
  return Object.entries(value).flatMap(([name, one]) =>
    done.test(name) && one && timeText(one) > timeText(now() + 1000)
      ? [`${path}.${name} ${one}`]
      : ahead(one, `${path}.${name}`),
  )
}

test.each(['2027-01-01 00:00:30', '2027-01-04 04:58', '2027-02-01 00:20', '2026-12-20 23:55'])(
  'on %s the demo data tells of nothing that is still to come',
  time => {
    // The clock has to be set before seeding, because demo records take their times from it.
    setClock(time)
    seedAll()
    expect(allCollections().flatMap(records => ahead(records.all(), records.kind))).toEqual([])
  },
)

test.each([
  ['at home', salesMarket, salesVisits],
  ['abroad', internationalMarket, internationalVisits],
  ['of premises', tenantMarket, tenantVisits],
])('no customer %s was visited before there was one', (_, { customers }, { visits }) => {
  // Visits without a customer are passed over.
  const isTooEarly = ({ customerId, createTime }: Visit) =>
    customerId && createTime < customers.get(customerId)!.createTime
  expect(visits.all(one => Boolean(isTooEarly(one)))).toEqual([])
})
