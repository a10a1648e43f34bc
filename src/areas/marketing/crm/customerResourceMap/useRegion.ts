/*
 * Keeps the chosen branch, province and city, and derives from them the choices on offer, the
 * query, the name and the regions to outline. `start` loads the user's rights once and sets what
 * they fix; `cities` loads again whenever the province changes. Everything else is computed from
 * these and from `chosen`, so a change goes through `choose`, which also resets the lower levels.
 */
import { uniq } from 'es-toolkit'
import { computed, ref } from 'vue'
import {
  deptDist,
  getAreaList,
  getCodeCity,
  getCodeProv,
  type BranchAuthority,
} from '@/api/marketing/salesOrganisation'
import { roleFlags } from '@/features/salesOrganisation/roleFlags'
import { useRecord } from '@/kit/page/useRecord'
import { loadCached } from '@/services/loadCached'
import { useUserStore } from '@/store/modules/user'

/**
 * An empty code stands for all entries of its level.
 */
export interface RegionEntry {
  code: string
  name: string
}

/** The level of the cities, below branch and province. */
export const cityLevel = 2
/**
 * The index is the level: 0 for branches, 1 for provinces, 2 for cities.
 */
const everywhere = ['所有分公司', '所有省', '所有市区'].map(name => ({ code: '', name }))

/** The choices that the user's rights fix. */
function locksOf(authority: BranchAuthority[]) {
  const { companyDisabled, isCustomerManager, isAreaManager } = roleFlags(authority)
  // Only the first region of the first branch counts here.
  const region = authority.at(0)?.deptList.at(0)
  const provinces = region?.areaCodeList ?? []
  const cities = isCustomerManager ? region!.deptList[0].areaCodeList : undefined
  // The first two digits of a city's code are its province: 3301 and 3302 both give 33.
  const ofCities = uniq(cities?.map(code => code.slice(0, 2)) ?? [])
  const hasOneProvince = (isCustomerManager || isAreaManager) && provinces.length === 1
  // A single province is fixed as it is. Otherwise a customer manager whose cities all lie in one
  // province gets that one: with the provinces 32 and 33 and the cities 3301 and 3302, it is 33.
  const province = hasOneProvince
    ? provinces[0]
    : ofCities.length === 1
      ? provinces.find(code => code.startsWith(ofCities[0]))
      : undefined
  // The cities are limited only together with a fixed province. With cities in two provinces,
  // neither is fixed.
  return { companyDisabled, province, cities: province ? cities : undefined }
}

/** The branch, the province and the city that the map shows, within the user's rights. */
export function useRegion() {
  // A copy, because `loaded` writes to single places of the array and must not change the shared
  // defaults.
  const chosen = ref<RegionEntry[]>([...everywhere])
  /** Whether the user's last choice was among the cities. */
  const isAtCities = ref(false)
  const { orgId } = useUserStore().userData ?? {}

  const start = useRecord(
    async () => {
      const [companies, authority, provinces] = await Promise.all([
        loadCached(deptDist, { orgId }),
        loadCached(getAreaList),
        loadCached(getCodeProv),
      ])
      return { companies, authority, provinces, locks: locksOf(authority) }
    },
    {
      failed: () => '网络超时',
      loaded({ authority: [own], provinces, locks }) {
        if (locks.companyDisabled && own) chosen.value[0] = { code: String(own.deptId), name: own.deptName }
        // Without a fixed province nothing is found, and the choice stays at all provinces.
        chosen.value[1] = provinces.find(one => one.code === locks.province) ?? everywhere[1]
      },
    },
  )

  const cities = useRecord(
    async () => {
      const all = chosen.value[1].code ? await loadCached(getCodeCity, chosen.value[1]) : []
      // Without fixed cities the test gives undefined, and `?? true` keeps every city.
      return all.filter(one => start.data?.locks.cities?.includes(one.code) ?? true)
    },
    { failed: false, watch: () => chosen.value[1].code },
  )

  const choices = computed(() => {
    const { companies = [], authority = [], provinces = [] } = start.data ?? {}
    // The provinces on offer come from the rights within the chosen branch. With all branches
    // chosen none is found, and only the entry for all provinces remains.
    const own = authority
      .find(one => String(one.deptId) === chosen.value[0].code)
      ?.deptList.flatMap(one => one.areaCodeList)
    const levels = [
      companies.map(({ id, name }) => ({ code: String(id), name })),
      provinces.filter(one => own?.includes(one.code)),
      cities.data ?? [],
    ]
    return levels.map((entries, level) => [everywhere[level], ...entries])
  })

  // The cities have no lock of their own, so level 2 gives undefined and thus false.
  const isLocked = (level: number) =>
    Boolean([start.data?.locks.companyDisabled, start.data?.locks.province][level])

  /** The codes of the regions to outline. Undefined while the cities load. */
  const outlined = computed(() => {
    const [, province, city] = chosen.value
    const codesOf = (level: number) => choices.value[level].map(one => one.code).filter(Boolean)
    if (city.code) return [city.code]
    if (!province.code) return codesOf(1)
    // A chosen province is outlined as a whole until the user turns to its cities. A fixed
    // province goes straight to the cities, and falls back to the whole if they can't be loaded.
    if (!(isLocked(1) || isAtCities.value) || cities.status === 'failed') return [province.code]
    return cities.data?.length ? codesOf(cityLevel) : undefined
  })

  return {
    start,
    cities,
    chosen,
    choices,
    isLocked,
    outlined,
    region: computed(() => {
      // Empty codes become undefined, so that "all" sets no condition in the query.
      const [companyId, provinceCode, cityCode] = chosen.value.map(one => one.code || undefined)
      return { companyId, provinceCode, cityCode }
    }),
    regionName: computed(() =>
      chosen.value
        .filter(one => one.code)
        .map(one => one.name)
        .join('-'),
    ),
    // A new province clears the city, and a new branch clears both. Choosing "all cities" also
    // counts as being at the cities, so each city is then outlined.
    choose(level: number, entry: RegionEntry) {
      isAtCities.value = level === cityLevel
      chosen.value = [...chosen.value.slice(0, level), entry, ...everywhere.slice(level + 1)]
    },
  }
}
