import type { BranchAuthority } from '@/api/marketing/salesOrganisation'

/** Returns the user's role in the sales company, from the list of `getAreaList`. It decides which filters are locked. */
export function roleFlags(areaList: readonly BranchAuthority[]) {
  const branch = areaList.at(0)
  const region = branch?.deptList?.at(0)
  const isBelowBranch = branch?.haveAuthority === 0
  const isPageAdmin = areaList.length >= 3
  const isCompanyManager = branch?.haveAuthority === 1
  return {
    isPageAdmin,
    isCompanyManager,
    isAreaManager: isBelowBranch && region?.haveAuthority === 1,
    isCustomerManager:
      isBelowBranch &&
      region?.haveAuthority === 0 &&
      branch.deptList.length === 1 &&
      region.deptList?.at(0)?.haveAuthority === 1,
    companyDisabled: !isPageAdmin && !(isCompanyManager && areaList.length > 1),
  }
}
