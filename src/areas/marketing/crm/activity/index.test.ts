import { createPinia, setActivePinia } from 'pinia'
import { expect, test } from 'vitest'
import { nextTick } from 'vue'
import DateSheet from '@/kit/sheets/DateSheet.vue'
import { mountPage } from '@/testing/page'
import { timeOf } from '@/utils/dates'
import { cast } from '@server/core/cast'
import { intercept, signInAs } from '@server/testing'
import ActivityFacts from './ActivityFacts.vue'
import addActivity from './addActivity.vue'
import list from './index.vue'

test('the tabs above activities have their place before the types are there', async () => {
  setActivePinia(createPinia())
  await signInAs(cast.salesperson)
  intercept(url => (url.includes('ict') ? new Promise(() => {}) : undefined))
  expect((await mountPage(list)).findAll('[role=tab]').map(tab => tab.text())).toEqual(['全部'])
})

test('whoever looks for the end of an activity begins at its start', async () => {
  await signInAs(cast.salesperson)
  const page = await mountPage(addActivity)
  const { activity } = page.findComponent(ActivityFacts).props()
  activity.startTime = '2027-03-08 14:00'
  await nextTick()
  const sheet = page.findAllComponents(DateSheet).find(one => one.props('title') === '请选择结束时间')!
  expect(sheet.props('start')).toBe(timeOf(activity.startTime))
})
