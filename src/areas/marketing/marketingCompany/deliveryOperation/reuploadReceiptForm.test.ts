/*
 * Checks the two handovers around new sign-off sheets: `selectList`, which brings the chosen
 * trucks to the form, and `sentTrucks`, which tells the list whose ticks to take away. Both are
 * set before the page is to react to them.
 */
import { expect, test } from 'vitest'
import { endApp, mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import { sentTrucks } from '@/areas/marketing/marketingCompany/components/sentTrucks'
import { selectList } from './handOver'
import Trucks from './index.vue'
import ReuploadReceiptForm from './reuploadReceiptForm.vue'

test('the form that a photo of a sheet has ended opens again with its trucks, until the user leaves it', async () => {
  await signInAs(cast.headquarters)
  selectList.set([{ vin: 'LTESTVIN000000001', orderNo: 'D1', phone: '' }])
  const shown = async () => (await mountPage(ReuploadReceiptForm)).text()
  expect(await shown()).toMatch(/LTESTVIN000000001.*提交/)
  await endApp()
  expect(await shown()).toMatch(/LTESTVIN000000001.*提交/)
  // The trucks were found after a restart because the history entry still had its state. With that
  // gone, the form asks for a new selection.
  history.replaceState(null, '') // as on another page
  expect(await shown()).toMatch(/请在“发运发车”中重新选择车辆$/)
})

test('sheets that arrive late untick only their own trucks', async () => {
  await signInAs(cast.factoryClerk)
  const page = await mountPage(Trucks)
  const boxes = () => page.findAll('[role=checkbox]')
  for (const place of [0, 1]) await boxes()[place].trigger('click')
  // The first heading is the VIN of the first truck, so the second keeps its tick.
  sentTrucks.set([page.get('h2').text()])
  await switchApps()
  expect(
    boxes()
      .map(box => box.attributes('aria-checked'))
      .slice(0, 3),
  ).toEqual(['false', 'true', 'false'])
})
