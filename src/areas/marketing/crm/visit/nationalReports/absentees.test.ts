import { expect, test, vi } from 'vitest'
import { mountPage } from '@/testing/page'
import { salesCast } from '@server/marketing/cast'
import { intercept, signInAs } from '@server/testing'
import Absentees from './absentees.vue'

test('somebody who is missing for another reason is told neither as absent nor as on leave', async () => {
  await signInAs(salesCast.administrator)
  const data = ['陈立', '李娜', '周宁'].map((accountName, type) => ({ accountName, type }))
  intercept(url => (url.includes('querySkipOffList') ? Response.json({ code: 200, data }) : undefined))
  const page = await mountPage(Absentees)
  await vi.waitUntil(() => page.text().includes('旷工人员（1人）'))
  expect(page.text()).toContain('请假人员（1人）')
  expect(page.text()).not.toContain('周宁')
})
