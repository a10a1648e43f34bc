/*
 * Checks how the label page keeps the user's choice in the stored customerExistenceIdArr. Each
 * test signs in, stores the labels that the page starts from before mounting it, and reads the
 * same entry back after the taps, so that entry is both input and result.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import type { Label } from '@/api/customerBook'
import { endStored, storage } from '@/device/storage'
import { endApp, mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { labelGroups } from '@server/marketing/dictionaries'
import { signInAs } from '@server/testing'
import SelectLabel from './index.vue'

test('leaves every change of the choice for the opener, in the order of choosing', async () => {
  await signInAs(cast.salesperson)
  const old = { labelId: 1, labelName: '旧标签' }
  storage.set('customerExistenceIdArr', [old])
  const page = await mountPage(SelectLabel, { type: 'customer' })
  await flushPromises()
  const names = () => storage.get('customerExistenceIdArr').map((one: Label) => one.labelName)
  const tap = async (name: string) => {
    // An aria-label counts before the visible text, and of several buttons with the same name the
    // last one is tapped.
    const found = page
      .findAll('button')
      .findLast(one => (one.attributes('aria-label') ?? one.text()) === name)
    await found!.trigger('click')
  }
  await tap('短倒')
  await tap('已试驾')
  expect(names()).toEqual(['旧标签', '短倒', '已试驾'])
  // The first of these two taps takes 短倒 out and the second adds it at the end, which is why it
  // stands behind 已试驾 once the old label is deleted.
  await tap('短倒')
  await tap('短倒')
  await tap('删除旧标签')
  expect(names()).toEqual(['已试驾', '短倒'])
})

test('keeps the present labels when the app starts again on the page', async () => {
  await signInAs(cast.salesperson)
  storage.set('customerExistenceIdArr', [{ labelId: 1, labelName: '旧标签' }])
  await mountPage(SelectLabel, { type: 'customer' })
  // The labels are not stored again before the second mount, so they have to outlive both the end
  // of the app and the 'restart' ending of the storage.
  await endApp()
  endStored('restart')
  const page = await mountPage(SelectLabel, { type: 'customer' })
  await page.tap('短倒')
  const names = storage.get('customerExistenceIdArr').map((one: Label) => one.labelName)
  expect(names).toEqual(['旧标签', '短倒'])
})

test('marks a present label whose id comes as a text, and takes it back with a tap', async () => {
  await signInAs(cast.salesperson)
  const [label] = labelGroups[0].childLabel
  // With the id stored as a text, a strict comparison with a numeric id would leave the label
  // unmarked, and the pressed button looked up below would not be found.
  storage.set('customerExistenceIdArr', [{ ...label, labelId: String(label.labelId) }])
  const page = await mountPage(SelectLabel, { type: 'customer' })
  await flushPromises()
  await page.get('[aria-pressed=true]').trigger('click')
  expect(storage.get('customerExistenceIdArr')).toEqual([])
})
