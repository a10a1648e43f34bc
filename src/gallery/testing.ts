import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { h } from 'vue'
import { mountPage } from '@/testing/page'
import '@server/testing'
import type { Samples } from './samples'
import Stage from './Stage.vue'

const tappable = 'button, .row, [role=option], [role=tab], .van-picker-column__item'

/** Shows a state, taps what begins with the texts, and answers with the events that aren't updates. */
async function play({ component, states }: Samples, state: string, taps: string[]) {
  const page = await mountPage({ render: () => h(Stage, { component, ...states[state] }) })
  for (const text of taps) {
    const found = page.findAll(tappable).find(one => one.text().startsWith(text))
    if (!found) throw new Error(`nothing to tap begins with "${text}"`)
    await found.trigger('click')
    await flushPromises()
  }
  return page
    .findAll('[aria-label=events] li')
    .map(one => one.text())
    .filter(text => !text.startsWith('update:'))
}

/** In a state, the user taps these texts, parted by spaces; the events then begin with these texts. */
type Case = [state: string, taps: string, events: string[]]

export async function expectEvents(samples: Samples, ...[state, taps, events]: Case) {
  vi.setSystemTime(new Date(2024, 2, 5, 9, 7))
  const raised = await play(samples, state, taps.split(' ')).finally(vi.useRealTimers)
  expect(raised).toEqual(events.map(beginning => expect.stringContaining(beginning)))
}

export async function expectNoWarning(samples: Samples) {
  const warn = vi.spyOn(console, 'warn')
  for (const state of Object.keys(samples.states)) await play(samples, state, [])
  expect(warn).not.toHaveBeenCalled()
  warn.mockRestore()
}

/** Tests a component outside the kit, whose states the gallery doesn't show. */
export function testSamples(samples: Samples, cases: Case[] = []) {
  test('shows all its states without a warning', () => expectNoWarning(samples))
  for (const one of cases) test(`${one[0]}: ${one[1]}`, () => expectEvents(samples, ...one))
}
