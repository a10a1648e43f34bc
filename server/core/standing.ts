import type { Standing } from '@/api/audience'
import { organisations, type Member } from './people'

/** What audiences ask about a member. */
export const standingOf = ({ orgId, position, digitalMarketingRole, roles }: Member): Standing => ({
  orgType: organisations.get(orgId)!.orgExtType,
  roles: [position, digitalMarketingRole, ...roles],
  codes: [],
})
