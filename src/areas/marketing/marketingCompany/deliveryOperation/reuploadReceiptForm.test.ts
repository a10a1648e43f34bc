import { expect, test } from 'vitest'
import { endApp, mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import { selectList } from './handOver'
import ReuploadReceiptForm from './reuploadReceiptForm.vue'

test('the form that a photo of a sheet has ended opens again with its trucks, until the user leaves it', async () => {
  await signInAs(cast.headquarters)
  selectList.set([{ vin: 'LTESTVIN000000001', orderNo: 'D1', phone: '' }])
  const shown = async () => (await mountPage(ReuploadReceiptForm)).text()
  expect(await shown()).toMatch(/LTESTVIN000000001.*提交/)
  await endApp()
  expect(await shown()).toMatch(/LTESTVIN000000001.*提交/)
  expect(await shown()).toMatch(/请在“发运发车”中重新选择车辆$/)
})
