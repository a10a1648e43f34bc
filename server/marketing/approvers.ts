import { lineOf } from './salesOrganisation'

/**
 * The `steps` of an approval that climbs from manager to manager, one for each name:
 * `chainOfApprovers(member.id, '省区审批', '分公司审批')`. It ends early at the top of the applicant's line.
 */
export const chainOfApprovers = (applicantId: number, ...names: string[]): Record<string, number[]> =>
  Object.fromEntries(
    lineOf(applicantId)
      .slice(0, names.length)
      .map((managers, place) => [names[place], managers]),
  )
