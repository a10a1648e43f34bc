import dayjs from 'dayjs'
import { hotlineChannel } from '@/api/digitalMarketing/options'
import type { Stored } from '@server/core/database'
import type { Member } from '@server/core/people'
import { todoSources } from '@server/office/todos'
import { callingDay, dayIn, isDone, isToCall, stateOf, type Lead } from './lead'
import { leads } from './records'
import { managersOf, stores, storeWithId, type Store } from './stores'

// What waits for the people of a store.

const endOf = (day: string) => dayjs(day).endOf('day')
const detailOf = ({ id, channel }: Stored<Lead>) =>
  `/digitalMarketing/clue/myClues/detail?id=${id}&ismanager=false&isfour=${channel === hotlineChannel}`

const about = (lead: Stored<Lead>) => ({
  bizNo: `XS${lead.id}`,
  title: `${lead.name} ${lead.phone}`,
  appUrl: detailOf(lead),
  submitted: lead.assigned ?? lead.issued,
})

const callsOf = ({ id: memberId }: Stored<Member>) =>
  leads
    .where('ownerId', memberId)
    .filter(lead => isToCall(lead))
    .map(lead => ({
      ...about(lead),
      bizTypeDesc: stateOf(lead) === 'toBeAssigned' ? '线索首呼' : '线索再呼',
      due: dayjs(`${callingDay()} 23:30`),
    }))

const hotlineOrdersOf = ({ id: memberId }: Stored<Member>) =>
  leads
    .where('ownerId', memberId)
    .filter(lead => lead.channel === hotlineChannel && !lead.chatRecord)
    .map(lead => ({ ...about(lead), bizTypeDesc: '400工单', due: endOf(dayIn(1, lead.created)) }))

const revisitsOf = ({ id: memberId }: Stored<Member>) =>
  leads.where('ownerId', memberId).flatMap(lead =>
    lead.revisits
      .filter(revisit => !isDone(revisit))
      .map(({ visitType, due }) => ({
        ...about(lead),
        bizTypeDesc: visitType === 1 ? '首次回访' : '二次回访',
        appUrl: `/digitalMarketing/clue/visit/myVisit/info?clueId=${lead.id}&visitType=${visitType}&isEdit=1`,
        submitted: lead.stageSince,
        due: endOf(due),
      })),
  )

/** Managers decide in the tabs of the home page. */
const homeTab = (name: string) => `/pages/index?todoTab=${name}`

const transfersOf = (store: Store) =>
  leads.all().flatMap(lead =>
    lead.transfers
      .filter(({ from, state, decided }) => from === store.id && (state === 'waiting' || decided))
      .map(({ memberId: creatorId, to, at, decided }) => ({
        ...about(lead),
        creatorId,
        bizNo: `ZT${lead.id}`,
        bizTypeDesc: '转推审批',
        title: `线索「${lead.name}」申请转到${storeWithId(to).name}`,
        appUrl: decided ? undefined : homeTab('转推审批'),
        submitted: at,
        due: endOf(dayIn(3, at)),
        finished: decided,
      })),
  )

/** Leads are handed out together, so each tab is one to-do. */
const assignmentsOf = (store: Store) =>
  Object.entries({ wait: '待分配', overdue: '逾期重分配' }).flatMap(([state, tab]) => {
    const waiting = leads.where('storeId', store.id).filter(lead => stateOf(lead) === state)
    if (!waiting.length) return []
    const since = waiting.map(({ nextCall, issued }) => (nextCall ? +dayjs(`${nextCall} 23:30`) : issued))
    return {
      ...about(waiting[0]),
      bizNo: `FP${store.id}`,
      bizTypeDesc: '线索分配',
      title: `${tab}：${waiting.length}条线索`,
      appUrl: homeTab(tab),
      submitted: Math.max(...since),
      due: endOf(dayIn(1, Math.min(...since))),
    }
  })

const decisionsOf = ({ id: memberId }: Stored<Member>) =>
  stores
    .filter(store => managersOf(store).some(one => one.id === memberId))
    .flatMap(store => [...transfersOf(store), ...assignmentsOf(store)])

todoSources.push(callsOf, hotlineOrdersOf, revisitsOf, decisionsOf)
