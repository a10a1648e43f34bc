import { planStatuses } from '@/api/monthPlans'
import type { Actor } from '@server/core/cast'
import { addDemoApprovals } from '@server/core/demoApprovals'
import { demoPlanRequests, demoRow, issuedGoals, listedPlan } from '@server/marketing/demoPlans'
import { internationalCast } from './cast'
import { internationalMarket as book } from './customers'

const { representative, colleague, otherRegion, manager } = internationalCast
const firstId = 2160

export const priorities: Record<number, string> = { 1: '高', 2: '中', 3: '低' }

const { draft, waiting, rejected, approved } = planStatuses

const plans: [by: Actor, monthsAhead: number, status: number, customers: string[]][] = [
  [representative, 0, approved, ['湄南金象物流', '红河联运', '草原之路货运']],
  [representative, -1, approved, ['湄南金象物流', 'Budi Santoso']],
  [representative, -2, rejected, ['红河联运', '草原之路货运']],
  [representative, -3, waiting, ['湄南金象物流', '红河联运']],
  [representative, -4, draft, ['Budi Santoso']],
  // One of these customers is no longer the colleague's.
  [colleague, 1, waiting, ['升龙商用车贸易', 'Budi Santoso']],
]

export const planSeeds = {
  plans: () =>
    plans.map((plan, index) =>
      listedPlan(firstId + index, plan, month =>
        book.customers
          .all(one => plan[3].includes(one.name))
          .map((customer, nth) => ({
            ...demoRow(customer, month, nth, book),
            goal: [180, 120.5, 96][nth % 3],
            priority: String(1 + (nth % 3)),
            priorityName: priorities[1 + (nth % 3)],
            priorityStr: priorities[1 + (nth % 3)],
          })),
      ),
    ),

  goals: () =>
    [representative, colleague, otherRegion].flatMap(by =>
      issuedGoals(by.memberId, 200.4, by === otherRegion),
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
