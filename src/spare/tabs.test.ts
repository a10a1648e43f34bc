import { expect, it } from 'vitest'
import { h, reactive, type Component } from 'vue'
import { pressBack } from '@/runtime/stack'
import { mountPage } from '@/testing/page'
import NavSearchTabs from './nav-search-tabs.vue'
import NavTables from './navTables.vue'
import NavTabs from '@/kit/presets/bars/navTabs.vue'
import StatusTabs from './nav-tabs.vue'

const navArray = [
  { navIndex: 1, name: '联系人' },
  { navIndex: 3, name: '客户地址' },
  { navIndex: 4, name: '' },
  { navIndex: 5, name: '备注' },
]

async function mountTabs(tabs: Component, props: object = {}) {
  const given = reactive<Record<string, unknown>>({ navArray, ...props })
  const reported: unknown[] = []
  const onFatherMethod = (choice: unknown) => reported.push(choice)
  const page = await mountPage({ render: () => h(tabs, { ...given, onFatherMethod }) })
  const all = () => page.findAll('[role=tab]')
  return {
    page,
    given,
    reported,
    chosen: () => all().findIndex(tab => tab.attributes('aria-selected') === 'true'),
    tap: (index: number) => all()[index].trigger('click'),
  }
}

it.each<[what: string, tabs: Component, props: object, first: number, reported: unknown]>([
  ['the item', StatusTabs, {}, 0, navArray[3]],
  ['the item, from the third tab on', NavSearchTabs, {}, 2, navArray[3]],
  ['the item, from no tab when there are fewer', NavSearchTabs, { changeTabIndex: 9 }, -1, navArray[3]],
  ['the position', NavTables, { navIndex: 2 }, 0, 3],
  [
    'the position in one of several strips',
    NavTables,
    { tablesIndex: 0 },
    0,
    { tablesIndex: 0, navIndex: 3 },
  ],
  ["the tab's own number", NavTabs, { navIndex: 3 }, 1, 5],
  [
    "the tab's own number in one of several strips",
    NavTabs,
    { tablesIndex: 2 },
    0,
    { tablesIndex: 2, navIndex: 5 },
  ],
])('tabs report %s, also when the chosen one is tapped again', async (_, tabs, props, first, choice) => {
  const { chosen, tap, reported } = await mountTabs(tabs, props)
  expect(chosen()).toBe(first)
  for (let taps = 0; taps < 2; taps++) await tap(3)
  expect(chosen()).toBe(3)
  expect(reported).toEqual([choice, choice])
})

it('a position from the page counts as a tap', async () => {
  const { page, given, chosen, reported } = await mountTabs(NavTables)
  given.navIndex = 2
  await page.vm.$nextTick()
  expect([chosen(), reported]).toEqual([2, [2]])
})

it('the panel of all tabs closes with a choice, and with the back key', async () => {
  const { page, reported } = await mountTabs(NavSearchTabs)
  const panel = () => page.find('.grid')
  await page.get('[aria-expanded]').trigger('click')
  await panel().get('button').trigger('click')
  expect(panel().exists()).toBe(false)
  await page.get('[aria-expanded]').trigger('click')
  expect(pressBack()).toBe(true)
  await page.vm.$nextTick()
  expect(panel().exists()).toBe(false)
  expect(reported).toEqual([navArray[0]])
})
