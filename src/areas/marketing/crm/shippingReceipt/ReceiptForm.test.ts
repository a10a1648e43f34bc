import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { h } from 'vue'
import {
  authenticationStatuses,
  deliveTypes,
  queryReceiptList,
  queryServiceEngineerList,
  receiptStatuses,
  signerCategories,
} from '@/api/marketing/shippingReceipt'
import { endApp, mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { contracts } from '@server/marketing/contracts/contracts'
import { salesMarket } from '@server/marketing/salesCustomers'
import { intercept, signInAs } from '@server/testing'
import SelectServiceEngineerPopup from './components/selectServiceEngineerPopup.vue'
import Create from './create.vue'
import { signedShipment } from './receipts'
import ReceiptForm from './ReceiptForm.vue'

test('a signer who was chosen before the phone ended the app is there again', async () => {
  await signInAs(cast.salesperson)
  const receiptStatus = receiptStatuses.waiting
  const { list } = await queryReceiptList({ receiptStatus, pageNum: 1, pageSize: 9 })
  const open = async () => {
    const page = await mountPage(() => h(ReceiptForm, { shipment: list[0] }))
    await page.shows('签署方信息')
    return page
  }
  const page = await open()
  const wheel = page.getComponent({ name: 'PickSheet' })
  const [signer] = wheel.props('items')
  wheel.vm.$emit('confirm', signer)
  await flushPromises()
  expect(page.text()).toContain(signer.individualName)
  await endApp()
  expect((await open()).text()).toContain(signer.individualName)
})

test('the form that a photo for a receipt has ended opens again, until the user leaves it', async () => {
  await signInAs(cast.salesperson)
  const { list } = await queryReceiptList({ receiptStatus: receiptStatuses.waiting, pageNum: 1, pageSize: 9 })
  const shows = async (text: string) => {
    const page = await mountPage(Create)
    await page.shows(text)
    return page
  }
  signedShipment.set(list[0])
  await shows('签收信息')
  await endApp()
  await shows('签收信息')
  history.replaceState(null, '') // as on another page
  await shows('请从“待签收”选择')
})

test('whoever has entered the missing signer meanwhile finds him on the receipt', async () => {
  await signInAs(cast.salesperson)
  const { list } = await queryReceiptList({ receiptStatus: receiptStatuses.waiting, pageNum: 1, pageSize: 9 })
  const { customerId } = contracts.get(list[0].contractId)!
  salesMarket.customers.update(customerId, { contactInfos: [] })
  const page = await mountPage(() => h(ReceiptForm, { shipment: list[0] }))
  await page.shows('----')
  salesMarket.customers.update(customerId, {
    contactInfos: [{ id: 1, name: '章经理', phone: '13800000001' }],
  })
  await switchApps()
  await page.shows('章经理')
})

test('a receipt has its trucks as shipped, and the only candidate of a party signs, also for a person', async () => {
  await signInAs(cast.salesperson)
  const { list } = await queryReceiptList({ receiptStatus: receiptStatuses.waiting, pageNum: 1, pageSize: 9 })
  const signer = { individualId: 1, individualName: '章经理' }
  const { certified: authenticationStatus } = authenticationStatuses
  const person = {
    customerCategory: signerCategories.person,
    authenticationStatus,
    signerCandidates: [signer],
  }
  const sent = vi.fn()
  intercept((url, { body }) => {
    if (url.includes('getReceiptSignerParty')) return Response.json({ code: 0, data: [person] })
    if (!url.includes('createReceipt')) return
    sent(JSON.parse(String(body)))
    return Response.json({ code: 0 })
  })
  const receiptVinDTOS = list[0].receiptVinDTOS!.map((one, index) => ({ ...one, orderId: index }))
  const shipment = {
    ...list[0],
    receiptVinDTOS,
    deliveType: deliveTypes.fetched,
    actualReceiptDate: '2026-12-16 08:00:00',
  }
  const page = await mountPage(() => h(ReceiptForm, { shipment }))
  await page.shows('----')
  await page.tap('提交')
  const contractSignatureRecordDTOList = [expect.objectContaining({ signer })]
  await expect
    .poll(() => sent)
    .toHaveBeenCalledWith(expect.objectContaining({ receiptVinDTOS, contractSignatureRecordDTOList }))
})

test('an engineer who was sought before the list came is found in it', async () => {
  await signInAs(cast.salesperson)
  const { data } = await queryServiceEngineerList({ pageNum: 1, pageSize: 9 })
  const [, { name }] = data.list
  let answer = () => {}
  intercept(async url => {
    if (url.includes('ServiceEngineerList')) await new Promise<void>(resolve => (answer = resolve))
  })
  const page = await mountPage(() => h(SelectServiceEngineerPopup, { show: true }))
  await page.get('input').setValue(name)
  answer()
  await page.shows(`${name}(`)
  expect(page.findAll('[role=option]')).toHaveLength(1)
})

test('a tap marks one engineer, whom the form gets', async () => {
  await signInAs(cast.salesperson)
  const { data } = await queryServiceEngineerList({ pageNum: 1, pageSize: 9 })
  const onOnSelect = vi.fn()
  const page = await mountPage(() => h(SelectServiceEngineerPopup, { show: true, onOnSelect }))
  await page.shows(data.list[0].name)
  await page.get('[role=option]').trigger('click')
  expect(page.findAll('[aria-selected=true]')).toHaveLength(1)
  await page.tap('完成')
  expect(onOnSelect).toHaveBeenCalledWith(data.list[0])
})

test('of two parties in one role, each has a signer of its own', async () => {
  await signInAs(cast.salesperson)
  const { list } = await queryReceiptList({ receiptStatus: receiptStatuses.waiting, pageNum: 1, pageSize: 9 })
  const signerCandidates = ['章经理', '王经理'].map((individualName, individualId) => ({
    individualId,
    individualName,
  }))
  const data = ['甲公司', '乙公司'].map(signPartyName => ({
    signPartyName,
    signerCandidates,
    contractRole: 1,
    customerCategory: signerCategories.company,
  }))
  intercept(url => (url.includes('getReceiptSignerParty') ? Response.json({ code: 0, data }) : undefined))
  const page = await mountPage(() => h(ReceiptForm, { shipment: list[0] }))
  await page.shows('乙公司')
  const [first, second] = page.findAllComponents({ name: 'PickSheet' })
  first.vm.$emit('confirm', signerCandidates[0])
  await flushPromises()
  expect([first.props('chosen'), second.props('chosen')]).toEqual(['章经理', undefined])
})
