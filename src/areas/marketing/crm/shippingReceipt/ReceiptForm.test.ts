import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { h } from 'vue'
import { queryReceiptList, receiptStatuses } from '@/api/marketing/shippingReceipt'
import { endApp, mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import ReceiptForm from './ReceiptForm.vue'

test('a signer who was chosen before the phone ended the app is there again', async () => {
  await signInAs(cast.salesperson)
  const receiptStatus = receiptStatuses.waiting
  const { list } = await queryReceiptList({ receiptStatus, pageNum: 1, pageSize: 9 })
  const open = async () => {
    const page = await mountPage(() => h(ReceiptForm, { shipment: list[0] }))
    await vi.waitFor(() => expect(page.text()).toContain('签署方信息'))
    return page
  }
  const page = await open()
  const wheel = page.getComponent({ name: 'WheelSheet' })
  const [signer] = wheel.props('items')
  wheel.vm.$emit('confirm', [signer])
  await flushPromises()
  expect(page.text()).toContain(signer.individualName)
  await endApp()
  expect((await open()).text()).toContain(signer.individualName)
})
