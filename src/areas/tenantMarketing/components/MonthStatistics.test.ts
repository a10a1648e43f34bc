import { flushPromises } from '@vue/test-utils'
import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import DateSheet from '@/kit/sheets/DateSheet.vue'
import { EventBus } from '@/runtime/emitter'
import { mountPage } from '@/testing/page'
import { breakDown, intercept, signInAs } from '@server/testing'
import { tenantCast } from '@server/tenantMarketing/cast'
import MonthStatistics from './MonthStatistics.vue'

test("figures that can't be loaded are unknown, and never another month's", async () => {
  await signInAs(tenantCast.officer)
  const card = await mountPage(MonthStatistics)
  const figures = () => card.texts('.figures b')
  await expect.poll(figures).not.toContain('-')
  const known = figures()

  const recover = breakDown()
  EventBus.emit('myBenchRefresh')
  await flushPromises()
  expect(figures()).toEqual(known)
  const before = dayjs().subtract(1, 'month').format('YYYY-MM')
  card.getComponent(DateSheet).vm.$emit('confirm', before)
  await flushPromises()
  expect(figures()).toEqual(['-', '-', '-', '-'])

  recover()
  EventBus.emit('backWorkbench')
  await expect.poll(figures).not.toContain('-')
})

test("a figure that the server doesn't send is unknown, and not 0", async () => {
  await signInAs(tenantCast.officer)
  intercept(() => Response.json({ code: 200, data: { customerNum: 3, visitNum: 0 } }))
  const card = await mountPage(MonthStatistics)
  await expect.poll(() => card.texts('.figures b')).toEqual(['3', '0', '-', '-'])
})
