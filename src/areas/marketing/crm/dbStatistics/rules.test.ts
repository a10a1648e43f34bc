/*
 * Checks the rules behind the market statistics: what a user's rights fix, which cities are
 * offered, how the summary lines read, and how open pages follow the calendar. Some tests call the
 * plain functions with small made-up records. Others sign in a member of the cast and mount a
 * page, so that the rights come through the same requests as in use.
 */
import { flushPromises } from '@vue/test-utils'
import dayjs from 'dayjs'
import { expect, test, vi } from 'vitest'
import { defineComponent } from 'vue'
import type { MarketRow } from '@/api/marketing/marketShare'
import type { BranchAuthority } from '@/api/marketing/salesOrganisation'
import { mountPage, switchApps } from '@/testing/page'
import { cast, type Actor } from '@server/core/cast'
import { salesCast } from '@server/marketing/cast'
import { signInAs } from '@server/testing'
import { daysUpTo, filterCityList, monthsUpTo } from './filters'
import { enterpriseListOf, makersLine, placesLine, shortName } from './statistics'
import FilterButton from '@/kit/list/FilterButton.vue'
import Detail from './detail.vue'
import Statistics from './index.vue'
import { useMarketRegion } from './useMarketRegion'

/**
 * Runs useMarketRegion inside an empty component, since a composable needs a component's setup. It
 * returns only after the rights are ready and pending promises are done, so the fixed choices are
 * already in place.
 */
async function regionOf(actor: Actor) {
  await signInAs(actor)
  let region!: ReturnType<typeof useMarketRegion>
  await mountPage(defineComponent(() => ((region = useMarketRegion()), () => null)))
  await expect.poll(() => region.rights.status).toBe('ready')
  await flushPromises()
  return region
}

// Each pair is a code and whether it is locked. The last row shows that a filter can be locked
// while it still stands at all regions.
test.each([
  [salesCast.administrator, ['', false], ['', false]],
  [cast.branchHead, ['301', true], ['', false]],
  [cast.provinceManager, ['301', true], ['302', true]],
  [cast.jiangsuSalesperson, ['301', true], ['303', true]],
  [salesCast.keyAccountsSalesperson, ['308', true], ['', true]],
])('$name begins with the branch $1 and the region $2', async (actor, ...expected) => {
  const { company, dept } = (await regionOf(actor)).filters
  expect([company, dept].map(one => [one.chosen.code, one.isLocked])).toEqual(expected)
})

test('a fixed region holds only within the own branch', async () => {
  const region = await regionOf(salesCast.twoBranchesHead)
  // Leaves one region in the user's first branch, which is what fixes the region to 307.
  region.rights.data![0].deptList = region.rights.data![0].deptList.filter(one => one.deptId === 307)
  region.filters.company.choose({ code: '306', name: '华南分公司' })
  expect(region.query).toMatchObject({ companyId: '306', deptId: '307' })
  // In another branch the region 307 would match nothing, so the query must drop it.
  region.filters.company.choose({ code: '308', name: '战略大客户部' })
  expect(region.query).toMatchObject({ companyId: '308', deptId: '' })
})

// The entry with the empty code stays even when no city is allowed. Codes that aren't an array
// leave nothing on offer: the page logs a warning, while the popup throws, catches the fault
// itself and logs an error.
test.each([
  [['3302', ''], false, ['所有市区', '宁波市'], []],
  [[], false, ['所有市区'], []],
  ['3302', false, [], ['areaCodeList is not an array']],
  ['3302', true, [], ['过滤城市列表时发生错误:']],
])(
  'a customer manager with the codes %j (in the popup: %s) is offered %j',
  (areaCodeList, inPopup, names, logs) => {
    const logged: unknown[] = []
    // Only the first argument is recorded, so the error object behind the popup's message isn't
    // compared.
    const spies = (['warn', 'error'] as const).map(level =>
      vi.spyOn(console, level).mockImplementation(text => logged.push(text)),
    )
    const rights = [
      { haveAuthority: 0, deptList: [{ haveAuthority: 0, deptList: [{ haveAuthority: 1, areaCodeList }] }] },
    ] as BranchAuthority[]
    const cities = [
      { code: '', name: '所有市区' },
      { code: '3301', name: '杭州市' },
      { code: '3302', name: '宁波市' },
    ]
    const offered = filterCityList(cities, rights, inPopup)
    // Restored before the check, so that a failure can still write to the console.
    spies.forEach(spy => spy.mockRestore())
    expect([offered.map(one => one.name), logged]).toEqual([names, logs])
  },
)

test('the own brand is warned of from the third place on, and an empty table names the usual makers', () => {
  // The first entry is the one that gets a style. The second has rank 1 and none, so the style
  // doesn't depend on the rank alone.
  const styles = (rank: number) =>
    enterpriseListOf([{ enterpriseList: [{ rank }, { rank: 1 }] } as MarketRow]).map(one => one.style)
  expect([2, 3].map(styles)).toEqual([
    ['td-honor', undefined],
    ['td-warn', undefined],
  ])
  expect(enterpriseListOf([])).toHaveLength(7)
})

// Index 1 skips the entry for all days. March ends at the reference day, the 30th, while earlier
// months run to their full length: 29 days in February, as 2028 is a leap year, and 31 in January.
test('months and days end at the reference day, the newest first', () => {
  const last = dayjs('2028-03-30')
  expect(monthsUpTo(last).map(one => one.name)).toEqual(['全年', '3月', '2月', '1月'])
  expect([3, 2, 1].map(month => daysUpTo(last, month)[1].name)).toEqual(['30日', '29日', '31日'])
})

test("a salesman's own branch and region don't count as filters of the list", async () => {
  vi.setSystemTime('2027-01-08 18:00') // early in the year, so that the list is short
  await signInAs(cast.salesperson)
  const page = await mountPage(Detail)
  await page.getComponent(FilterButton).trigger('click')
  await page.shows('华东分公司')
  // Read anew at each call, since the prop changes. Typing a maker's name doesn't make the filter
  // active; submitting the form does.
  const isActive = () => page.getComponent(FilterButton).props('active')
  expect(isActive()).toBe(false)
  await page.get('[placeholder=请输入厂家名称]').setValue('宏途')
  expect(isActive()).toBe(false)
  await page.get('form.stack').trigger('submit')
  await expect.poll(isActive).toBe(true)
})

// Three days before 3 January is 31 December, so the page opens in the old year. A day later the
// reference day is 1 January, and the open page must change its year.
test('statistics that are left open follow the network to its next year', async () => {
  vi.setSystemTime('2027-01-03 18:00')
  await signInAs(cast.salesperson)
  const page = await mountPage(Statistics, { from: 'feishu' })
  await page.shows('2026年 12月31日')
  vi.setSystemTime('2027-01-04 08:00')
  await switchApps()
  await page.shows('2027 全年')
})

/**
 * Only the lengths matter here: three rows are expected to read as TOP2, and four makers as TOP3
 * plus the own brand.
 */
const rows = Array.from({ length: 3 }, () => ({ enterpriseList: Array(4) })) as MarketRow[]

test.each([
  [{}, 'TOP2省占全国总销售的', 'TOP3企业加Korvel占全国销量的'],
  [{ companyName: '华东' }, '华东销量占全国总销售的', 'TOP3企业加Korvel占华东分公司销量的'],
  [
    { companyName: '华东', deptName: '浙江省区' },
    'TOP2市占浙江省区总销售的',
    'TOP3企业加Korvel占浙江省区销量的',
  ],
  [{ deptName: '浙江', cityName: '宁波市' }, '当前市占浙江省区总销售的', 'TOP3企业加Korvel占宁波市销量的'],
])('the summary lines for %o', (names, ...lines) => {
  expect([placesLine(rows, names), makersLine(rows, names)]).toEqual(lines)
  // Without rows there is nothing to sum up, and both lines stay empty.
  expect([placesLine([], names), makersLine([], names)]).toEqual(['', ''])
})

// The ending goes as a whole: "集团公司" is removed together, but before "有限公司" the word "集团" stays.
// An empty name becomes "-".
test('a company goes without its legal form', () => {
  const names = ['恒通建材集团有限公司', '城建集团公司', '老王车队', '']
  expect(names.map(shortName)).toEqual(['恒通建材集团', '城建', '老王车队', '-'])
})
