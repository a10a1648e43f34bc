import { getEmployeeInfo, getFranchiseesSmpleInfo, getRoles } from '@/api/login'
import { departmentOf } from '@server/core/departments'
import { serve } from '@server/core/serve'

serve(getEmployeeInfo)((_, { member }) => {
  const { name, domainAccount, workNo } = member
  const { id: deptId, name: deptName } = departmentOf(member)
  return { name, domainAccount, workNo, deptId, deptName }
})

serve(getFranchiseesSmpleInfo)((_, { org }) => ({ fictitionFlag: org.fictitionFlag, organizationId: org.id }))

serve(getRoles)((_, { member: { position, digitalMarketingRole } }) => ({
  roles: [position],
  digitalMarketingRole,
}))
