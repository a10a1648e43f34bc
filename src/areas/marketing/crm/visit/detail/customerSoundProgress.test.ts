import { expect, test } from 'vitest'
import { mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { now, nowText, setClock } from '@server/core/clock'
import { salesVisits } from '@server/marketing/salesVisits'
import { signInAs } from '@server/testing'
import Progress from './customerSoundProgress.vue'

test('a voice that is taken up meanwhile says so when its reader is back', async () => {
  const { id: memberId } = await signInAs(cast.salesperson)
  const { id } = salesVisits.visits.find(one => one.memberId === memberId && Boolean(one.soundTime))!
  salesVisits.visits.update(id, { soundTime: nowText() })
  const page = await mountPage(Progress, { id: String(id) })
  await page.shows('提交客户声音')
  expect(page.text()).not.toContain('客服受理')
  setClock(now() + 3 * 3_600_000)
  await switchApps()
  await page.shows('客服受理')
})
