import { test } from 'vitest'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { intercept, signInAs } from '@server/testing'
import Progress from './icsProcessProgress.vue'

test.each([
  ['without an answer', {}, '暂无审批记录'],
  ['that is null', { data: 'null' }, '暂无审批记录'],
  ['without a step', { data: '{"data":[]}' }, '暂无审批记录'],
  ['that can’t be read', { data: '<html>' }, '获取列表数据失败'],
])('the progress of a customer’s voice %s reads $2', async (_, answer, said) => {
  await signInAs(cast.serviceAdvisor)
  intercept(() => Response.json({ code: 200, ...answer }))
  const page = await mountPage(Progress, { workId: '1' })
  await page.shows(said)
})
