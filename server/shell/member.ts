import { getEmployeeInfo, getFranchiseesSmpleInfo, getRoles } from '@/api/login'
import { serve } from '../core/serve'

serve(getEmployeeInfo)((_, { member: { name, domainAccount, workNo } }) => ({ name, domainAccount, workNo }))

serve(getFranchiseesSmpleInfo)((_, { org }) => ({ fictitionFlag: org.fictitionFlag, organizationId: org.id }))

serve(getRoles)((_, { member: { position, digitalMarketingRole } }) => ({
  roles: [position],
  digitalMarketingRole,
}))
