import { difference, groupBy, mapKeys, omit, sumBy } from 'es-toolkit'
import { expect } from 'vitest'
import { locationStatuses, type CustomerSave } from '@/api/customerBook'
import { planStatuses, saveCodes, trucksOf, type PlanCustomer } from '@/api/monthPlans'
import * as activity from '@/api/marketing/activity'
import { convertCustomer, salesBook } from '@/api/marketing/crm'
import * as daily from '@/api/marketing/dailyWork'
import { getIntentionInfo, getIntentionList, putEditIntention } from '@/api/marketing/intention'
import * as lost from '@/api/marketing/lostOrders'
import { createVisit, entryTypes } from '@/api/marketing/managerVisit'
import * as media from '@/api/marketing/media'
import * as quotation from '@/api/marketing/quotation'
import * as pool from '@/api/marketing/regionalLeadPool'
import { addRentHouse } from '@/api/marketing/rentHouse'
import { salesTodoApi, saveMyDailyReport } from '@/api/marketing/visits'
import { tenantTodoApi } from '@/api/tenantMarketing/crm'
import { listStatuses, visitStatuses, visitTypes, type VisitSave } from '@/api/visits'
import { approvals, waitingApprovals, withdraw } from '@server/core/approvals'
import { cast, type Actor } from '@server/core/cast'
import { inDays, nowText, thisMonth } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { demoPhoto } from '@server/core/files'
import { members } from '@server/core/people'
import {
  decideRandomly,
  idIn,
  requestIn,
  waitsWhileAsked,
  ways,
  type Dice,
  type RandomWork,
} from '@server/randomWork'
import { person } from '@server/testing'
import { activities } from './activities'
import { isOwnedBy, readable, type Customer } from './customerBook/customers'
import { beidouRecords } from './beidouLostOrders'
import { reports as dailyReports } from './dailyReports'
import { demoLostOrders } from './demoLostOrders'
import { demoRow } from './demoPlans'
import { truckModels } from './dictionaries'
import { regionalLeads, type SalesLead } from './leads'
import { lostOrders, type LostOrder } from './lostOrders'
import { entries as managerVisits } from './managerVisits'
import { records as publishings } from './media'
import { openMonth, planOf, type Plan, type PlanMarket } from './monthPlans/plans'
import { salesMarket } from './salesCustomers'
import { answersFor, salesPeople, unitsInChargeOf } from './salesOrganisation'
import { salesPlans } from './salesPlans'
import { salesVisits } from './salesVisits'
import { isOpen, listStatusOf, type Visit, type VisitMarket } from './visits/visits'

interface MarketWork {
  visits: VisitMarket
  plans?: PlanMarket
  /** Who has customers, and who manages them. */
  sellers: Actor[]
  manager: Actor
  /** What a customer, the report of a visit, and a plan's row need here. */
  customer?: Partial<CustomerSave>
  report?: Partial<VisitSave>
  row?: Partial<PlanCustomer>
}

const place = {
  province: '33',
  provinceName: '浙江省',
  city: '3301',
  cityName: '杭州市',
  area: '330106',
  areaName: '西湖区',
  address: '西园路18号',
  fullAddress: '浙江省杭州市西湖区西园路18号',
  longitude: 120.08,
  latitude: 30.32,
  timezone: 'UTC+8',
}

const photosOf = (name: string) => [{ url: demoPhoto(name), fileName: `${name}.svg` }]

const wholeList = { pageNum: 1, pageSize: 9999 }

/** What the people of a market do with their customers, and what always holds for these. */
export function marketWork({ visits: market, plans, sellers, manager, ...needs }: MarketWork): RandomWork {
  const { book, visits, todos, api } = market
  const { customers } = book
  const [boss, ...all] = [manager, ...sellers].map(person)
  type Seller = (typeof all)[number]
  const sellerWith = (id: number) => all.find(one => one.member.id === id)!
  const isOurs = (one: Stored<Customer>) => all.some(({ member }) => isOwnedBy(one, member))

  /** Of the latest few, so that much happens to each, and of those with a to-do. */
  const someCustomer = ({ oneOf }: Dice) => {
    const isDue = (one: Stored<Customer>) => isOurs(one) && book.visits.hasOpenTodo(one.id)
    return oneOf([...customers.all(isDue).slice(-4), ...customers.all(isOurs).slice(-8)])
  }
  const ownCustomer = ({ oneOf }: Dice, { member }: Seller) =>
    oneOf(customers.all(one => isOwnedBy(one, member)).slice(-6))
  const ownerOf = ({ accountId }: Customer) => sellerWith(accountId)
  const requests = () => waitingApprovals().filter(one => one.kind.startsWith(book.title))
  const ourVisit = ({ oneOf }: Dice, matches: (visit: Stored<Visit>) => unknown) =>
    oneOf(visits.all(one => Boolean(sellerWith(one.memberId) && matches(one))).slice(-10))

  const phone = ({ upTo }: Dice) => String(13_700_000_000 + upTo(1_000_000))
  const rowOf = (customer: Stored<Customer>, month: string, { upTo }: Dice): PlanCustomer => ({
    ...demoRow(customer, month, upTo(4) - 1, book),
    ...needs.row,
    id: null,
    optType: '1',
  })

  const steps: RandomWork['steps'] = {
    'enter a customer, maybe a second time'(dice) {
      const who = dice.oneOf(all)
      const form = {
        customerCate: 2,
        name: `车队${dice.upTo(1_000_000)}`,
        contactInfos: [{ name: '钱卫东', phone: '13705709999', nationCode: 'CHN', nationName: '86' }],
        ...needs.customer,
      }
      return dice.isLucky(0.8)
        ? who(book.api.addCustomer, form)
        : who(book.api.mergeSave, { ...form, mergeCustomerId: ownCustomer(dice, who).id })
    },
    "look after somebody else's customer"(dice) {
      const { name, customerCate } = dice.oneOf(customers.all(isOurs).slice(-20))
      return dice.oneOf(all)(book.api.getAuthority, { name, customerCate })
    },
    'correct a customer'(dice) {
      const { id, name, customerCate } = someCustomer(dice)
      const who = dice.oneOf(all)
      if (dice.isLucky())
        return who(api.addContact, {
          customerId: id,
          contactInfos: [{ name: '沈国华', phone: phone(dice), nationCode: 'CHN', nationName: '86' }],
        })
      const remark = `已核实${dice.upTo(9)}`
      return who(book.api.editCustomer, { ...needs.customer, id, name, customerCate, remark })
    },
    'merge two customers'(dice) {
      const customer = someCustomer(dice)
      const who = ownerOf(customer)
      const { id: mergeCustomerId } = ownCustomer(dice, who)
      return who(book.api.mergeUpdate, { ...omit(customer, ['intentions', 'painPoints']), mergeCustomerId })
    },
    'hand a customer on'(dice) {
      const customer = someCustomer(dice)
      const { id, name: customerName } = customer
      const { id: accountId, name: accountName } = dice.oneOf(all).member
      const transfer = { id, customerName, accountId, accountName, transferReason: '调区' }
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
      const customer = dice.oneOf(customers.all(one => isOurs(one) && one.assistantIds.length > 0))
      const accountId = dice.oneOf(customer.assistantIds)
      return ownerOf(customer)(book.api.removeAssistant, { id: customer.id, accountId })
    },
    'decide a request about customers': dice => decideRandomly(dice.oneOf(requests()), dice),
    'withdraw a request about customers'(dice) {
      const { id, applicantId } = dice.oneOf(requests())
      return withdraw(id, members.get(applicantId)!)
    },

    'enter where a customer is, or drop it'(dice) {
      const customer = someCustomer(dice)
      const who = ownerOf(customer)
      const known = book.locations.where('customerId', customer.id)
      if (known.length && dice.isLucky(0.3)) return who(book.api.deleteAddress, { id: dice.oneOf(known).id })
      return who(book.api.submitAddressAudit, {
        ...place,
        type: 2,
        id: known.length && dice.isLucky() ? dice.oneOf(known).id : '',
        customerId: customer.id,
        remark: '停车场',
        attachments: photosOf('常驻地'),
      })
    },

    'plan a visit'(dice) {
      const customer = someCustomer(dice)
      const who = dice.isLucky(0.7) ? ownerOf(customer) : dice.oneOf(all)
      return who(api.newAddVisit, {
        visitType: dice.upTo(3),
        version: 3,
        customerId: customer.id,
        goalList: [{ goal: '洽谈报价' }],
        planResult: '洽谈报价',
        address: { ...place, actTime: `${inDays(dice.upTo(3) - 1)} 23:00:00` },
      })
    },
    'go on with a visit'(dice) {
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
      const { id, memberId } = ourVisit(dice, one => isOpen(market, one))
      return sellerWith(memberId)(api.newVisitcancel, { id })
    },
    'stop on the way to a customer, or not after all'(dice) {
      const { id, memberId, midPoints } = ourVisit(dice, one => isOpen(market, one))
      const stop = {
        address: { ...place, actTime: nowText(), remark: '加油' },
        attachments: photosOf('途中'),
      }
      return midPoints?.length && dice.isLucky()
        ? sellerWith(memberId)(api.deleteMidPoint, { ...stop, ...(midPoints[0] as typeof stop), id })
        : sellerWith(memberId)(api.addMidPoint, { ...stop, id })
    },
    'come home'(dice) {
      const { id: visitId, memberId } = ourVisit(dice, one => one.isReturning)
      return sellerWith(memberId)(api.finishReturnTrip, {
        visitId,
        returnTripAddress: { ...place, actTime: nowText() },
        returnTripAttachments: photosOf('到家'),
      })
    },
  }

  if (plans)
    Object.assign(steps, {
      'save a plan of visits'(dice: Dice) {
        const who = dice.oneOf(all)
        const month = openMonth() ?? thisMonth()
        const before = planOf(plans, who.member.id, month)
        const kept: PlanCustomer[] = (before?.rows ?? []).map(row => ({ ...row, optType: '0' }))
        const customer = ownCustomer(dice, who)
        const [gone] = dice.isLucky(0.3) ? kept : []
        if (gone)
          Object.assign(gone, {
            optType: '3',
            changeLogReq: { changeType: 1, changeReason: '4', otherReason: '-' },
          })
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
      'keep in touch with a customer, or no longer'(dice: Dice) {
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
      const { visitNum, orderNum } = (await who(book.api.customerStatistic, { id })).data
      const page = await who(book.api.companyDetail, { id })
      expect([visitNum, orderNum], name).toEqual([
        page.visitDetailsResps?.length,
        page.contractDealRecordResp?.customerResps?.length ?? 0,
      ])
      const { list } = await who(book.api.getCustomerList, { nameOrPhone: name, ...wholeList })
      expect(list.find(one => one.id === id)?.lastVisitTime, name).toBe(
        page.visitDetailsResps?.[0]?.endVisitTime ?? '',
      )
    },
  }

  const current = () => (plans?.plans.all(one => one.month >= thisMonth()) ?? []) as Stored<Plan>[]
  const rowsOf = ({ rows, pending }: Plan) => [rows, pending?.rows ?? []]

  return {
    ...(plans && {
      todos: {
        async [`${book.title}拜访计划`]({ bizNo }, who) {
          const { id, month, rows, marketShare } = plans.plans.only({ auditId: requestIn(bizNo) })
          const customerList: PlanCustomer[] = rows.map(row => ({ ...row, optType: '0' }))
          const plan = { id, visitMonth: month, marketShare, customerList, isSubmit: false }
          return (await who(plans.api.visitPlanSave, plan)).code === saveCodes.saved
        },
      },
    }),
    steps: mapKeys(steps, (_, name) => `${book.title}: ${name}`),
    reads: mapKeys(reads, (_, name) => `${book.title}: ${name}`),
    rules: {
      [`${book.title}: what names a customer finds him`]: () => () => {
        const named = [
          ...visits.all(),
          ...todos.all(),
          ...book.locations.all(),
          ...(plans?.careRows.all() ?? []),
          ...(plans?.plans.all() ?? []).flatMap(plan => [...plan.canceled, ...rowsOf(plan).flat()]),
        ]
        expect(named.filter(one => one.customerId && !customers.get(one.customerId))).toEqual([])
      },
      [`${book.title}: a place of a customer is being decided while its request waits`]: () => () => {
        const asked = requests().map(one => one.data.locationId)
        const waits = book.locations.all(one => one.auditStatus === locationStatuses.waiting)
        expect(asked.filter(Boolean).sort()).toEqual(waits.map(one => one.id).sort())
      },
      [`${book.title}: what waits about a customer is with somebody who may act on it`]: () => () => {
        for (const todo of todos.all(one => one.state !== 'done'))
          expect(todo.memberId, JSON.stringify(todo)).toBe(customers.get(todo.customerId)!.accountId)
        const waits = (one: Visit) => listStatusOf(market, one) === listStatuses.waiting && !one.isLeftBehind
        for (const visit of visits.all(waits))
          if (visit.customerId) readable(book, visit.customerId, members.get(visit.memberId)!)
      },
      ...(plans && {
        [`${book.title}: a plan is in approval while its request waits`]: waitsWhileAsked(
          plans.plans,
          'auditId',
          one => one.status === planStatuses.waiting,
        ),
      }),
      [`${book.title}: a customer has one open wish for trucks at most`]: () => () => {
        const isOpenWish = ({ demandFlag }: { demandFlag?: unknown }) => Boolean(demandFlag)
        expect(customers.all(one => one.intentions.filter(isOpenWish).length > 1)).toEqual([])
      },
      [`${book.title}: no two companies have the same name`]: () => {
        const doubles = () => {
          const companies = customers.all(one => book.companies.includes(String(one.customerCate)))
          const named = Object.values(groupBy(companies, one => `${one.customerCate} ${one.name}`))
          return named.filter(some => some.length > 1).flatMap(some => some.map(one => one.id))
        }
        const before = doubles() // of the demo data
        return () => expect(difference(doubles(), before)).toEqual([])
      },
      [`${book.title}: a visit follows from one other at most`]: () => () => {
        const next = visits.all().flatMap(one => one.nextVisitId ?? [])
        expect(new Set(next).size).toBe(next.length)
        expect(next.filter(id => !visits.get(id))).toEqual([])
      },
      [`${book.title}: nobody assists with his own customer`]: () => () =>
        expect(customers.all(one => one.assistantIds.includes(one.accountId))).toEqual([]),
      [`${book.title}: a plan has each customer once`]: () => () => {
        const hasTwice = (rows: { customerId: unknown }[]) =>
          new Set(rows.map(row => row.customerId)).size < rows.length
        expect(current().flatMap(rowsOf).filter(hasTwice)).toEqual([])
        const cared = plans?.careRows.all().map(one => `${one.memberId} ${one.month} ${one.customerId}`) ?? []
        expect(new Set(cared).size).toBe(cared.length)
      },
      [`${book.title}: nobody's plan takes in a colleague's customer`]: () => {
        const colleagues = () =>
          current()
            .filter(plan => plan.status !== planStatuses.draft)
            .flatMap(plan =>
              rowsOf(plan)
                .flat()
                .filter(row => customers.get(Number(row.customerId))!.accountId !== plan.memberId),
            )
            .map(row => row.id)
        const before = colleagues() // of the demo data
        return () => expect(difference(colleagues(), before)).toEqual([])
      },
    },
  }
}

const sellers = [cast.salesperson, cast.secondSalesperson, cast.thirdSalesperson, cast.jiangsuSalesperson]
const manager = cast.provinceManager
const atHome = marketWork({ visits: salesVisits, plans: salesPlans, sellers, manager })

const [zhou, ...people] = [manager, ...sellers].map(person)
const branchHead = person(cast.branchHead)
/** Of the latest few, and of those that have become customers. */
function someLead({ oneOf }: Dice) {
  const ours = regionalLeads.all(one => people.some(({ member }) => member.id === one.memberId))
  const lead = oneOf([...ours.slice(-6), ...ours.filter(one => one.customerId).slice(0, 3)])
  return { lead, owner: people.find(({ member }) => member.id === lead.memberId)! }
}

const leadSteps: RandomWork['steps'] = {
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
    zhou(pool.regionalLeadPoolAssign, {
      clueIds: [someLead(dice).lead.number, someLead(dice).lead.number],
      assignAccountId: dice.oneOf(people).member.id,
    }),
  'hand a lead on'(dice) {
    const { lead, owner } = someLead(dice)
    const target = dice.isLucky(0.7)
      ? { accountId: dice.oneOf(people).member.id }
      : { regionCode: '3201', transferReason: '客户在外地' }
    return owner(pool.clueNewTransfer, { clueId: lead.number, ...target })
  },
  'close a lead'(dice) {
    const { lead, owner } = someLead(dice)
    return owner(pool.clueNewCloseClue, { clueId: lead.number, closeReason: 4 })
  },
  'make a lead a customer'(dice) {
    const { lead, owner } = someLead(dice)
    const customer = { customerCate: 3, name: lead.name, phone: lead.phone }
    return owner(salesBook.addCustomer, { ...customer, clueNum: lead.number })
  },
  'find that a lead is a customer already'(dice) {
    const { lead, owner } = someLead(dice)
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
}

/** A report of one of them, in one of these states. */
function someReport({ oneOf }: Dice, ...states: number[]) {
  const isOurs = ({ creatorId }: LostOrder) => people.some(({ member }) => member.id === creatorId)
  const report = oneOf(lostOrders.all(one => isOurs(one) && states.includes(one.auditStatus)).slice(-6))
  return { report, who: people.find(({ member }) => member.id === report.creatorId)! }
}
const { waiting, rejected, withdrawn, passed } = lost.lostOrderStatuses
const { open, relating, related, transferring, explaining, explained } = lost.beidouStatuses

const lostOrderSteps: RandomWork['steps'] = {
  'report a lost order'(dice) {
    const customer = dice.oneOf(
      salesMarket.customers.all(one => people.some(({ member }) => isOwnedBy(one, member))).slice(-8),
    )
    const who = people.find(({ member }) => isOwnedBy(customer, member))!
    const lostTime = nowText()
    return who(lost.saveLostOrder, {
      ...demoLostOrders()[1],
      id: '',
      customerId: customer.id,
      quantity: dice.upTo(9),
      lostTime,
    })
  },
  async 'give up what a customer wanted, as a rival has won'(dice) {
    const isWanted = (one: Customer) => one.intentions.some(wish => wish.demandFlag === 1)
    const customer = dice.oneOf(salesMarket.customers.all(isWanted).slice(-8))
    const who = person({ memberId: customer.accountId })
    const wish = (await who(lost.getIntention, { customerId: customer.id }))!
    await who(lost.closeIntention, {
      ...wish,
      demandFlag: 0,
      source: 'customer',
      demandCloseReason: '丢单',
      intentionTruckRef: wish.truckRefResps,
    })
    expect(await who(lost.getIntention, { customerId: customer.id }), customer.name).toBeUndefined()
  },
  'correct a lost order'(dice) {
    const { report, who } = someReport(dice, rejected, withdrawn, passed)
    const operation = report.auditStatus === passed ? lost.saveLostOrder2 : lost.saveLostOrder
    return who(operation, { ...report, quantity: dice.upTo(9) })
  },
  'take back a lost order, or delete it'(dice) {
    const { report, who } = someReport(dice, waiting, rejected, passed)
    return who(report.auditStatus === rejected ? lost.deleteLostOrder : lost.withdrawLostOrderAudit, {
      id: report.id,
    })
  },
  async "account for a rival's trucks"(dice) {
    const who = dice.oneOf(people)
    const { id, beidouId, enterDate } = dice.oneOf(
      beidouRecords.all(one => one.memberId === who.member.id && one.status === open).slice(0, 6),
    )
    if (dice.isLucky(0.2))
      return who(lost.transferBdAudit, { id, beidouId, accountId: dice.oneOf(people).member.id })
    if (dice.isLucky(0.2)) return who(lost.reportLostOrderAudit, { id, beidouId, reason: '不在客户名下' })
    const reports = await who(lost.getLostOrderBdCandidates, { enterDate })
    return who(lost.relateLostOrderAudit, {
      id,
      beidouId,
      lostId: dice.oneOf(reports).id,
      reason: '与丢单报备的客户和数量一致',
      attachments: [],
    })
  },
}

const ownCustomerOf = ({ oneOf }: Dice, { member }: (typeof people)[number]) =>
  oneOf(salesMarket.customers.where('accountId', member.id).slice(-8))

const dailySteps: RandomWork['steps'] = {
  'clock in at the office': dice =>
    dice.oneOf(people)(daily.clockItem, { ...place, attachments: photosOf(`办公室${dice.upTo(1_000_000)}`) }),
  async 'write the work log, or correct it'(dice) {
    const who = dice.oneOf(people)
    const { list } = await who(daily.workLogList, { pageNum: 1, pageSize: 5 })
    return who(daily.addWorkLog, {
      id: dice.isLucky(0.3) ? dice.oneOf(list).id : undefined,
      dateBegin: `${inDays(0)} 09:00:00`,
      dateEnd: `${inDays(0)} 11:00:00`,
      workType: '2',
      content: '参加省区周会',
      attachments: photosOf('会议'),
    })
  },
  'plan tomorrow'(dice) {
    const who = dice.oneOf(people)
    const { id: customerId, name: customerName } = ownCustomerOf(dice, who)
    const planVisitTime = `${inDays(1)} 09:00:00`
    const met = { intervieweePosition: '1', intervieweeName: '钱卫东', intervieweePhone: '13705709999' }
    const row = { ...place, ...met, customerId, customerName, planVisitTime, cityValue: '', visitType: '1' }
    return who(daily.tomorrowPlan, [{ ...row, planResult: '洽谈报价' }])
  },
  'hold an activity, or correct it'(dice) {
    const known = dice.oneOf(activities.all(one => people.some(({ member }) => member.id === one.memberId)))
    const who = people.find(({ member }) => member.id === known.memberId)!
    const [gone] = known.activityResults
    if (gone && dice.isLucky(0.2)) return who(activity.deleteAct, { id: gone.id! })
    const { id: customerId, name: customerName } = ownCustomerOf(dice, who)
    const model = { predictBuyCarId: truckModels[0].modelCode, predictBuyCarName: truckModels[0].modelName }
    const result = { ...model, customerId, customerName, buyNum: dice.upTo(9), predictBuyTime: '2' }
    const held = { ...known, nextVisit: 1, planVisitTime: `${inDays(9)} 09:00:00`, visitType: '1' }
    return dice.isLucky()
      ? who(activity.putActivity, { ...held, activityResults: [...known.activityResults, result] })
      : who(activity.addActivity, { ...held, activityCustomerId: customerId, activityResults: [result] })
  },
  'ask for another category of a customer'(dice) {
    const who = dice.oneOf(people)
    const customer = omit(ownCustomerOf(dice, who), ['intentions', 'painPoints'])
    return who(convertCustomer, {
      ...customer,
      customerCate: String(customer.customerCate) === '2' ? '3' : '2',
    })
  },
  async 'correct what a customer thinks of buying'(dice) {
    const who = dice.oneOf(people)
    const { list } = await who(getIntentionList, { timeType: 'all', pageNum: 1, pageSize: 100 })
    const { id, intentionTruckRefList } = dice.oneOf(list.filter(one => one.canModify))
    return who(putEditIntention, {
      id,
      intentionTruckRefList: intentionTruckRefList.map(one => ({ ...one, buyNum: dice.upTo(9) })),
    })
  },
  'set the price of a truck': dice =>
    dice.oneOf([...people, branchHead])(quotation.modifyOffer, {
      id: dice.upTo(4),
      offer: 100_000 * dice.upTo(12),
      type: dice.oneOf(Object.values(quotation.priceTypes)),
    }),
  'help a colleague with a visit'(dice) {
    const { id, assistId } = dice.oneOf(salesVisits.visits.all(one => Boolean(one.assistId)))
    return person({ memberId: assistId! })(daily.updateAssit, { id, assistVisitedRemark: '已陪同' })
  },
}

const deskSteps: RandomWork['steps'] = {
  'write the daily report': dice =>
    dice.oneOf(people)(saveMyDailyReport, {
      reportDate: inDays(1 - dice.upTo(2)),
      summaryText: `拜访了${dice.upTo(9)}家客户`,
    }),
  async 'tell what one has published'(dice) {
    const who = dice.oneOf(people)
    const yearMonth = inDays(-dice.upTo(40)).slice(0, 7)
    const known = publishings.find(one => one.memberId === who.member.id && one.yearMonth === yearMonth)
    const [platform] = media.platforms
    await who(media.configSave, { yearMonth, platform, mediaName: '重卡小周', uploadUrl: demoPhoto('主页') })
    return who(media.getCredential, {
      id: known?.id,
      yearMonth,
      imageUrl: [demoPhoto('视频')],
      certificateListInfo: [
        {
          certificateSort: 0,
          certificateName: '换电只要五分钟',
          publishYearMonth: `${yearMonth}-01`,
          playCount: dice.upTo(9000),
        },
      ],
    })
  },
  "note a manager's visit, or correct it"(dice) {
    const own = managerVisits.all(one => one.memberId === branchHead.member.id)
    const { id, visitStartTime } = dice.oneOf(own.slice(-4))
    const isNew = dice.isLucky()
    const visitTimeStr = isNew ? inDays(0) : visitStartTime.slice(0, 10)
    const { id: customerId } = dice.oneOf(salesMarket.customers.all().slice(-8))
    return branchHead(createVisit, {
      id: 0,
      visitTimeStr,
      csVisitManagerDetailReq: {
        id: isNew ? undefined : id,
        startTime: `${visitTimeStr} 09:00:00`,
        endTime: `${visitTimeStr} 10:30:00`,
        visitedRemark: '沟通换电站选址',
        ...(dice.isLucky() ? { type: entryTypes.customer, customerId } : { type: entryTypes.internal }),
      },
    })
  },
  'rent a home near the customers': dice =>
    dice.oneOf(people)(addRentHouse, {
      ...place,
      startTime: inDays(0),
      endTime: inDays(30 * dice.upTo(6)),
      attachments: photosOf('租赁合同'),
    }),
}

const asksAbout = (appUrl: string) => ({ id: appUrl.split('id=')[1] })

export const randomWork: RandomWork = {
  ...atHome,
  steps: { ...atHome.steps, ...leadSteps, ...lostOrderSteps, ...dailySteps, ...deskSteps },
  todos: {
    ...atHome.todos,
    拜访待办: ({ appUrl = '' }, who) =>
      who(
        (appUrl.startsWith('/marketing') ? salesTodoApi : tenantTodoApi).visitPendingDetail,
        asksAbout(appUrl),
      ),
    丢单报备: ({ appUrl }, who) => who(lost.deleteLostOrder, { id: idIn(appUrl) }),
    北斗丢单({ bizNo }, who) {
      const { id, beidouId } = beidouRecords.get(requestIn(bizNo))!
      return who(lost.reportLostOrderAudit, { id, beidouId, reason: '不在客户名下' })
    },
    '400商机': ({ bizNo: opportunityNo }, who) => {
      const [{ id: visitId }] = salesVisits.visits
        .where('opportunityNo', opportunityNo)
        .filter(one => answersFor(one.memberId, who.member) && !one.responseTime)
      return who(salesVisits.api.recordCall, { visitId, contractTime: '' })
    },
    B岗协助工单: ({ appUrl }, who) =>
      who(daily.updateAssit, { id: idIn(appUrl), assistVisitedRemark: '已陪同' }),
    区域线索分配: ({ bizNo }, who) =>
      who(pool.regionalLeadPoolAssign, {
        clueIds: [bizNo],
        assignAccountId: salesPeople(unitsInChargeOf(who.member.id))[0].id,
      }),
    区域线索跟进: ({ bizNo }, who) => who(pool.addOperateRecord, { clueNum: bizNo }),
  },
  reads: {
    ...atHome.reads,
    async 'read what customers want to buy'(dice) {
      const who = dice.oneOf(people)
      const { list } = await who(getIntentionList, { timeType: 'all', ...wholeList })
      const ids = list.map(one => one.id)
      expect(new Set(ids).size).toBe(ids.length)
      const open = salesMarket.customers
        .all(one => isOwnedBy(one, who.member))
        .flatMap(one => one.intentions.filter(wish => wish.demandFlag).map(wish => Number(wish.id)))
      const waiting = list.filter(one => !one.status && one.source !== 'activity').map(one => one.id)
      expect(difference(open, waiting)).toEqual([])
      const one = dice.oneOf(list)
      expect(await who(getIntentionInfo, { id: one.id })).toEqual(one)
      await who(salesBook.companyDetail, { id: one.customerId })
    },
    async 'read the pool of regional leads'(dice) {
      const who = dice.oneOf([zhou, branchHead])
      const { totalCount, ...counts } = await who(pool.regionalLeadPoolTabCount, {})
      const totalOf = async (clueStatus?: number) =>
        (await who(pool.regionalLeadPoolList, { clueStatus, pageNum: 1, pageSize: 20 })).total
      expect(totalCount).toBe(await totalOf())
      for (const [status, key] of Object.entries(pool.clueCountKeys))
        expect(counts[key], key).toBe(await totalOf(Number(status)))
    },
  },
  rules: {
    ...atHome.rules,
    "the visit planned for a lead is its owner's, and off once it is closed": () => () => {
      const isAstray = ({ clueNum, memberId }: Visit) => {
        const lead: SalesLead = regionalLeads.only({ number: clueNum! })
        return lead.memberId !== memberId || lead.status === pool.clueStatuses.closed
      }
      const isWaiting = (one: Visit) =>
        listStatusOf(salesVisits, one) === listStatuses.waiting && !one.isLeftBehind
      expect(salesVisits.visits.all(one => Boolean(one.clueNum) && isWaiting(one) && isAstray(one))).toEqual(
        [],
      )
    },
    'everybody has one report of a day, and one of what he has published in a month': () => () => {
      for (const told of [
        dailyReports.all().map(one => `${one.memberId} ${one.day}`),
        publishings.all().map(one => `${one.memberId} ${one.yearMonth}`),
      ])
        expect(new Set(told).size).toBe(told.length)
    },
    "a manager's visit is to a customer who is there": () => () =>
      expect(
        managerVisits.all(
          one => one.type === entryTypes.customer && !salesMarket.customers.get(one.customerId),
        ),
      ).toEqual([]),
    'a lead that has become a customer names him': () => () =>
      expect(
        regionalLeads.all(one => pool.hasCustomer(one.status) && !salesMarket.customers.get(one.customerId)),
      ).toEqual([]),
    'a lost order is being decided while a request about it waits': () => {
      const astray = () =>
        lostOrders
          .all()
          .filter(({ auditStatus, changeStatus, auditFlowId }) => {
            const isAsked = approvals.get(auditFlowId.at(-1))?.state === 'waiting'
            return (auditStatus === waiting || changeStatus !== lost.changeStatuses.unchanged) !== isAsked
          })
          .map(one => one.id)
      const before = astray() // of the demo data
      return () => expect(astray().filter(id => !before.includes(id))).toEqual([])
    },
    "a rival's trucks go their way, and a lost order accounts for no more of them than it lost": () => {
      const check = ways(beidouRecords, 'status', {
        [open]: [relating, transferring, explaining],
        [relating]: [related, open],
        [transferring]: [open],
        [explaining]: [explained, open],
      })()
      return () => {
        check()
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
    'a customer gets another category while his request waits': waitsWhileAsked(
      salesMarket.customers,
      'customerTypeConvertFlowId',
      one => Boolean(one.customerTypeConvertFlowId),
    ),
    'a planned customer has the sum of his trucks': () => () => {
      const rows = salesPlans.plans.all().flatMap(plan => plan.rows)
      const sumOf = (row: PlanCustomer) => sumBy(trucksOf(row), truck => Number(truck.goal ?? 0))
      expect(rows.filter(row => Number(row.goal) !== sumOf(row))).toEqual([])
    },
  },
}
