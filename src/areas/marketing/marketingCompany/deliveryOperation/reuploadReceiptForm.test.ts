import { expect, test } from 'vitest'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import { selectList } from './handOver'
import ReuploadReceiptForm from './reuploadReceiptForm.vue'

test('a form whose trucks went with a restart says where to choose them', async () => {
  await signInAs(cast.headquarters)
  selectList.set([{ vin: 'LTESTVIN000000001', orderNo: 'D1', phone: '' }])
  const filled = await mountPage(ReuploadReceiptForm)
  expect(filled.text()).toMatch(/LTESTVIN000000001.*提交/)
  const restarted = await mountPage(ReuploadReceiptForm)
  expect(restarted.text()).toMatch(/请在“发运发车”中重新选择车辆$/)
})
