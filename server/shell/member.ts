import { signedIn } from '@/api/audience'
import { getEmployeeInfo, getFranchiseesSmpleInfo, getRoles } from '@/api/login'
import { departmentOf } from '@server/core/departments'
import { serve } from '@server/core/serve'

serve(getEmployeeInfo, signedIn, (_, { member }) => {
  const { name, domainAccount, workNo } = member
  const { id: deptId, name: deptName } = departmentOf(member)
  return { name, domainAccount, workNo, deptId, deptName }
})

/** Whether an independent station counts as the maker's own, so that its people may do more. */
serve(getFranchiseesSmpleInfo, signedIn, (_, { org }) => ({
  fictitionFlag: org.fictitionFlag,
  organizationId: org.id,
}))

serve(getRoles, signedIn, (_, { member: { position, digitalMarketingRole } }) => ({
  roles: [position],
  digitalMarketingRole,
}))
