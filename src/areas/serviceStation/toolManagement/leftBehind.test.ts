/*
 * Checks that the tools of a colleague who has left turn up under his name, both in the tool list
 * and in the hand-over form. Mounting before and after the change ties the label to workStatus.
 */
import { expect, test } from 'vitest'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { seedAll } from '@server/core/database'
import { members } from '@server/core/people'
import { signInAs } from '@server/testing'
import NewHandover from './common/handover/new.vue'
import MyTools from './myTool/index.vue'

test.each([
  ['among his tools', MyTools],
  ['to hand them over', NewHandover],
])('an engineer finds those of a colleague who has left %s, under that name', async (_, view) => {
  seedAll()
  await signInAs(cast.secondEngineer)
  const former = `原使用人：${cast.engineer.name}`
  const before = await mountPage(view)
  // Without loaded rows, the missing label would prove nothing.
  await before.shows('GJ')
  expect(before.text()).not.toContain(former)
  members.update(cast.engineer.memberId, { workStatus: false })
  const page = await mountPage(view)
  await page.shows(former)
})
