import { computed, reactive } from 'vue'
import { allDept } from '@/api/marketing/briefing'
import { deptDist } from '@/api/marketing/salesOrganisation'
import { useRecord } from '@/kit/page/useRecord'
import { loadCached } from '@/services/loadCached'
import { useUserStore } from '@/store/modules/user'

/** A branch or a region. The entry for all has no id. */
interface BriefingDeptOption {
  id?: number
  name: string
  children?: BriefingDeptOption[]
}

interface Chosen {
  companyId?: number
  provinceId?: number
  companyDisabled?: boolean
  provinceDisabled?: boolean
}

/** The levels that are fixed to the user's own unit, with the pages on which they are. */
const levels = [
  {
    level: 2,
    id: 'companyId',
    isFixed: 'companyDisabled',
    pages: ['marketingCompanyBriefing', 'marketingProvinceBriefing'],
  },
  { level: 3, id: 'provinceId', isFixed: 'provinceDisabled', pages: ['marketingProvinceBriefing'] },
] as const

/** The branch and the region of a briefing's page. The page loads once they are `prepared`. */
export function useUnitChoice(page = '', given?: Chosen) {
  const { orgId, accountId } = useUserStore().userData ?? {}
  const chosen = reactive({ ...given })
  let hasBegun = Boolean(given)

  const branches = useRecord(() => loadCached(deptDist, { orgId }))

  /** Fixes the levels. A manager of several units begins with the last one, and can choose among them. */
  async function findLocks() {
    const own = levels.filter(({ pages }) => pages.some(one => one === page))
    const managed = (own.length ? await loadCached(allDept) : []).filter(unit =>
      unit.managerList?.some(manager => manager.accountId === accountId),
    )
    for (const { level, id, isFixed } of own) {
      const units = managed.filter(unit => unit.level === level)
      chosen[isFixed] = units.length === 1
      if (units.length && (chosen[isFixed] || !hasBegun)) chosen[id] = units.at(-1)!.deptId
    }
    hasBegun = true
    return managed
  }
  const prepared = useRecord(findLocks)

  function nameOf(id: number) {
    const regions = branches.data?.flatMap(one => one.children) ?? []
    const unit = [...(branches.data ?? []), ...regions].find(one => one.id === id)
    return (unit ?? prepared.data?.find(one => one.deptId === id))?.name ?? '-'
  }

  const units = reactive({
    companyId: computed(() => chosen.companyId),
    provinceId: computed(() => chosen.provinceId),
    companyDisabled: computed(() => chosen.companyDisabled),
    provinceDisabled: computed(() => chosen.provinceDisabled),
    companyName: computed(() => (chosen.companyId ? nameOf(chosen.companyId) : '全国')),
    provinceName: computed(() => (chosen.provinceId ? nameOf(chosen.provinceId) : '所有省区')),
    companyList: computed(
      (): BriefingDeptOption[] | undefined => branches.data && [{ name: '全国' }, ...branches.data],
    ),
    provinceList: computed(
      (): BriefingDeptOption[] | undefined =>
        branches.data && [
          { name: '所有省区' },
          ...(branches.data.find(one => one.id === chosen.companyId)?.children ?? []),
        ],
    ),
    chooseCompany({ id }: BriefingDeptOption) {
      chosen.companyId = id
      if (!chosen.provinceDisabled) chosen.provinceId = undefined
    },
    chooseProvince: ({ id }: BriefingDeptOption) => void (chosen.provinceId = id),
  })
  return { units, prepared }
}

export type UnitChoice = ReturnType<typeof useUnitChoice>['units']
