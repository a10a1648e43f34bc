/*
 * Keeps one chosen branch, region and city, and derives from them the filters to show, the query
 * to send and the names to print. Once the user's rights have loaded, their locks fix what may not
 * be changed. The branches supply the regions to choose from, while the province codes of the
 * chosen region decide which cities are loaded. A new branch or region puts what lies below it
 * back to its "all" entry, so the three always fit together.
 */
import { computed, reactive } from 'vue'
import { deptDist, getAreaList, getCodeCity } from '@/api/marketing/salesOrganisation'
import { useRecord } from '@/kit/page/useRecord'
import { loadCached } from '@/services/loadCached'
import { useUserStore } from '@/store/modules/user'
import { any, filterCityList, isOffered, locksOf, type Choice, type Filter } from './filters'

const everywhere = { company: any('所有分公司'), dept: any('所有省区'), city: any('所有市区') }

/**
 * Ids become strings here, because the chosen codes are compared with `String(id)` further down.
 */
const choicesOf = (units: { id: number; name: string }[] = []) =>
  units.map(({ id, name }): Choice => ({ code: String(id), name }))

/** The branch, the region and the city that are compared, within the user's rights. */
export function useMarketRegion(start: Partial<typeof everywhere> = {}, { inPopup = false } = {}) {
  const chosen = reactive({ ...everywhere, ...start })
  const { orgId } = useUserStore().userData ?? {}

  const branches = useRecord(() => loadCached(deptDist, { orgId }))
  const rights = useRecord(() => loadCached(getAreaList), {
    failed: '获取权限列表失败',
    loading: inPopup ? undefined : '加载中...',
    loaded: applyLocks,
  })
  const locks = computed(() => locksOf(rights.data ?? []))

  /** Whether the region is fixed, which only holds within the user's own branch. */
  const isDeptFixed = () =>
    locks.value.deptDisabled &&
    (locks.value.companyDisabled || chosen.company.code === locks.value.branch?.code)

  function applyLocks() {
    const { companyDisabled, branch, region } = locks.value
    if (companyDisabled && branch) chosen.company = branch
    if (isDeptFixed() && region) chosen.dept = region
  }

  // The reset comes before the locks, which may put a choice back at once. With a free branch but
  // a fixed region, the user's own branch brings that region back, while another branch stays at
  // all regions.
  function chooseCompany(company: Choice) {
    Object.assign(chosen, everywhere, { company })
    applyLocks()
  }

  // The codes come from the rights and not from the branches: a region that the rights don't
  // contain has no provinces, and so no cities.
  const provinceCodes = computed(
    () =>
      rights.data?.flatMap(one => one.deptList).find(one => String(one.deptId) === chosen.dept.code)
        ?.areaCodeList ?? [],
  )
  // Asks once for each province of the region. A single failed request fails the whole load.
  const cities = useRecord(
    async () =>
      (
        await Promise.all(provinceCodes.value.map(code => loadCached(getCodeCity, { code, name: '' })))
      ).flat(),
    {
      failed(error) {
        if (provinceCodes.value.length > 1) console.error('动态 Promise 执行失败:', error)
      },
      watch: () => provinceCodes.value,
    },
  )
  const offeredCities = computed(() =>
    cities.data ? filterCityList([everywhere.city, ...cities.data], rights.data ?? [], inPopup) : [],
  )

  const companies = computed(() => (branches.data ? [everywhere.company, ...choicesOf(branches.data)] : []))

  const filters = computed((): Record<keyof typeof everywhere, Filter> => ({
    company: {
      chosen: chosen.company,
      choices: companies.value.filter(isOffered),
      isLocked: locks.value.companyDisabled,
      choose: chooseCompany,
    },
    dept: {
      chosen: chosen.dept,
      choices: [
        everywhere.dept,
        ...choicesOf(branches.data?.find(one => String(one.id) === chosen.company.code)?.children),
      ],
      isLocked: isDeptFixed(),
      refusal: !chosen.company.code && '请先选择分公司',
      // The city goes in the same step, since it belongs to the region that is being left.
      choose: dept => Object.assign(chosen, { dept, city: everywhere.city }),
    },
    city: {
      chosen: chosen.city,
      choices: offeredCities.value,
      refusal: !chosen.dept.code && '请先选择省区',
      choose: city => (chosen.city = city),
    },
  }))

  return reactive({
    rights,
    chosen,
    companies,
    filters,
    query: computed(() => ({
      companyId: chosen.company.code,
      deptId: chosen.dept.code,
      cityCode: String(chosen.city.code),
    })),
    names: computed(() => {
      // An entry without a code means "all", and its label must not pass for a name.
      const [companyName, deptName, cityName] = [chosen.company, chosen.dept, chosen.city].map(one =>
        one.code ? one.name : undefined,
      )
      return { companyName, deptName, cityName }
    }),
    /** Resets all choices that aren't fixed. Until the rights have loaded, that is only the city. */
    reset: () => (rights.data ? chooseCompany(everywhere.company) : (chosen.city = everywhere.city)),
  })
}
