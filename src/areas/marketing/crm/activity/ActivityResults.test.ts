import { expect, test } from 'vitest'
import { defineComponent, h, reactive } from 'vue'
import type { ActivityRecord } from '@/api/marketing/activity'
import { results } from '@/features/customerBook/results'
import { mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import ActivityResults from './ActivityResults.vue'

test('a chosen customer lands in its own row, though one above it has gone meanwhile', async () => {
  await signInAs(cast.salesperson)
  const rowOf = (id: number) => ({ id, customerId: '', customerName: '' })
  const activity = reactive({ activityResults: [1, 2, 3].map(rowOf) } as unknown as ActivityRecord)
  const page = await mountPage(defineComponent(() => () => h(ActivityResults, { activity, disabled: false })))
  await page
    .findAll('.row')
    .filter(one => one.text().includes('请选择客户'))[1]
    .trigger('click')
  activity.activityResults.shift()
  results.activeData.set({ id: 7, name: '恒远物流', activeIndex: 1 })
  await switchApps()
  await expect.poll(() => activity.activityResults.map(one => one.customerName)).toEqual(['恒远物流', ''])
})

test('a wrong number of trucks is marked at its own customer', async () => {
  await signInAs(cast.salesperson)
  const rowOf = (buyNum: string) => ({
    customerId: 7,
    customerName: '恒远物流',
    predictBuyCarId: 'KT6',
    buyNum,
  })
  const activity = reactive({ activityResults: ['5', '1.5'].map(rowOf) } as unknown as ActivityRecord)
  const page = await mountPage(defineComponent(() => () => h(ActivityResults, { activity, disabled: false })))
  await page.tap('新增客户信息')
  await expect
    .poll(() => page.get('[data-wrong]').element.closest('.card')!.textContent)
    .toContain('客户信息2')
})
