/*
 * Settles how an engineer is named, which detail page opens and whether totals are plain, for both
 * kinds of viewer. Viewer takes its names from the object's keys.
 */
import type { EngineerAssessment } from '@/api/toolManagement/assessment'
import { formatPerson } from './texts'

type Named = Partial<EngineerAssessment>

/** How the scores show to an engineer and to headquarters. */
export const viewers = {
  engineer: {
    // Missing fields count as empty, so a bare record reads "()".
    nameOf: ({ engineerName = '', domainAccount = '' }: Named) => `${engineerName}(${domainAccount})`,
    engineerPage: '/serviceStation/toolManagement/myTool/assessment/detail',
    plainTotal: true,
  },
  headquarters: {
    nameOf: ({ engineerName, domainAccount }: Named) => formatPerson(engineerName, domainAccount),
    engineerPage: '/serviceStation/toolManagement/toolManagement/assessment/detail',
    plainTotal: false,
  },
} as const

export type Viewer = keyof typeof viewers
