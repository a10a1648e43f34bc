import { range } from 'es-toolkit'
import type { Actor } from '@server/core/cast'
import type { Stored } from '@server/core/database'
import { addDemoApprovals } from '@server/core/demoApprovals'
import { demoChange, demoPlanRequests, demoRow, submitted } from '@server/marketing/demoPlans'
import { monthAfter, thisMonth, type IssuedGoal, type Plan } from '@server/marketing/monthPlans/plans'
import { internationalCast } from './cast'
import { internationalMarket as book } from './customers'

const { representative, colleague, otherRegion, manager } = internationalCast
/** A plan and its request have the same id. */
const firstId = 2160
const monthIn = (months: number) => monthAfter(thisMonth(), months)

export const priorities: Record<number, string> = { 1: '高', 2: '中', 3: '低' }

const plans: [by: Actor, inMonths: number, status: number, customers: string[]][] = [
  [representative, 0, 400, ['湄南金象物流', '红河联运', '草原之路货运']],
  [representative, -1, 400, ['湄南金象物流', 'Budi Santoso']],
  [representative, -2, 300, ['红河联运', '草原之路货运']],
  [representative, -3, 200, ['湄南金象物流', '红河联运']],
  [representative, -4, 100, ['Budi Santoso']],
  // She has planned a customer who isn't hers any more.
  [colleague, 1, 200, ['升龙商用车贸易', 'Budi Santoso']],
]

export const planSeeds = {
  plans: () =>
    plans.map(([{ memberId }, inMonths, status, names], index): Stored<Plan> => {
      const month = monthIn(inMonths)
      const time = submitted(month)
      const rows = book.customers
        .all(one => names.includes(one.name))
        .map((customer, nth) => ({
          ...demoRow(customer, month, nth, book),
          goal: [180, 120.5, 96][nth % 3],
          priority: String(1 + (nth % 3)),
          priorityName: priorities[1 + (nth % 3)],
          priorityStr: priorities[1 + (nth % 3)],
        }))
      return {
        id: firstId + index,
        memberId,
        month,
        status,
        rows,
        canceled: [],
        changes: inMonths === -1 && rows.length ? [demoChange(rows[0], month)] : [],
        ...(status !== 100 && { auditId: firstId + index, submitTime: time }),
        ...(status === 300 && { rejectTime: time }),
        ...(status === 400 && { passTime: time }),
      }
    }),

  /** 马赛 still waits for next month's. */
  goals: (): IssuedGoal[] =>
    [representative, colleague, otherRegion].flatMap(by =>
      range(-6, by === otherRegion ? 1 : 13).map(months => ({
        memberId: by.memberId,
        month: monthIn(months),
        goal: 200.4,
      })),
    ),
}

addDemoApprovals(() =>
  demoPlanRequests(plans, {
    kind: `${book.title}拜访计划`,
    root: '/gcustomer/monthPlan',
    first: firstId,
    managerIds: [manager.memberId],
  }),
)
