/*
 * Decides whose scores a page shows, and tells how long somebody has been in the market.
 * `usePersonChoice` loads the tree of companies, provinces and people, cuts it down to what the
 * viewer manages, and lets `begin` make the first choice. A choice runs downwards: a company picks
 * its first province, and a province its first person. `accountId` is the outcome for the page,
 * and `open` tells which of the three choices to offer.
 */
import dayjs from 'dayjs'
import { computed, reactive, ref } from 'vue'
import {
  companyProvenceAccountList,
  type Employee,
  type PortraitCompany,
  type PortraitProvince,
} from '@/api/marketing/scores'
import { useRecord, type LoadedRecord } from '@/kit/page/useRecord'
import { toast } from '@/runtime/feedback'
import { loadCached } from '@/services/loadCached'
import { useUserStore } from '@/store/modules/user'

/**
 * Sets how much of the tree is kept: nothing for `personal`, the viewer's own provinces or
 * companies for `province` and `company`, and the whole of it for `national`.
 */
export type Level = 'personal' | 'province' | 'company' | 'national'

/**
 * "江苏 分公司" becomes "江苏". A missing name becomes an empty text.
 */
export const shortCompany = (name?: string | null) => (name ?? '').replace(/\s*分公司\s*/g, '')

/** "2年3月10天", without the parts that are 0. Empty unless the start is a day or more before the end. */
export function timeInMarket(start: string | undefined, end: dayjs.ConfigType) {
  // `null` makes an invalid date, whereas `undefined` would mean now. All differences from an
  // invalid date are NaN, so no part is shown.
  let reached = dayjs(start?.replace(/[年月]/g, '-').replace('日', '') || null)
  return Object.entries({ year: '年', month: '月', day: '天' })
    .map(([unit, word]) => {
      // Each unit counts on from where the larger one stopped. From 2023-01-15 to 2025-03-20, 2
      // years reach 2025-01-15, 2 months reach 2025-03-15, and 5 days are left. A start after the
      // end counts as 0.
      const count = Math.max(0, dayjs(end).diff(reached, unit as 'day'))
      reached = reached.add(count, unit as 'day')
      return count ? count + word : ''
    })
    .join('')
}

/**
 * The person whose scores a page shows. A manager begins with the first of his people, and can choose others on the levels
 * below his own. Everybody else sees his own scores.
 */
export function usePersonChoice(level: Level) {
  const ownId = useUserStore().userData?.accountId
  const company = ref<PortraitCompany>()
  const province = ref<PortraitProvince>()
  const person = ref<Employee>()
  // True until something is chosen. It tells "nobody chosen yet", which shows the viewer's own
  // scores, from "the chosen unit has nobody".
  const showsOwn = ref(true)

  // Also called without a person, when a province has none. `accountId` is then undefined and
  // doesn't fall back to the viewer.
  function choosePerson(chosen?: Employee) {
    person.value = chosen
    showsOwn.value = false
  }
  function chooseProvince(chosen?: PortraitProvince) {
    province.value = chosen
    choosePerson(chosen?.employeeList?.[0])
  }
  function chooseCompany(chosen: PortraitCompany) {
    company.value = chosen
    chooseProvince(chosen.deptList?.[0])
    // Must come after `chooseProvince`, which has just set the person or cleared it.
    if (chosen.deptList && !person.value) toast('无该区域数据')
  }

  const manages = (unit: PortraitProvince) => unit.managerAccountId === ownId
  function begin(companies: PortraitCompany[]) {
    if (company.value) return // the choice stays when the tree loads again
    const firstProvinceOf = ({ deptList }: PortraitCompany) =>
      level === 'province' ? deptList?.find(unit => unit.employeeList) : deptList?.[0]
    // Below the national level, companies whose first province has no list of people are passed
    // over. If none is left, nothing is chosen and the viewer's own scores stay.
    company.value =
      level === 'national' ? companies[0] : companies.find(one => firstProvinceOf(one)?.employeeList)
    const first = company.value && firstProvinceOf(company.value)
    if (first?.employeeList) chooseProvince(first)
  }

  const tree = useRecord(
    async () => {
      // The personal level needs no tree and sends no request. Its empty list also keeps every
      // choice closed.
      const companies = level === 'personal' ? [] : await loadCached(companyProvenceAccountList)
      return (companies || [])
        .map(({ name, deptList, ...one }) => ({
          ...one,
          name: shortCompany(name),
          deptList: level === 'province' ? deptList?.filter(manages) : deptList,
        }))
        .filter(one => (level === 'province' ? one.deptList?.length : level !== 'company' || manages(one)))
    },
    { loaded: begin },
  )
  // Without any loaded units there is nothing to choose from, whatever the level.
  const isOpenOn = (...levels: Level[]) =>
    computed(() => Boolean(tree.data?.length) && levels.includes(level))
  const areSeveral = (units: unknown[] = []) => units.length > 1

  // `reactive` unwraps the refs, also those within `open`, so pages read the values without
  // `.value`. Taking a value out by destructuring loses its updates.
  return reactive({
    company,
    province,
    person,
    companies: computed(() => tree.data ?? []),
    /** A record of the chosen person, which counts as loading until the tree is there. */
    awaited: <Data>(record: LoadedRecord<Data>): LoadedRecord<Data> => ({
      ...record,
      status: tree.status === 'loading' ? 'loading' : record.status,
    }),
    accountId: computed(() =>
      tree.status === 'loading' ? undefined : showsOwn.value ? ownId : person.value?.accountId,
    ),
    open: {
      company: computed(() => isOpenOn('national').value || areSeveral(tree.data)),
      province: computed(() => isOpenOn('national', 'company').value || areSeveral(company.value?.deptList)),
      person: isOpenOn('national', 'company', 'province'),
    },
    chooseCompany,
    chooseProvince,
    choosePerson,
  })
}

export type PersonChoice = ReturnType<typeof usePersonChoice>
