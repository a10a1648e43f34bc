/*
 * Supplies random work on store leads: steps that change them, reads that compare two answers,
 * ways to settle each kind of to-do, and rules that must hold for the stored data. A step picks a
 * lead straight from `leads`, then acts through the API as a person who is in charge of it, so the
 * server's own checks apply. The dice choose people, leads and values. The rules look at whole
 * collections, whoever made the changes.
 */
import { sum } from 'es-toolkit'
import { expect } from 'vitest'
import { closeOrder } from '@/api/digitalMarketing/hotline'
import { todayClueNum, totalClueList, type TodayTab } from '@/api/digitalMarketing/leadLists'
import * as api from '@/api/digitalMarketing/leads'
import { channelKinds } from '@/api/digitalMarketing/options'
import {
  agentStatistics,
  callTodos,
  countedLists,
  getFollowUpCommission,
  revisitTodos,
  saleAgentList,
  storeAgentList,
  storeTodos,
} from '@/api/digitalMarketing/pending'
import { recommendChannel, savePublicShare, saveShare } from '@/api/digitalMarketing/recommend'
import { saveRevisit } from '@/api/digitalMarketing/revisits'
import { inDays } from '@server/core/clock'
import { cast } from '@server/core/cast'
import type { Stored } from '@server/core/database'
import type { Todo } from '@server/office/todos'
import type { Dice, RandomWork } from '@server/randomWork'
import { person } from '@server/testing'
import { storeCast } from './cast'
import { channels } from './config'
import { isDone, stateOf, waitingTransfer, type Lead } from './lead'
import { buyersOrders } from './orders'
import { leads } from './records'
import { consultantsOf, managersOf, placeOfCity, stores, storeWithId } from './stores'

const { stages } = api
const people = [cast.salesperson, cast.provinceManager, ...Object.values(storeCast)].map(person)
/**
 * Expects the member to be in `people`. A consultant or manager missing from the cast would give
 * undefined here and fail only when he is to act.
 */
const personWith = (memberId: number) => people.find(one => one.member.id === memberId)!
/**
 * Takes the first manager of the store that has the lead now, as managers reach only their own
 * store's leads.
 */
const managerOf = ({ storeId }: Lead) => personWith(managersOf(storeWithId(storeId))[0].id)

/** One of the latest leads, so that much happens to each. */
const someLead = ({ oneOf }: Dice, matches: (lead: Stored<Lead>) => unknown = () => true) =>
  oneOf(leads.all(one => Boolean(matches(one))).slice(-12))
/**
 * Picks a lead together with the person who may work on it. Overdue leads are left out although
 * they have an owner, because `leadInWork` refuses them until they are assigned again.
 */
const someOwnedLead = (dice: Dice, matches: (lead: Stored<Lead>) => unknown = () => true) => {
  const lead = someLead(dice, one => one.ownerId && stateOf(one) !== 'overdue' && matches(one))
  return { lead, id: String(lead.id), owner: personWith(lead.ownerId!) }
}
/**
 * Stays within the lead's store, since `assign` refuses anybody else. The draw can hit the present
 * owner.
 */
const somebodyOf = ({ oneOf }: Dice, { storeId }: Lead) => oneOf(consultantsOf(storeWithId(storeId))).id
const firstPage = { pageNum: 1, pageSize: 20 }
/**
 * One entry for each city of each store, so a place drawn from here has a store that serves it. A
 * store with many cities is drawn more often.
 */
const cities = stores.flatMap(store => store.manageAreaList.map(({ cityId }) => ({ cityId, store })))

/** Records a call that the buyer hasn't answered. */
const callAgain = ({ bizNo }: Todo, who: ReturnType<typeof person>) => {
  // The first two characters of `bizNo` are cut off; what follows is the lead's id.
  const { id, revisits } = leads.get(bizNo.slice(2))!
  // Answers the earliest revisit that is still open. The to-do must belong to a lead that has one,
  // or this throws.
  const { visitType } = revisits.find(one => !isDone(one))!
  return who(saveRevisit, { clueId: String(id), visitType, phoneConnected: 0, nextVisitTime: inDays(1) })
}

export const randomWork: RandomWork = {
  steps: {
    'enter a lead': dice =>
      dice.oneOf(people)(api.postAddClueInit, {
        name: '高志远',
        phone: String(13_900_000_000 + dice.upTo(1_000_000)),
        ...placeOfCity(dice.oneOf(cities).cityId),
        channelParent: dice.oneOf(channels[channelKinds.entered]).id,
      }),
    'hand out a lead'(dice) {
      // Takes any recent lead, whether it waits, has an owner or has failed, so that handing out
      // is tried from many states.
      const lead = someLead(dice)
      const sent = { ids: [String(lead.id)], salesmanId: somebodyOf(dice, lead) }
      return managerOf(lead)(api.batchAllocation, sent)
    },
    'pass a lead on'(dice) {
      const { lead, id, owner } = someOwnedLead(dice)
      return owner(api.postAssignClue, { ids: [id], salesmanId: somebodyOf(dice, lead) })
    },
    async 'follow a lead up'(dice) {
      const { lead, id, owner } = someOwnedLead(dice)
      // A draw of 1 keeps the stage and a draw of 2 moves it on by 10. The cap at `signed` leaves
      // winning to the step below, which brings the order along, and `followStatus` never falls
      // below `firstCall`.
      const next = Math.min(lead.stage + 10 * (dice.upTo(2) - 1), stages.signed)
      const givesUp = dice.isLucky(0.1)
      // Sends the whole detail back as a form would. It is spread first, so that the fields after
      // it replace the old values.
      return owner(api.saveFollowEight, {
        ...(await owner(api.getMyClueDetail, { id })),
        marketClueStatusReq: {},
        followStatus: Math.max(next, stages.firstCall),
        intentionLevel: givesUp ? 'LEVEL_4' : 'LEVEL_1',
        failReason: givesUp ? 'FAIL_5' : undefined,
        nextFollowTime: inDays(dice.upTo(3) - 1),
        followRemark: '再联系',
      })
    },
    async 'win a lead'(dice) {
      const isClosing = (one: Lead) => one.stage >= stages.closing && one.stage < stages.won
      // The buyer needs an order under his phone, or there would be nothing to bind. The condition
      // doesn't tell whether that order is still free.
      const { lead, id, owner } = someOwnedLead(dice, one => isClosing(one) && buyersOrders(one).length)
      // Searching by the lead's phone finds just this buyer's orders that no lead holds.
      const free = await owner(api.getUnbindOrderList, { clueId: id, phone: lead.phone, ...firstPage })
      // The order travels with the follow-up that wins the lead, because `postbindOrderList`
      // refuses a lead that isn't won yet.
      return owner(api.saveFollowEight, {
        ...(await owner(api.getMyClueDetail, { id })),
        marketClueStatusReq: {},
        followStatus: stages.won,
        intentionLevel: 'LEVEL_1',
        nextFollowTime: inDays(1),
        followRemark: '已成交',
        bindOrderVO: { clueId: id, ids: [dice.oneOf(free).orderId] },
      })
    },
    async 'add an order to a lead'(dice) {
      const { lead, id, owner } = someOwnedLead(dice, one => one.stage === stages.won)
      // Now and then the phone is drawn from all leads with orders, so it can be another buyer's.
      // `withOrders` allows that: it asks whether an order is free, not whose phone it has.
      const { phone } = dice.isLucky(0.8) ? lead : dice.oneOf(leads.all(one => buyersOrders(one).length > 0))
      const free = await owner(api.getUnbindOrderList, { clueId: id, phone, ...firstPage })
      return owner(api.postbindOrderList, { clueId: id, ids: [dice.oneOf(free).orderId] })
    },
    async 'note something about a lead'(dice) {
      const { id, owner } = someOwnedLead(dice)
      const { registrationCity } = placeOfCity(dice.oneOf(cities).cityId)
      // Without luck the last spread is of `false`, which adds no key, so the city stays as it was
      // in the detail.
      return owner(api.postAddFollowRecord, {
        ...(await owner(api.getMyClueDetail, { id })),
        clueNumber: id,
        followRemark: '客户下周回来',
        nextFollowTime: inDays(dice.upTo(3)),
        ...(dice.isLucky(0.2) && { registrationCity }),
      })
    },
    "leave a buyer's name on a public page, maybe a known one"(dice) {
      // A known phone leads to a refusal or to an old lead being taken up; a drawn one mostly
      // makes a new lead. A draw of 42 gives 13900000042.
      const phone = dice.isLucky() ? someLead(dice).phone : String(13_900_000_000 + dice.upTo(1_000_000))
      const place = placeOfCity(dice.oneOf(cities).cityId)
      const buyer = { name: '高志远', phone, ...place, channelParent: recommendChannel }
      return dice.oneOf(people)(dice.oneOf([saveShare, savePublicShare]), buyer)
    },
    'take a failed lead up again'(dice) {
      // A failed lead can still have its owner, and it is he who takes it up again.
      const { id, owner } = someOwnedLead(dice, one => one.stage === stages.failed)
      return owner(api.activationClue, { clueNumber: id })
    },
    'ask to pass a lead to another store'(dice) {
      const { id, owner } = someOwnedLead(dice)
      // City and store are drawn as a pair, so the target does serve the city. It can also be the
      // store that has the lead already.
      const { cityId, store } = dice.oneOf(cities)
      return owner(api.transferClue, {
        clueId: id,
        afterCity: cityId,
        targetCenterId: store.id,
        targetCenterName: '',
        afterProvince: '',
        afterProvinceName: '',
        afterCityName: '',
        remark: '',
      })
    },
    'decide whether a lead goes to another store'(dice) {
      // Here the choice is among the latest leads with a waiting transfer, not among the latest of
      // all. The manager of the store that still has the lead decides, not the one that is to get
      // it.
      const lead = someLead(dice, waitingTransfer)
      return managerOf(lead)(api.agreeAndRejct, {
        clueId: String(lead.id),
        status: api.transferDecisions[dice.isLucky() ? 'agree' : 'reject'],
      })
    },
    'call a buyer again'(dice) {
      const { lead, id, owner } = someOwnedLead(dice, one => one.revisits.some(revisit => !isDone(revisit)))
      const { visitType } = lead.revisits.find(one => !isDone(one))!
      // The two draws are independent, so a recommended phone can also come with a call that
      // wasn't answered.
      return owner(saveRevisit, {
        clueId: id,
        visitType,
        ...(dice.isLucky() ? { phoneConnected: 1, evaluation: 1, remark: '满意' } : { phoneConnected: 0 }),
        nextVisitTime: inDays(dice.upTo(5)),
        ...(dice.isLucky() && { recommendPhone: String(13_800_000_000 + dice.upTo(1_000_000)) }),
      })
    },
  },

  reads: {
    async 'read how much waits at a store, or is to be called'(dice) {
      const who = dice.oneOf(people)
      // Asks for one list per type and keeps the totals, so the page size doesn't matter.
      const totals = (ask: typeof saleAgentList | typeof getFollowUpCommission, types: number[]) =>
        Promise.all(types.map(async type => (await who(ask, { commissionType: type, ...firstPage })).total))
      const own = (await who(agentStatistics, { type: countedLists.own }))!
      // The counts must stand in the order in which `callTodos` declares its types, as
      // `Object.values` gives them in that order. The same holds for the two comparisons below.
      expect([own.firstCallCount, own.secondCallCount, own.overdueClueCount]).toEqual(
        await totals(saleAgentList, Object.values(callTodos)),
      )
      expect([own.followUpCommissionCount, own.overdueFollowUpCommissionCount]).toEqual(
        await totals(getFollowUpCommission, Object.values(revisitTodos)),
      )
      // For somebody who is no manager `checkManager` refuses this call, so only managers get to
      // the comparison.
      const store = (await who(agentStatistics, { type: countedLists.store }))!
      expect([store.waitAssignCount, store.overTimeAssignCount, store.transferApproveCount]).toEqual(
        await totals(storeAgentList, Object.values(storeTodos)),
      )
    },
    async "read what is new today in a store's leads"(dice) {
      const who = dice.oneOf(people)
      const { all = 0, ...tabs } = await who(todayClueNum)
      // The tabs must split the new leads without overlap: with tabs of 2 and 3, `all` has to be
      // 5.
      expect(sum(Object.values(tabs))).toBe(all)
      // The name of the tab is passed to `expect`, so a failure tells which list differs from its
      // count.
      for (const [tab, count] of Object.entries({ all, ...tabs }))
        expect((await who(totalClueList, { tab: tab as TodayTab, ...firstPage })).total, tab).toBe(count)
    },
  },

  todos: {
    线索首呼: ({ bizNo }, who) => who(api.postRecordOperation, { id: bizNo.slice(2) }),
    线索再呼: ({ bizNo }, who) => who(api.postRecordOperation, { id: bizNo.slice(2) }),
    '400工单': ({ bizNo }, who) => who(closeOrder, { id: bizNo.slice(2), chatRecord: '已回电' }),
    // This to-do is about a number of leads, not about one. It changes nothing, and answers
    // whether the title still names the present total: a title ending in `：3条线索` fits while 3
    // leads wait.
    async 线索分配({ title }, who) {
      const commissionType = title.startsWith('待分配') ? storeTodos.toAssign : storeTodos.overdue
      const { total } = await who(storeAgentList, { commissionType, ...firstPage })
      return title.endsWith(`：${total}条线索`)
    },
    首次回访: callAgain,
    二次回访: callAgain,
    // Answers with a rejection each time; agreeing is left to the step that decides by luck.
    转推审批: ({ bizNo }, who) =>
      who(api.agreeAndRejct, { clueId: bizNo.slice(2), status: api.transferDecisions.reject }),
  },

  rules: {
    'a lead is with one consultant of its store, or waits there for one': () => () => {
      const staff = new Map(stores.map(store => [store.id, consultantsOf(store).map(one => one.id)]))
      const isWithOne = (lead: Lead) => staff.get(lead.storeId)!.includes(lead.ownerId!)
      // Lists the leads for which both sides are equal, which are the wrong ones: with a
      // consultant and yet waiting, or with none and not waiting. Comparing with an empty list
      // makes a failure show the leads.
      expect(leads.all(lead => isWithOne(lead) === (stateOf(lead) === 'wait'))).toEqual([])
    },
    'a lead asks for one other store at a time, and for none once it is won or given up': () => () => {
      const asked = ({ transfers }: Lead) => transfers.filter(one => one.state === 'waiting').length
      // `failed` ranks above `won`, so this one comparison covers both ends of a lead.
      expect(leads.all(lead => asked(lead) > (lead.stage >= stages.won ? 0 : 1))).toEqual([])
    },
    'a buyer has one lead until he has bought': () => () => {
      // Failed leads count too, so a buyer who comes back must get his old lead again and not a
      // second one.
      const phones = leads.all(one => one.stage !== stages.won).map(one => one.phone)
      // Keeps each repeat of an earlier phone: in [a, b, a] the last one has index 2 but is first
      // found at 0.
      expect(phones.filter((one, index) => phones.indexOf(one) < index)).toEqual([])
    },
    'an order belongs to one lead': () => () => {
      // If two leads held order 5, the ids 5, 505, 5 would be three in the list but two in the
      // set.
      const ids = leads.all().flatMap(one => one.orderIds)
      expect(ids.length).toBe(new Set(ids).size)
    },
  },
}
