import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import type { Component } from 'vue'
import NavSearchTabs from './nav-search-tabs/nav-search-tabs.vue'
import NavTables from './navTables/navTables.vue'
import NavTabs from './navTabs/navTabs.vue'
import StatusTabs from './nav-tabs/nav-tabs.vue'

const navArray = [
  { navIndex: 1, name: '联系人' },
  { navIndex: 3, name: '客户地址' },
  { navIndex: 4, name: '' },
  { navIndex: 5, name: '备注' },
]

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
])('tabs report %s, also when the chosen one is tapped again', async (_, tabs, props, first, reported) => {
  const strip = mount(tabs, { props: { navArray, ...props } })
  const chosen = () =>
    strip.findAll('[role=tab]').findIndex(tab => tab.attributes('aria-selected') === 'true')
  expect(chosen()).toBe(first)
  for (let taps = 0; taps < 2; taps++) await strip.findAll('[role=tab]')[3].trigger('click')
  expect(chosen()).toBe(3)
  expect(strip.emitted('fatherMethod')).toEqual([[reported], [reported]])
})

it('a position from the page counts as a tap', async () => {
  const strip = mount(NavTables, { props: { navArray } })
  await strip.setProps({ navIndex: 2 })
  await strip.setProps({ navIndex: 2 })
  expect(strip.emitted('fatherMethod')).toEqual([[2]])
  expect(strip.findAll('[role=tab]')[2].attributes('aria-selected')).toBe('true')
})

it('the panel of all tabs closes with a choice', async () => {
  const strip = mount(NavSearchTabs, { props: { navArray } })
  await strip.get('[aria-expanded]').trigger('click')
  await strip.findAll('.grid button')[0].trigger('click')
  expect(strip.find('.grid').exists()).toBe(false)
  expect(strip.emitted('fatherMethod')).toEqual([[navArray[0]]])
})
