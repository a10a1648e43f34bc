/*
 * Lets random actions run against the visits of both markets and states the rules that must hold
 * afterwards. Each action picks a market or a stored visit by dice and calls the same operations
 * as a page, in the name of the member concerned. The rules then compare the stored visits, to-dos
 * and approval requests with each other.
 */
import { groupBy } from 'es-toolkit'
import { expect } from 'vitest'
import { salesReplacementApi, salesTodoApi } from '@/api/marketing/visits'
import { tenantReplacementApi, tenantTodoApi } from '@/api/tenantMarketing/crm'
import { cardsInMonth, visitStatuses } from '@/api/visits'
import { approvals } from '@server/core/approvals'
import { cast } from '@server/core/cast'
import type { Todo } from '@server/office/todos'
import { expectEqual, type RandomWork } from '@server/randomWork'
import { tenantCast } from '@server/tenantMarketing/cast'
import { tenantVisits } from '@server/tenantMarketing/visits'
import { person } from '@server/testing'
import { salesVisits } from '../salesVisits'
import { replacementCard } from '../testing'
import { dayOf, isOpen } from './visits'

const markets = [
  {
    api: salesReplacementApi,
    todoApi: salesTodoApi,
    todos: salesVisits.todos,
    visits: salesVisits.visits,
    people: [cast.salesperson, cast.secondSalesperson],
  },
  {
    api: tenantReplacementApi,
    todoApi: tenantTodoApi,
    todos: tenantVisits.todos,
    visits: tenantVisits.visits,
    people: [tenantCast.officer, tenantCast.colleague],
  },
].map(({ people, ...market }) => ({ ...market, people: people.map(person) }))

/**
 * The order must be that of the markets above, since both the to-dos and the last rule pair them
 * by index.
 */
const kinds = ['销售拜访补卡', '招商拜访补卡']
const cards = () => approvals.all(one => kinds.includes(one.kind))

/**
 * Tells whether a to-do about a refused card still leads to something: its visit must be on the
 * member's list of replaceable ones.
 */
const canAskAgain =
  ({ api }: (typeof markets)[number]) =>
  async ({ appUrl = '' }: Todo, who: ReturnType<typeof person>) => {
    const open = await who(api.getVisitBukaList)
    // With the name 'visitId=' in the ending, visit 2 doesn't match an address that ends in
    // visitId=12.
    return open.some(one => appUrl.endsWith(`visitId=${one.id}`))
  }

export const randomWork: RandomWork = {
  todos: Object.fromEntries(markets.map((market, index) => [kinds[index], canAskAgain(market)])),

  steps: {
    async 'complete a visit that has timed out'(dice) {
      const { api, visits, people } = dice.oneOf(markets)
      const who = dice.oneOf(people)
      const { id: visitId } = dice.oneOf(await who(api.getVisitBukaList))
      // The end has to lie on the visit's own day and not before its beginning, hence a time late
      // that evening.
      return who(api.visitBuka, replacementCard(visitId, `${dayOf(visits.get(visitId)!)} 23:30:00`))
    },
    'tell how a complaint was settled'(dice) {
      const { todoApi, todos, visits } = dice.oneOf(markets)
      const { id, memberId, customerId } = dice.oneOf(todos.all(one => one.state === 'open'))
      // Takes completed visits of the to-do's member, normally to the same customer. Each visit to
      // another customer still has a chance of one in ten, so unfitting choices are tried too.
      const made = visits.all(
        one =>
          one.memberId === memberId &&
          one.status === visitStatuses.completed &&
          (one.customerId === customerId || dice.isLucky(0.1)),
      )
      return person({ memberId })(todoApi.visitPendingSubmit, {
        id,
        visitId: dice.oneOf(made.slice(-4)).id,
        summary: '已与客户达成一致',
        improveNeedDays: dice.upTo(9),
      })
    },
    async 'go on with one of the oldest visits'(dice) {
      const { api, visits } = salesVisits
      // Picks visits stored without a version, unlike planned ones, which get version 1 by
      // default.
      const { id, memberId, status } = dice.oneOf(visits.all(one => !one.version && isOpen(salesVisits, one)))
      const who = person({ memberId })
      if (dice.isLucky(0.1)) return who(api.getVisitCancel, { id })
      // Each run takes a visit one step further: a planned one sets out, a departed one starts,
      // and any other is filled in and finished.
      if (status === visitStatuses.planned) return who(api.getVisitSetOut, { id })
      if (status === visitStatuses.departed) return who(api.getVisitStart, { id })
      const record = await who(api.getVisitDetails, { id })
      await who(api.getVisitEdit, { ...record, id, buyWill: 0, visitedRemark: '已报价' })
      return who(api.getVisitFinsh, { id })
    },
  },

  rules: {
    'a complaint is being settled while its request waits, and names the visit': () => () => {
      for (const { todos, visits } of markets)
        for (const { id, state, approvalId, visitId } of todos.all()) {
          // This holds in both directions: a to-do in approval needs a waiting request, and a
          // waiting request needs its to-do in approval. A to-do without a request must not be in
          // approval.
          expectEqual(state === 'inApproval', approvals.get(approvalId)?.state === 'waiting', `to-do ${id}`)
          if (visitId) expectEqual(visits.get(visitId)?.status, visitStatuses.completed, `to-do ${id}`)
        }
    },
    'a visit has one replacement card, and a month no more than there are': () => () => {
      const standing = cards().filter(one => one.state === 'waiting' || one.state === 'passed')
      const isRepeated = (names: string[]) => new Set(names).size < names.length
      // The kind is part of the key because each market numbers visits in a collection of its own.
      expect(isRepeated(standing.map(one => `${one.kind} ${one.data.visitId}`))).toBe(false)
      // Grouped by the month of the application, not of the visit: '2024-05-31 09:00:00' falls
      // under '2024-05'.
      const months = groupBy(standing, one => `${one.kind} ${one.applicantId} ${one.createTime.slice(0, 7)}`)
      expect(Object.entries(months).filter(([, some]) => some.length > cardsInMonth)).toEqual([])
    },
    'a visit whose card has passed is completed': () => () => {
      for (const [index, { visits }] of markets.entries())
        for (const { kind, state, data } of cards())
          if (kind === kinds[index] && state === 'passed')
            expect(visits.get(Number(data.visitId))!.status).toBe(visitStatuses.completed)
    },
  },
}
