/*
 * Plays a market's daily business with dice and states what must hold in its data meanwhile. The
 * steps draw stored records and send requests as one of the market's people, the reads compare
 * answers that must agree, and the to-dos settle work that came back to somebody. A rule is a
 * function that returns the check: the outer call comes first and may note the state, the inner
 * one looks at the data later. All names start with the market's title, so that several markets
 * can be played together.
 */
import { difference, groupBy, mapKeys, omit } from 'es-toolkit'
import { expect } from 'vitest'
import { locationStatuses, type CustomerSave } from '@/api/customerBook'
import { planStatuses, saveCodes, type PlanCustomer } from '@/api/monthPlans'
import { intervieweeAmong, isFourZeroZero, listStatuses, visitStatuses, type VisitSave } from '@/api/visits'
import { approvals, waitingApprovals, withdraw } from '@server/core/approvals'
import { cast, type Actor } from '@server/core/cast'
import { inDays, nowText, thisMonth } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { members } from '@server/core/people'
import { withChange } from '@server/marketing/changes'
import { demoRow } from '@server/marketing/demoPlans'
import { openMonth, planOf, type Plan, type PlanMarket } from '@server/marketing/monthPlans/plans'
import { salesPlans } from '@server/marketing/salesPlans'
import { salesVisits } from '@server/marketing/salesVisits'
import { photosOf, place, sellers } from '@server/marketing/testing'
import { isOpen, listStatusOf, type Visit, type VisitMarket } from '@server/marketing/visits/visits'
import { decideRandomly, requestIn, type Dice, type RandomWork } from '@server/randomWork'
import { person } from '@server/testing'
import { customerToRead, isCompany, isOwnedBy } from './customers'
import type { Customer } from './market'

/**
 * What a market hands in to be played. Without plans, the steps, the to-do and the approval rule
 * for plans are left out. The optional field sets at the end are spread into the requests.
 */
interface MarketWork {
  visits: VisitMarket
  plans?: PlanMarket
  /** The people who have customers, and their manager. */
  sellers: Actor[]
  manager: Actor
  /** Fields that this market needs in a customer, in the report of a visit and in a plan's row. */
  customer?: Partial<CustomerSave>
  report?: Partial<VisitSave>
  row?: Partial<PlanCustomer>
}

/**
 * One page large enough that a customer who is searched by name isn't missed because he stands on
 * a later page.
 */
const wholeList = { pageNum: 1, pageSize: 9999 }

/** What the people of a market do with their customers, and what always holds for these. */
export function marketWork({ visits: market, plans, sellers, manager, ...needs }: MarketWork): RandomWork {
  const { book, visits, todos, api } = market
  const { customers } = book
  // The manager is put first, so boss is the manager and all holds the sellers alone. Each of them
  // is called with an endpoint and a body to send a request as that member.
  const [boss, ...all] = [manager, ...sellers].map(person)
  type Seller = (typeof all)[number]
  // Finds nobody for a member who isn't among the sellers, despite the assertion. Callers either
  // draw from customers that pass isOurs, or test the result as ourVisit does.
  const sellerWith = (id: number) => all.find(one => one.member.id === id)!
  const isOurs = (one: Stored<Customer>) => all.some(({ member }) => isOwnedBy(one, member))

  /** One of the latest customers, so that much happens to each, or one with a to-do. */
  const someCustomer = ({ oneOf }: Dice) => {
    const isDue = (one: Stored<Customer>) => isOurs(one) && book.visits.hasOpenTodo(one.id)
    // Up to four customers with an open to-do and up to eight others are put in one list. A
    // customer who is in both has twice the chance, which favours unfinished work.
    return oneOf([...customers.all(isDue).slice(-4), ...customers.all(isOurs).slice(-8)])
  }
  const ownCustomer = ({ oneOf }: Dice, { member }: Seller) =>
    oneOf(customers.all(one => isOwnedBy(one, member)).slice(-6))
  const ownerOf = ({ accountId }: Customer) => sellerWith(accountId)
  // Approvals of all markets lie together. The title at the beginning of the kind tells which
  // belong to this one.
  const requests = () => waitingApprovals().filter(one => one.kind.startsWith(book.title))
  const ourVisit = ({ oneOf }: Dice, matches: (visit: Stored<Visit>) => unknown) =>
    oneOf(visits.all(one => Boolean(sellerWith(one.memberId) && matches(one))).slice(-10))

  // The sum keeps eleven digits: a draw of 42 gives 13700000042.
  const phone = ({ upTo }: Dice) => String(13_700_000_000 + upTo(1_000_000))
  // The id and optType stand last, so neither the demo row nor the market's own fields can turn
  // the new row into a stored one.
  const rowOf = (customer: Stored<Customer>, month: string, { upTo }: Dice): PlanCustomer => ({
    ...demoRow(customer, month, upTo(4) - 1, book),
    ...needs.row,
    id: null,
    optType: '1',
  })

  // An empty id enters a new place, the id of a known one sends that place in again. The to-do for
  // a place's approval uses the second way.
  const sendPlace = (who: Seller, customerId: number, id: number | '') =>
    who(book.api.submitAddressAudit, {
      ...place,
      type: 2,
      id,
      customerId,
      remark: '停车场',
      attachments: photosOf('常驻地'),
    })

  const steps: RandomWork['steps'] = {
    'enter a customer, maybe a second time'(dice) {
      // The market's own fields come last and can replace any default, also the category.
      const who = dice.oneOf(all)
      const form = {
        customerCate: 2,
        name: `车队${dice.upTo(1_000_000)}`,
        contactInfos: [{ name: '钱卫东', phone: '13705709999', nationCode: 'CHN', nationName: '86' }],
        ...needs.customer,
      }
      // Four times in five the form is entered as a new customer. Otherwise it is joined with a
      // customer whom the same seller already has.
      return dice.isLucky(0.8)
        ? who(book.api.addCustomer, form)
        : who(book.api.mergeSave, { ...form, mergeCustomerId: ownCustomer(dice, who).id })
    },
    "get access to somebody else's customer"(dice) {
      // The one who asks is drawn independently of the customer, so he may also be the owner.
      const { name, customerCate } = dice.oneOf(customers.all(isOurs).slice(-20))
      return dice.oneOf(all)(book.api.getAuthority, { name, customerCate })
    },
    'correct a customer'(dice) {
      const { id, name, customerCate, contactInfos = [] } = someCustomer(dice)
      const who = dice.oneOf(all)
      if (dice.isLucky())
        return who(api.addContact, {
          customerId: id,
          contactInfos: [{ name: '沈国华', phone: phone(dice), nationCode: 'CHN', nationName: '86' }],
        })
      // Here the market's fields come first, unlike in a new form. The id, name and category of
      // the stored customer must win, or the edit would rename him or move him to another
      // category.
      const known = { ...needs.customer, id, name, customerCate }
      const [first, ...others] = contactInfos
      // Changes the phone of the first contact and sends the others along unchanged. Open visits
      // to that contact must then follow, which the rule about the interviewee's phone checks.
      return first && dice.isLucky()
        ? who(book.api.editCustomer, {
            ...known,
            contactInfos: [{ ...first, phone: phone(dice) }, ...others],
          })
        : who(book.api.editCustomer, { ...known, remark: `已核实${dice.upTo(9)}` })
    },
    'merge two customers'(dice) {
      const customer = someCustomer(dice)
      const who = ownerOf(customer)
      // The second customer is drawn from the same owner's latest ones, so the draw can also hit
      // the first customer himself.
      const { id: mergeCustomerId } = ownCustomer(dice, who)
      return who(book.api.mergeUpdate, { ...omit(customer, ['intentions', 'painPoints']), mergeCustomerId })
    },
    'hand a customer on'(dice) {
      const customer = someCustomer(dice)
      const { id, name: customerName } = customer
      const { id: accountId, name: accountName } = dice.oneOf(all).member
      const transfer = { id, customerName, accountId, accountName, transferReason: '调区' }
      // Both endpoints take the same body, so either can be drawn for the same transfer.
      return ownerOf(customer)(dice.oneOf([book.api.customerTransfer, book.api.transferCustomer]), transfer)
    },
    'ask for a customer'(dice) {
      const { id: customerId, name } = someCustomer(dice)
      const applyType = dice.isLucky(0.7) ? 'charge' : 'assist'
      const toAssignCustomers = [{ customerId, name }]
      return dice.oneOf(all)(book.api.submitCustomerApplyChargeAudit, {
        toAssignCustomers,
        applyType,
        applyReason: '我在跟进',
      })
    },
    'allocate a customer': dice =>
      boss(book.api.submitCustomerAssignAudit, {
        toAssignCustomers: [{ customerId: someCustomer(dice).id }],
        accountId: dice.oneOf(all).member.id,
      }),
    'invite an assistant'(dice) {
      const customer = someCustomer(dice)
      const { id: accountId, name: accountName } = dice.oneOf(all).member
      return ownerOf(customer)(book.api.inviteAssistant, { id: customer.id, accountId, accountName })
    },
    'let an assistant go'(dice) {
      // Customers without assistants are left out, because the next line draws from the customer's
      // list of assistants.
      const customer = dice.oneOf(customers.all(one => isOurs(one) && one.assistantIds.length > 0))
      const accountId = dice.oneOf(customer.assistantIds)
      return ownerOf(customer)(book.api.removeAssistant, { id: customer.id, accountId })
    },
    'decide a request about customers': dice => decideRandomly(dice.oneOf(requests()), dice),
    'withdraw a request about customers'(dice) {
      // The applicant is looked up among all members, not only the sellers, since a request can
      // also come from the manager, who allocates customers.
      const { id, applicantId } = dice.oneOf(requests())
      return withdraw(id, members.get(applicantId)!)
    },

    'enter where a customer is, or drop it'(dice) {
      const customer = someCustomer(dice)
      const who = ownerOf(customer)
      const known = book.locations.where('customerId', customer.id)
      if (known.length && dice.isLucky(0.3)) return who(book.api.deleteAddress, { id: dice.oneOf(known).id })
      // A customer without a known place always gets a new one. Otherwise the dice choose between
      // a new place and sending a known one in again.
      return sendPlace(who, customer.id, known.length && dice.isLucky() ? dice.oneOf(known).id : '')
    },

    'plan a visit'(dice) {
      const customer = someCustomer(dice)
      const who = dice.isLucky(0.7) ? ownerOf(customer) : dice.oneOf(all)
      // Takes the last contact. For a customer without contacts both fields stay undefined, and
      // the visit is sent without an interviewee.
      const { name: intervieweeName, phone: intervieweePhone } = customer.contactInfos?.at(-1) ?? {}
      return who(api.newAddVisit, {
        visitType: dice.upTo(3),
        version: 3,
        customerId: customer.id,
        intervieweeName,
        intervieweePhone,
        goalList: [{ goal: '洽谈报价' }],
        planResult: '洽谈报价',
        address: { ...place, actTime: `${inDays(dice.upTo(3) - 1)} 23:00:00` },
      })
    },
    'go on with a visit'(dice) {
      // Each call takes an open visit one stage further: a planned one departs, a departed one
      // starts, and one that has started is finished or reported. Several draws of the same visit
      // are needed to bring it to its end.
      const { id, memberId, status } = ourVisit(dice, one => isOpen(market, one))
      const who = sellerWith(memberId)
      if (status === visitStatuses.planned) return who(api.newVisitDepart, { id })
      if (status === visitStatuses.departed) return who(api.newVisitStart, { id })
      if (dice.isLucky(0.1)) return who(api.newVisitFinish, { id })
      const nextVisitTime = `${inDays(dice.upTo(3))} 09:00:00`
      return who(api.newVisitUpdate, {
        id,
        finishVisit: 1,
        isLastVisit: dice.isLucky(0.3) ? 1 : 0,
        visitContent: '已沟通',
        visitedRemark: '已报价',
        ...needs.report,
        ...(dice.isLucky() && { nextVisit: 1, nextVisitType: 1, nextVisitTime }),
      })
    },
    'cancel a visit'(dice) {
      // Visits that isFourZeroZero recognises are never drawn for cancelling, though the other
      // steps do go on with them.
      const { id, memberId } = ourVisit(dice, one => isOpen(market, one) && !isFourZeroZero(one))
      return sellerWith(memberId)(api.newVisitcancel, { id })
    },
    'stop on the way to a customer, or not after all'(dice) {
      const { id, memberId, midPoints } = ourVisit(dice, one => isOpen(market, one))
      const stop = {
        address: { ...place, actTime: nowText(), remark: '加油' },
        attachments: photosOf('途中'),
      }
      // The stored stop overrides the default address and photos. The visit's id is written last,
      // so that an id within the stop can't take its place.
      return midPoints?.length && dice.isLucky()
        ? sellerWith(memberId)(api.deleteMidPoint, { ...stop, ...(midPoints[0] as typeof stop), id })
        : sellerWith(memberId)(api.addMidPoint, { ...stop, id })
    },
    'come home from a visit'(dice) {
      const { id: visitId, memberId } = ourVisit(dice, one => one.isReturning)
      return sellerWith(memberId)(api.finishReturnTrip, {
        visitId,
        returnTripAddress: { ...place, actTime: nowText() },
        returnTripAttachments: photosOf('到家'),
      })
    },
  }

  // Has to run before mapKeys below, which builds a new object from the steps that are there by
  // then.
  if (plans)
    Object.assign(steps, {
      'save a plan of visits'(dice: Dice) {
        const who = dice.oneOf(all)
        const month = openMonth() ?? thisMonth()
        const stored = planOf(plans, who.member.id, month)
        // Builds on the plan including a change that is still under way, so a second save doesn't
        // start from outdated rows.
        const before = stored && withChange(stored)
        // Every row is copied. The removal below writes into these objects, and without the copy
        // it would alter the stored plan past the server.
        const kept: PlanCustomer[] = (before?.rows ?? []).map(row => ({ ...row, optType: '0' }))
        const customer = ownCustomer(dice, who)
        const [gone] = dice.isLucky(0.3) ? kept : []
        // A dropped row stays in the list, marked with optType 3 and a reason, instead of being
        // left out.
        if (gone)
          Object.assign(gone, {
            optType: '3',
            changeLogReq: { changeType: 1, changeReason: '4', otherReason: '-' },
          })
        // The customer may be in the plan already. The rule that a plan has each customer once is
        // put to the test by such draws.
        const added = rowOf(customer, month, dice)
        if (before?.status === planStatuses.approved)
          added.changeLogReq = { changeType: 4, addReason: '新需求' }
        return who(plans.api.visitPlanSave, {
          id: before?.id ?? null,
          visitMonth: month,
          marketShare: 20 + dice.upTo(30),
          isSubmit: dice.isLucky(0.7),
          customerList: [...kept, added],
        })
      },
      'plan to keep in touch with a customer, or drop that'(dice: Dice) {
        const who = dice.oneOf(all)
        const known = plans.careRows.where('memberId', who.member.id)
        if (known.length && dice.isLucky(0.3))
          return who(plans.api.deleteCustomerRelationship, { id: dice.oneOf(known).id })
        return who(plans.api.saveCustomerRelationship, {
          customerId: ownCustomer(dice, who).id,
          visitMonth: `${openMonth() ?? thisMonth()}-01 00:00:00`,
          planVisitCount: dice.upTo(4),
        })
      },
    } satisfies RandomWork['steps'])

  const reads: RandomWork['reads'] = {
    async "read a customer's page"(dice) {
      const customer = someCustomer(dice)
      const { id, name } = customer
      const who = ownerOf(customer)
      // The statistics and the customer's page are separate answers about the same visits and
      // contracts, so their numbers must agree. A page without contracts counts as zero.
      const { visitNum, orderNum } = (await who(book.api.customerStatistic, { id })).data
      const page = await who(book.api.companyDetail, { id })
      expect([visitNum, orderNum], name).toEqual([
        page.visitDetailsResps?.length,
        page.contractDealRecordResp?.customerResps?.length ?? 0,
      ])
      const { list } = await who(book.api.getCustomerList, { nameOrPhone: name, ...wholeList })
      // Found by id, since a search by name can return others too. The page's first visit counts
      // as the latest, and a customer without visits must show empty text in the list.
      expect(list.find(one => one.id === id)?.lastVisitTime, name).toBe(
        page.visitDetailsResps?.[0]?.endVisitTime ?? '',
      )
    },
  }

  /** All plans, those with a change both with and without it. */
  const versions = () =>
    (plans?.plans.all() ?? []).flatMap(one => (one.change ? [one, withChange(one)] : one))
  // Months are text that begins with the year, so comparing them as text puts them in the order of
  // time.
  const current = () => versions().filter(one => one.month >= thisMonth())

  return {
    todos: {
      // The to-do names only its request. The place that carries this request's id tells which
      // customer and place to send in again.
      [`${book.title}客户常驻地审核`]({ bizNo }, who) {
        const { id, customerId } = book.locations.only({ auditId: requestIn(bizNo) })
        return sendPlace(who, customerId, id)
      },
      ...(plans && {
        async [`${book.title}拜访计划`]({ bizNo }, who) {
          // Both versions of a plan are searched, so the request is also found if it belongs to
          // the plan's change.
          const { id, month, rows, marketShare } = versions().find(one => one.auditId === requestIn(bizNo))!
          const customerList: PlanCustomer[] = rows.map(row => ({ ...row, optType: '0' }))
          if (!customerList.length) return true // the plan's owner adds customers first
          const plan = { id, visitMonth: month, marketShare, customerList, isSubmit: false }
          // Any code other than saved gives false, even if the request itself went through.
          return (await who(plans.api.visitPlanSave, plan)).code === saveCodes.saved
        },
      }),
    },
    steps: mapKeys(steps, (_, name) => `${book.title}: ${name}`),
    reads: mapKeys(reads, (_, name) => `${book.title}: ${name}`),
    rules: {
      // Merging removes the duplicate's record. This fails if a subject keeps the old id in its
      // records because it didn't move them in onMerge. Records without a customer are skipped.
      [`${book.title}: what names a customer finds him`]: () => () => {
        const named = [
          ...visits.all(),
          ...todos.all(),
          ...book.locations.all(),
          ...(plans?.careRows.all() ?? []),
          ...versions().flatMap(plan => [...plan.canceled, ...plan.rows]),
        ]
        expect(named.filter(one => one.customerId && !customers.get(one.customerId))).toEqual([])
      },
      [`${book.title}: a place of a customer is being decided while its request waits`]: () => () => {
        const asked = requests().map(one => one.data.locationId)
        const waits = book.locations.all(one => one.auditStatus === locationStatuses.waiting)
        // Compares both directions at once: a waiting place without a request fails, and so does a
        // request without a waiting place. Requests that concern no place are dropped first. The
        // default sort orders ids as text, 10 before 2, which does no harm as both sides are
        // sorted alike.
        expect(asked.filter(Boolean).sort()).toEqual(waits.map(one => one.id).sort())
      },
      [`${book.title}: what waits about a customer is with somebody who may act on it`]: () => () => {
        // To-dos have to move along when a customer gets another owner, or they stay with somebody
        // who no longer looks after him.
        for (const todo of todos.all(one => one.state !== 'done'))
          expect(todo.memberId, JSON.stringify(todo)).toBe(customers.get(todo.customerId)!.accountId)
        const waits = (one: Visit) => listStatusOf(market, one) === listStatuses.waiting && !one.isLeftBehind
        // The result isn't used. What matters is that the call doesn't refuse, as it would for a
        // member who may not read the customer.
        for (const visit of visits.all(waits))
          if (visit.customerId) customerToRead(book, visit.customerId, members.get(visit.memberId)!)
      },
      ...(plans && {
        [`${book.title}: a plan is in approval while its request waits`]: () => () => {
          const isWaiting = (one: Plan) => one.status === planStatuses.waiting
          const isAsked = (one: Plan) => approvals.get(one.auditId)?.state === 'waiting'
          // Lists plans that wait without a request as well as those whose request waits while
          // they don't. A plan without any request counts as not asked.
          expect(versions().filter(one => isWaiting(one) !== isAsked(one))).toEqual([])
        },
      }),
      [`${book.title}: a customer has one open wish for trucks at most`]: () => () => {
        // Merging is the delicate case: if both customers have an open wish, mergeInto closes the
        // duplicate's, so that one remains of two.
        const isOpenWish = ({ demandFlag }: { demandFlag?: unknown }) => Boolean(demandFlag)
        expect(customers.all(one => one.intentions.filter(isOpenWish).length > 1)).toEqual([])
      },
      [`${book.title}: no two companies have the same name`]: () => {
        // Lists the ids of all companies that share category and name. If 3 and 7 did so at the
        // start and 9 takes the same name later, only 9 is reported.
        const doubles = () => {
          const companies = customers.all(one => isCompany(book, one))
          const named = Object.values(groupBy(companies, one => `${one.customerCate} ${one.name}`))
          return named.filter(some => some.length > 1).flatMap(some => some.map(one => one.id))
        }
        const before = doubles() // the demo data may have some
        return () => expect(difference(doubles(), before)).toEqual([])
      },
      [`${book.title}: whoever is to be visited has the phone that stands with his customer`]: () => {
        const unreachable = () =>
          visits
            .all(one => Boolean(one.intervieweePhone) && isOpen(market, one))
            .filter(one => {
              const { contactInfos = [] } = customers.get(one.customerId) ?? {}
              // A visit also counts here if its customer or the contact is gone, because the
              // missing phone differs from the stored one.
              return intervieweeAmong(contactInfos, one)?.phone !== one.intervieweePhone
            })
            .map(one => one.id)
        const before = unreachable() // the demo data may have some
        return () => expect(difference(unreachable(), before)).toEqual([])
      },
      [`${book.title}: a visit follows from one other at most`]: () => () => {
        const next = visits.all().flatMap(one => one.nextVisitId ?? [])
        // Two visits with the same follow-up make the set smaller than the list: 5, 8, 5 leaves
        // two of three. The next check wants each follow-up to exist.
        expect(new Set(next).size).toBe(next.length)
        expect(next.filter(id => !visits.get(id))).toEqual([])
      },
      // Inviting refuses the owner and merging filters him out. A change of owner must keep to
      // this too, when an assistant becomes the one responsible.
      [`${book.title}: nobody assists with his own customer`]: () => () =>
        expect(customers.all(one => one.assistantIds.includes(one.accountId))).toEqual([]),
      [`${book.title}: a plan has each customer once`]: () => () => {
        const hasTwice = (rows: { customerId: unknown }[]) =>
          new Set(rows.map(row => row.customerId)).size < rows.length
        expect(current().filter(one => hasTwice(one.rows))).toEqual([])
        const cared = plans?.careRows.all().map(one => `${one.memberId} ${one.month} ${one.customerId}`) ?? []
        // The same customer may recur in another month or with another member, but not for the
        // same member and month.
        expect(new Set(cared).size).toBe(cared.length)
      },
      [`${book.title}: nobody's plan takes in a colleague's customer`]: () => {
        // Drafts are passed over. In other plans from this month on, a row has to go when its
        // customer passes to another seller, otherwise its id is new in this list and the check
        // fails.
        const colleagues = () =>
          current()
            .filter(plan => plan.status !== planStatuses.draft)
            .flatMap(plan =>
              plan.rows.filter(row => customers.get(Number(row.customerId))!.accountId !== plan.memberId),
            )
            .map(row => row.id)
        const before = colleagues() // the demo data may have some
        return () => expect(difference(colleagues(), before)).toEqual([])
      },
    },
  }
}

/**
 * The sales market gets by with the default fields, so it hands in none of its own.
 */
export const randomWork = marketWork({
  visits: salesVisits,
  plans: salesPlans,
  sellers,
  manager: cast.provinceManager,
})
