import { computed, reactive } from 'vue'
import { allDept } from '@/api/marketing/briefing'
import { deptDist } from '@/api/marketing/salesOrganisation'
import { messageOf } from '@/api/operation'
import { useRecord } from '@/kit/page/useRecord'
import { toast } from '@/runtime/feedback'
import { useUserStore } from '@/store/modules/user'

/** The entry for all has no id. */
export interface BriefingDeptOption {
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

/** The levels that a briefing fixes to what the user manages. */
const fixedLevels = new Map([
  ['marketingCompanyBriefing', [2]],
  ['marketingProvinceBriefing', [2, 3]],
])

/** The branch and the region of a briefing's page. Nothing may be asked before they are `prepared`. */
export function useUnitChoice(page = '', given: Chosen = {}) {
  const { orgId, accountId } = useUserStore().userData ?? {}
  const chosen = reactive({ ...given })

  async function prepare() {
    const tree = await deptDist({ orgId }).catch(error => toast(messageOf(error, '网络超时')))
    const levels = fixedLevels.get(page) ?? []
    const departments = levels.length ? await allDept() : []
    const [company, province] = levels.map(level =>
      departments.findLast(
        one =>
          one.level === level &&
          one.managerList?.some(manager => String(manager.accountId) === String(accountId)),
      ),
    )
    if (company) Object.assign(chosen, { companyId: company.deptId, companyDisabled: true })
    if (province) Object.assign(chosen, { provinceId: province.deptId, provinceDisabled: true })

    const branches = tree?.data ?? []
    const known = [...branches, ...branches.flatMap(one => one.children ?? [])]
    return {
      companies: (tree?.data ? [{ name: '全国' }, ...branches] : []) as BriefingDeptOption[],
      names: new Map([
        ...known.map(one => [one.id, one.name] as const),
        ...departments.map(one => [one.deptId, one.name] as const),
      ]),
    }
  }
  const prepared = useRecord(prepare, { failed: '网络超时' })
  const nameOf = (id: number) => prepared.data?.names.get(id) ?? '-'

  const units = reactive({
    companyId: computed(() => chosen.companyId),
    provinceId: computed(() => chosen.provinceId),
    companyDisabled: computed(() => chosen.companyDisabled),
    provinceDisabled: computed(() => chosen.provinceDisabled),
    companyName: computed(() => (chosen.companyId ? nameOf(chosen.companyId) : '全国')),
    provinceName: computed(() => (chosen.provinceId ? nameOf(chosen.provinceId) : '所有省区')),
    companyList: computed(() => prepared.data?.companies ?? []),
    provinceList: computed((): BriefingDeptOption[] => [
      { name: '所有省区' },
      ...(prepared.data?.companies.find(one => one.id === chosen.companyId)?.children ?? []),
    ]),
    chooseCompany({ id }: BriefingDeptOption) {
      chosen.companyId = id
      if (!chosen.provinceDisabled) chosen.provinceId = undefined
    },
    chooseProvince: ({ id }: BriefingDeptOption) => void (chosen.provinceId = id),
  })
  return { units, prepared }
}

export type UnitChoice = ReturnType<typeof useUnitChoice>['units']
