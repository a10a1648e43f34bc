/*
 * Answers the national reports that list customers: the book, deliveries, signings, target
 * customers and changes of plans. The chosen units and the caller give the sellers, whose facts
 * are filtered by the query and then turned into cards, mostly a page at a time. Where a list is
 * paged, its totals are counted from the whole filtered list, so they don't depend on the page.
 * Filters and cards share one way to name a customer's class, so a card shows the class by which
 * it was found.
 */
import dayjs from 'dayjs'
import { groupBy, sumBy, uniqBy } from 'es-toolkit'
import { salesAdministrators } from '@/api/audience'
import {
  customerClasses,
  progressNames,
  queryCustomerProductList,
  queryCustomerSaleList,
  queryCustomerTotal,
  queryNewCustomerSale,
  queryTargetChangeCustomer,
  queryTargetCustomersAndPlan,
  queryTargetSaleList,
  type ListQuery,
} from '@/api/marketing/nationalReports'
import { trucksOf, type PlanChangeLogEntry, type PlanCustomer } from '@/api/monthPlans'
import { finds, pageOf } from '@server/core/lists'
import { serve, type Call } from '@server/core/serve'
import type { Customer } from '@server/marketing/customerBook/market'
import { classifications, textOf } from '@server/marketing/dictionaries'
import { dayIn, isWithin, periodOf, upTo, type Period } from './days'
import {
  bookOf,
  deliveriesOf,
  gradeOf,
  kindOf,
  plansOf,
  signingsOf,
  targetsOf,
  visitsOf,
  type Kind,
  type Purchase,
} from './facts'
import { namesOf, scopeOf, type Seller } from './scope'

/**
 * The least that the filter and the cards need. Deliveries, signings, targets and entries of the
 * book all fit it with their extra fields.
 */
interface Fact {
  seller: Seller
  customer: Customer
  /** The kind of customer before the purchase. */
  kind?: Kind
}

/** The top customers are the book's strategic ones. */
export const isBig = ({ classification }: Customer) => Number(classification) === classifications.strategic

/**
 * Facts without a kind, such as those of the book, use the customer's present one. Kind A and
 * grade 个人 give A个人, and the filter compares this text with the customer classes, so both must be
 * written alike.
 */
const typeOf = ({ customer, kind = kindOf(customer) }: Fact) => kind + gradeOf(customer)

/**
 * Takes the query first and returns the test for a single fact, ready for filter. A fact must pass
 * all conditions, and a field left empty sets none.
 */
export const matchesQuery = (query: ListQuery) => (fact: Fact) => {
  const { customer, seller } = fact
  // Codes count from 1, so "1,3" picks the first and third class. A code of 0 or an empty one is
  // dropped, and if none is left, all classes pass.
  const types = query.customerType?.split(',').filter(Number) ?? []
  return (
    finds(query.keyword, customer.name, seller.name) &&
    (!types.length || types.some(code => customerClasses[Number(code) - 1] === typeOf(fact))) &&
    (!Number(query.isBig) || isBig(customer)) &&
    (['customerCate', 'province', 'city'] as const).every(
      field => !query[field] || query[field] === String(customer[field]),
    )
  )
}

const cardOf = (fact: Fact) => ({
  ...namesOf(fact.seller),
  customerName: fact.customer.name,
  customerCate: textOf('customerCate', fact.customer.customerCate) ?? '',
  customerLevel: typeOf(fact),
})

/**
 * The month ends on the day asked about. Only a past month asked for without a day is taken whole.
 */
const monthIn = ({ queryDate }: ListQuery) => periodOf(dayIn(queryDate), 'month')
/**
 * Days written as YYYY-MM-DD sort as text in the order of time. The given list stays as it is.
 */
const latestFirst = <Dated extends { day: string }>(facts: Dated[]) =>
  facts.toSorted((a, b) => b.day.localeCompare(a.day))

/**
 * Compares the customer objects themselves, not their ids, so the facts of one customer must share
 * one object.
 */
export const customerCountOf = (facts: Fact[]) => uniqBy(facts, one => one.customer).length

// The book also holds the customers without an owner. They belong to a unit's pool and pass the
// same filter.
serve(queryCustomerTotal, salesAdministrators, (query, call) => {
  const found = bookOf(call, query, dayIn(query.queryDate)).filter(matchesQuery(query))
  const list = pageOf(found, query, fact => {
    const { provinceName, cityName, areaName } = fact.customer
    const address = [provinceName, cityName, areaName].join('')
    return { ...cardOf(fact), address, isBig: Number(isBig(fact.customer)) }
  })
  return { customerNum: found.length, list }
})

/**
 * The order matters: the type of a request for new customer sales picks from it by position, with
 * 1 for new, 2 for repeat and 3 for reversal. Any other number matches no delivery and gives an
 * empty list.
 */
const purchases: Purchase[] = ['new', 'repeat', 'reversal']

/** A card for each contract with deliveries. */
function deliveryList(query: ListQuery, call: Call, wanted = purchases) {
  const trucks = deliveriesOf(scopeOf(call, query), monthIn(query))
    .filter(matchesQuery(query))
    .filter(one => wanted.includes(one.purchase))
  // Sorting comes before grouping, so the first truck of each group is its latest, and it fills
  // the card. The groups keep this order too, as long as contract numbers aren't plain integers,
  // which JavaScript objects would put first.
  const byContract = Object.values(groupBy(latestFirst(trucks), one => one.contract.contractNumber))
  const list = pageOf(byContract, query, ofOne => ({
    ...cardOf(ofOne[0]),
    contractNumber: ofOne[0].contract.contractNumber,
    saleNum: ofOne.length,
  }))
  // A customer with two contracts has two cards but counts once. Each fact is one truck, so their
  // number is the trucks sold.
  return { customerNum: customerCountOf(trucks), saleNum: trucks.length, list }
}

serve(queryCustomerSaleList, salesAdministrators, (query, call) => deliveryList(query, call))
serve(queryNewCustomerSale, salesAdministrators, (query, call) =>
  deliveryList(query, call, [purchases[Number(query.type) - 1]]),
)

serve(queryCustomerProductList, salesAdministrators, (query, call) => {
  const found = latestFirst(signingsOf(scopeOf(call, query), monthIn(query)).filter(matchesQuery(query)))
  const list = pageOf(found, query, fact => ({
    ...cardOf(fact),
    contractNumber: fact.contract.contractNumber,
    signDate: fact.day,
    signNum: fact.trucks,
  }))
  return { customerNum: found.length, saleNum: sumBy(found, one => one.trucks), list }
})

/** The next month with this number from a day on: in November, 1 is next January. */
const nextMonthOf = (number: number, day: string) =>
  dayjs(day).add((number + 11 - dayjs(day).month()) % 12, 'month')

/** The month's target customers, with their signings, deliveries and visits. */
function targetCards(query: ListQuery, call: Call) {
  const sellers = scopeOf(call, query)
  const month = monthIn(query)
  // The three functions take the same arguments, and the order of the results must match the
  // names.
  const [signed, delivered, visited] = [signingsOf, deliveriesOf, visitsOf].map(of => of(sellers, month))
  const targets = targetsOf(sellers, month).filter(matchesQuery(query))
  // Without a month in the query this stays empty, and no target is left out for its month.
  const wanted = query.buyMonth && nextMonthOf(Number(query.buyMonth), month.from)
  return targets.flatMap(target => {
    const { row, goal, customer, seller } = target
    // A row that names no month to buy in counts for the month of its plan.
    const demand = dayjs(row.buyMonth || target.month)
    // A target counts in the month in which the customer wants to buy, and with a goal also in the plan's month.
    const months = [demand, ...(goal ? [dayjs(target.month)] : [])]
    // A row in December's plan with a goal of 2 and a wish to buy in February is found under both
    // months. Without a goal it is found under February alone.
    if (wanted && !months.some(one => one.isSame(wanted, 'month'))) return []
    // Customer and seller must both match, so a delivery by a colleague doesn't count as this
    // seller's progress. Both are compared as objects.
    const count = (facts: Partial<Fact>[]) =>
      facts.filter(one => one.customer === customer && one.seller === seller).length
    // The furthest step decides the progress: a delivery outranks a signing, and a target with
    // neither gets the first name.
    return {
      ...cardOf(target),
      targetType: progressNames[count(delivered) ? 2 : count(signed) ? 1 : 0],
      buyMonth: demand.format('YYYY-MM'),
      buyNum: goal,
      saleNum: count(delivered),
      visitNum: count(visited),
      carNameList: trucksOf(row).map(one => one.predictBuyCarName),
    }
  })
}

serve(queryTargetSaleList, salesAdministrators, (query, call) => {
  // Type 1 is the first name. With 0 or no type there is no name, and the filter below lets all
  // cards pass.
  const progress = progressNames[Number(query.type) - 1]
  const found = targetCards(query, call).filter(one => !progress || one.targetType === progress)
  return {
    customerNum: sumBy(found, one => one.buyNum),
    saleNum: sumBy(found, one => one.saleNum),
    list: pageOf(found, query),
  }
})

/**
 * The plan's month sets which plans are read, but a change has no earliest day, so changes made
 * before the month began count too. The day keeps its time here, which lets the list sort changes
 * within a day.
 */
const changesOf = (sellers: Seller[], month: Period) =>
  plansOf(sellers, month).flatMap(({ seller, plan }) =>
    plan.changes
      .filter(change => isWithin(change.createTime, upTo(month.to)))
      .map(change => ({ seller, change, day: change.createTime })),
  )

serve(queryTargetCustomersAndPlan, salesAdministrators, (query, call) => {
  // These totals cover all sellers that the caller may read and ignore the filters, while the
  // figures from found follow the query.
  const all = targetsOf(scopeOf(call), monthIn(query))
  const found = targetCards(query, call)
  return {
    monthTotalTargetCustomerNum: all.length,
    monthTotalTargetBuyNum: sumBy(all, one => one.goal),
    // A tap on this figure opens the list of changes in the chosen units, so it counts only these.
    monthTotalChangeNum: changesOf(scopeOf(call, query), monthIn(query)).length,
    monthTargetCustomerNum: found.length,
    monthTargetBuyNum: sumBy(found, one => one.buyNum),
    detailList: pageOf(found, query, card => ({ ...card, customerType: card.customerLevel })),
  }
})

function detailsOf({ changeType, changeReason, otherReason, addReason, ...rows }: PlanChangeLogEntry) {
  // Each side is stored as JSON text. A side without text, as when a row has no earlier state,
  // gives no label, and a missing goal shows as 0.
  const [before, after] = [rows.beforeChange, rows.afterChange].map(json => {
    const row: PlanCustomer | undefined = json && JSON.parse(json)
    return row && `${row.customerName}（${row.goal ?? 0}台）`
  })
  // An empty text counts as missing, so the first reason with words wins, and the dictionary is
  // asked last.
  const reason = addReason || otherReason || textOf('visit_plan_customer_change_reason', changeReason)
  // The set merges equal labels. A goal raised from 2 to 3 shows both labels with an arrow, while
  // a change that touches neither name nor goal shows one label. The reason gets its own entry
  // only if there is one.
  return [
    {
      changeType: textOf('visit_plan_customer_change_type', changeType) ?? '',
      changeDetail: [...new Set([before, after])].filter(Boolean).join(' → '),
    },
    ...(reason ? [{ changeType: '变更原因', changeDetail: reason }] : []),
  ]
}

serve(queryTargetChangeCustomer, salesAdministrators, (query, call) => {
  const changes = latestFirst(changesOf(scopeOf(call, query), monthIn(query)))
  // The list isn't paged: one answer holds all changes, the latest first, with their times cut to
  // the minute.
  return {
    changeCustomerNum: uniqBy(changes, one => one.seller).length,
    changeList: changes.map(({ seller, change }) => ({
      accountName: seller.name,
      companyName: seller.companyName,
      areaName: seller.deptName,
      changeDate: change.createTime.slice(0, 16),
      detailList: detailsOf(change),
    })),
  }
})
