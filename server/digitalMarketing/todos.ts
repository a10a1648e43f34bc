/*
 * Derives the to-dos of store people from the current leads, so no separate to-do is stored here.
 * For each person, the callback at the end splits the leads into those he owns and those of stores
 * he manages. Owners get calls, hotline orders and revisits, and managers get transfers to approve
 * and leads to assign. The builders share the same basic fields and override what differs.
 */
import dayjs from 'dayjs'
import { hotlineChannel } from '@/api/digitalMarketing/options'
import { revisitTypes } from '@/api/digitalMarketing/revisits'
import { inDays } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { decidedAs, todosAbout } from '@server/office/todos'
import { callingDay, endOfCalls, isDone, isToCall, stateOf, type Lead } from './lead'
import { isManagedIn, leads } from './records'
import { managersOf, stores, storeWithId, type Store } from './stores'

// To-dos of the people of a store.

const endOf = (day: string) => dayjs(day).endOf('day')
export const pageOfLead = ({ id, channel }: Stored<Lead>) =>
  `/digitalMarketing/clue/myClues/detail?id=${id}&ismanager=false&isfour=${channel === hotlineChannel}` as const

/**
 * Builders spread this first, so that their own title, link or submission time wins. A lead that
 * was never assigned counts from when it was issued.
 */
const about = (lead: Stored<Lead>) => ({
  bizNo: `XS${lead.id}`,
  title: `${lead.name} ${lead.phone}`,
  appUrl: pageOfLead(lead),
  submitted: lead.assigned ?? lead.issued,
})

/**
 * All calls share one deadline, the end of calls on the current calling day, whatever day was
 * planned for the lead.
 */
const callsOf = (own: Stored<Lead>[]) =>
  own
    .filter(lead => isToCall(lead))
    .map(lead => ({
      ...about(lead),
      bizTypeDesc: stateOf(lead) === 'toBeAssigned' ? '线索首呼' : '线索再呼',
      due: endOfCalls(callingDay()),
    }))

/**
 * The to-do disappears once a chat record exists. It is due at the end of the day after the lead's
 * creation.
 */
const hotlineOrdersOf = (own: Stored<Lead>[]) =>
  own
    .filter(lead => lead.channel === hotlineChannel && !lead.chatRecord)
    .map(lead => ({
      ...about(lead),
      bizTypeDesc: '400工单',
      due: endOf(inDays(1, lead.created)),
    }))

/**
 * A lead gives one to-do for each unfinished revisit. The time of submission is when the lead
 * reached its stage, not when it was assigned.
 */
const revisitsOf = (own: Stored<Lead>[]) =>
  own.flatMap(lead =>
    lead.revisits
      .filter(revisit => !isDone(revisit))
      .map(({ visitType, due }) => ({
        ...about(lead),
        bizTypeDesc: visitType === revisitTypes.first ? '首次回访' : '二次回访',
        appUrl: `/digitalMarketing/clue/visit/myVisit/info?clueId=${lead.id}&visitType=${visitType}&isEdit=1`,
        submitted: lead.stageSince,
        due: endOf(due),
      })),
  )

/** Managers decide in the tabs of the home page. */
const homeTab = (name: string) => `/pages/index?todoTab=${name}`

/**
 * Only the store that gives the lead away decides. Decided transfers stay in the list as finished,
 * but lose their link because nothing is left to do.
 */
const transfersOf = (some: Stored<Lead>[], store: Store) =>
  some.flatMap(lead =>
    lead.transfers
      .filter(({ from, state, decided }) => from === store.id && (state === 'waiting' || decided))
      .map(({ memberId: creatorId, to, at, state, decided }) => ({
        ...about(lead),
        creatorId,
        bizNo: `ZT${lead.id}`,
        bizTypeDesc: '转推审批',
        title: `线索“${lead.name}”申请转到${storeWithId(to).name}`,
        appUrl: decided ? undefined : homeTab('转推审批'),
        submitted: at,
        due: endOf(inDays(3, at)),
        finished: decided,
        outcome: decidedAs(state === 'agreed'),
      })),
  )

/** Leads are assigned together, so each tab of waiting leads is one to-do. */
const assignmentsOf = (some: Stored<Lead>[], store: Store) =>
  Object.entries({ wait: '待分配', overdue: '逾期重分配' }).flatMap(([state, tab]) => {
    // `some` can hold leads of other stores, so the store is checked here as well as the state.
    const waiting = some.filter(lead => isManagedIn(store, lead) && stateOf(lead) === state)
    if (!waiting.length) return []
    // A planned call makes a lead wait from the end of that day's calls, otherwise from its issue.
    // The `+` turns the date object into milliseconds so that both kinds can be compared.
    const since = waiting.map(lead => (lead.nextCall ? +endOfCalls(lead.nextCall) : lead.issued))
    // The newest lead sets the submission and the oldest the deadline. With leads waiting since
    // Monday and Wednesday, the to-do is submitted on Wednesday and due by the end of Tuesday.
    return {
      ...about(waiting[0]),
      bizNo: `FP${store.id}`,
      bizTypeDesc: '线索分配',
      title: `${tab}：${waiting.length}条线索`,
      appUrl: homeTab(tab),
      submitted: Math.max(...since),
      due: endOf(inDays(1, Math.min(...since))),
    }
  })

todosAbout(leads, (some, { id: memberId }) => {
  const own = some.filter(lead => lead.ownerId === memberId)
  // One person can both own leads and manage a store, and then gets both kinds of to-dos.
  const managed = stores.filter(store => managersOf(store).some(one => one.id === memberId))
  return [
    ...callsOf(own),
    ...hotlineOrdersOf(own),
    ...revisitsOf(own),
    ...managed.flatMap(store => [...transfersOf(some, store), ...assignmentsOf(some, store)]),
  ]
})
