/*
 * Checks which tabs a customer's category shows, in which order they are validated and what the
 * host passes to them. The real panes are replaced by small ones that note their name in `checked`
 * when validated and refuse if it is in `refusals`. `mountTabs` mounts the tabs on reactive
 * params, so a test can change the category afterwards.
 */
import { expect, test } from 'vitest'
import { defineComponent, h, nextTick, reactive, ref } from 'vue'
import { mountPage } from '@/testing/page'
import CustomerTabs from './CustomerTabs.vue'
import { emptyForm } from '@/features/customerBook/customerForm'
import type { Tabs } from '@/features/customerBook/market'

const checked: string[] = []
/**
 * Shared by the tests of this file. `mountTabs` empties `checked` but not `refusals`, so a name
 * added here keeps refusing until it is deleted.
 */
const refusals = new Set<string>()

/**
 * Only `params` and `note` are declared. Vue would put any other input on the root element as an
 * attribute, which is how a test below sees that `secret` isn't passed on.
 */
const pane = (name: string) =>
  defineComponent({
    props: ['params', 'note'],
    setup(props, { expose }) {
      const typed = ref('')
      expose({
        validate: () => (checked.push(name), !refusals.has(name)),
        queryFleetList: (fleets: unknown[]) => (typed.value = `${fleets.length} fleets`),
      })
      return () => h('input', { value: typed.value || props.note, name })
    },
  })

const panes = Object.fromEntries(['contacts', 'fleets', 'cars', 'address'].map(name => [name, pane(name)]))
/**
 * Two tabs share `navIndex` 2 and are told apart by category, and a tab without `categories` is
 * shown for each. The order in `checked` differs from that of the list on purpose: the tests
 * depend on it.
 */
const tabs: Tabs = {
  list: [
    { navIndex: 1, name: '联系人', pane: 'contacts' },
    { navIndex: 2, name: '下属车队', pane: 'fleets', categories: ['1'] },
    { navIndex: 2, name: '已有车辆', pane: 'cars', categories: ['2', '3'] },
    { navIndex: 3, name: '客户地址', pane: 'address', categories: ['1', '2'] },
  ],
  checked: ['cars', 'contacts', 'fleets'],
}

async function mountTabs(customerCate: string, query?: Record<string, string>) {
  const params = reactive({ ...emptyForm('edit').params, customerCate })
  const host = ref<any>()
  const inputs = { note: '备注', secret: 'x' }
  const page = await mountPage(
    { render: () => h(CustomerTabs, { ref: host, tabs, panes, params, inputs }) },
    query,
  )
  const names = () => page.texts('[role=tab]')
  const chosen = () => page.get('[role=tab][aria-selected=true]').text()
  checked.length = 0
  return { page, params, host, names, chosen }
}

test('shows the tabs of the category, also when it changes', async () => {
  const { page, params, names, chosen } = await mountTabs('2')
  expect(names()).toEqual(['联系人', '已有车辆', '客户地址'])
  await page.findAll('[role=tab]')[2].trigger('click')
  expect(chosen()).toBe('客户地址')
  params.customerCate = '3'
  await nextTick()
  expect(names()).toEqual(['联系人', '已有车辆'])
  // Category 3 has no address tab, so the choice falls back to the first one.
  expect(chosen()).toBe('联系人')
})

test('checks in the given order until a tab refuses, also those that were never built, and opens that one', async () => {
  const { page, host } = await mountTabs('2')
  // Only the chosen tab is built at first, yet `cars` has to be validated before it. `fleets` is
  // skipped, since category 2 doesn't show it.
  expect(page.findAll('input').map(input => input.attributes('name'))).toEqual(['contacts'])
  expect(await host.value.validate()).toBe(true)
  expect(checked).toEqual(['cars', 'contacts'])

  const scene = await mountTabs('1')
  refusals.add('contacts')
  expect(await scene.host.value.validate()).toBe(false)
  // The refusal of `contacts` ends the round, so `fleets` isn't asked.
  expect(checked).toEqual(['contacts'])
  refusals.delete('contacts')
  refusals.add('fleets')
  expect(await scene.host.value.validate()).toBe(false)
  await nextTick()
  expect(scene.chosen()).toBe('下属车队')
})

test('starts on the second tab after a message, and hands on what the page got', async () => {
  const { page, host, chosen } = await mountTabs('1', { from: 'msg' })
  expect(chosen()).toBe('下属车队')
  expect(page.get('[name=fleets]').attributes('value')).toBe('备注')
  expect(page.get('[name=fleets]').attributes('secret')).toBeUndefined()
  // The host passes the call on to the fleets' pane, whose input then shows the number of fleets
  // instead of the note.
  await host.value.queryFleetList([{ id: 1 }])
  await nextTick()
  expect(page.get('[name=fleets]').attributes('value')).toBe('1 fleets')
})
