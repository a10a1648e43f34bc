import { managersOf, unitOf, unitsReadBy } from './salesOrganisation'

/**
 * The `steps` of an approval that climbs from manager to manager, one for each name:
 * `chainOfApprovers(member.id, '省区审批', '分公司审批')`. It ends early at the top of the applicant's line.
 */
export function chainOfApprovers(applicantId: number, ...names: string[]) {
  const isAbove = (managerId: number) => unitsReadBy(managerId).has(unitOf(applicantId)?.id ?? 0)
  const steps: Record<string, number[]> = {}
  const asked = [applicantId]
  let next = managersOf(applicantId)
  for (const name of names) {
    if (!next.length) break
    steps[name] = next
    asked.push(...next)
    next = managersOf(next[0]).filter(id => !asked.includes(id) && isAbove(id))
  }
  return steps
}
