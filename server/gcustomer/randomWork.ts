/*
 * Hands marketWork the international visits and plans, the people who act in them, and the field
 * values for a report and a plan row.
 */
import { marketWork } from '@server/marketing/customerBook/randomWork'
import { internationalCast } from './cast'
import { internationalPlans } from './monthPlans'
import { internationalVisits } from './visits'

const { representative, colleague, otherRegion, manager } = internationalCast

/**
 * These values meet the market's rules: the end of a visit can require filled to be set, and a
 * plan row needs a goal and a priorityName.
 */
export const randomWork = marketWork({
  visits: internationalVisits,
  plans: internationalPlans,
  sellers: [representative, colleague, otherRegion],
  manager,
  report: { customerVoiceList: [{ filled: 0 }] },
  row: { goal: 900_000, priority: 1, priorityName: '高' },
})
