import { expect, test, vi } from 'vitest'
import * as phone from '@/device/phone'
import { mountPage } from '@/testing/page'
import { internationalCast } from '@server/gcustomer/cast'
import { internationalVisits } from '@server/gcustomer/visits'
import { signInAs } from '@server/testing'
import Details from './details.vue'

test("the oldest visits call with the country's code, too", async () => {
  const dial = vi.spyOn(phone, 'dial').mockImplementation(() => {})
  const { id: memberId } = await signInAs(internationalCast.representative)
  const visit = internationalVisits.visits.find(
    one => one.memberId === memberId && !one.version && one.status === 0 && Boolean(one.intervieweePhone),
  )!
  const page = await mountPage(Details, { id: String(visit.id) })
  await page.tap('呼叫')
  await expect.poll(() => dial).toHaveBeenCalledWith(expect.stringMatching(/^\+\d+ \d+$/))
  expect(page.text()).toContain(dial.mock.lastCall![0])
})
