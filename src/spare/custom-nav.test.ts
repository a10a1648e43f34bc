/*
 * Gives the bar several back listeners at once and checks that a tap calls just one, in the order
 * backAction, onBack, onLeftClick.
 */
import { expect, it } from 'vitest'
import { h } from 'vue'
import { mountPage } from '@/testing/page'
import CustomNav from './custom-nav.vue'

it.each([
  [['backAction', 'onBack', 'onLeftClick'], 'backAction'],
  [['onBack', 'onLeftClick'], 'onBack'],
  [['onLeftClick'], 'onLeftClick'],
])('of the ways back %j only the first is taken', async (given, taken) => {
  const called: string[] = []
  // Each listener records its own name, so a second call would lengthen the list.
  const listeners = Object.fromEntries(given.map(name => [name, () => called.push(name)]))
  const nav = await mountPage({ render: () => h(CustomNav, listeners) })
  await nav.get('.left').trigger('click')
  expect(called).toEqual([taken])
})
