import { expect, test } from 'vitest'
import type { Component } from 'vue'
import { clueStatuses } from '@/api/marketing/regionalLeadPool'
import { queryReceiptList, queryServiceEngineerList, receiptStatuses } from '@/api/marketing/shippingReceipt'
import { allPages } from '@/areas'
import type { Address } from '@/runtime/pages'
import { pressBack } from '@/runtime/stack'
import { mountPage, type Page } from '@/testing/page'
import { keptByPage } from '@/utils/results'
import { cast } from '@server/core/cast'
import { today } from '@server/core/clock'
import { demoPhoto } from '@server/core/files'
import { contracts } from '@server/marketing/contracts/contracts'
import { demoContractIds } from '@server/marketing/contracts/demo'
import { ordersOf } from '@server/marketing/contracts/orders'
import { regionalLeads } from '@server/marketing/leads/leads'
import { beidouRecords } from '@server/marketing/lostOrders/beidou'
import { salesMarket } from '@server/marketing/salesCustomers'
import { allAnswered, signInAs } from '@server/testing'

const root = '/marketing/crm'
const paging = { pageNum: 1, pageSize: 9 }
const { memberId } = cast.secondSalesperson
const passOn = (contractId: number) =>
  salesMarket.customers.update(contracts.get(contractId)!.customerId, { accountId: memberId })

interface Form {
  address: Address
  query?: Record<string, string>
  /** What a text alone leaves open. */
  fill?: (page: Page) => unknown
  taps: string[]
  /** A colleague gets its record. */
  pass: () => unknown
}

const forms: Record<string, () => Form | Promise<Form>> = {
  'a stock plan'() {
    const { toPlan: id } = demoContractIds
    const { contractNumber } = contracts.get(id)!
    const query = { contractNumber, orderNos: ordersOf({ id })[3].orderNo }
    return {
      address: `${root}/salesContract/customerOrderSchedule`,
      query,
      taps: ['提交'],
      pass: () => passOn(id),
    }
  },
  async 'a receipt'() {
    const { list } = await queryReceiptList({ receiptStatus: receiptStatuses.waiting, ...paging })
    keptByPage('shipment', { ...list[0], actualReceiptDate: today() })
    const { data: engineers } = await queryServiceEngineerList(paging)
    function fill(page: Page) {
      page.getComponent({ name: 'selectServiceEngineerPopup' }).vm.$emit('onSelect', engineers.list[0])
      const signers = page.getComponent({ name: 'PickSheet' })
      signers.vm.$emit('confirm', signers.props('items')[0])
    }
    const pass = () => passOn(list[0].contractId)
    return { address: `${root}/shippingReceipt/create`, fill, taps: ['提交', '我知道了'], pass }
  },
  'the customer whom a lead becomes'() {
    const { id, number, name, phone } = regionalLeads.find(
      one => one.memberId === cast.salesperson.memberId && one.status === clueStatuses.followed,
    )!
    async function fill(page: Page) {
      const { form, address } = page.getComponent({ name: 'NewCustomer' }).props('customer')
      Object.assign(form, {
        sourceName: '自主开发',
        sceneTypeName: '港口',
        typeName: 'P类',
        electricityStock: 0,
      })
      Object.assign(address.value, { provinceName: '浙江省', address: '明州路8号' })
      form.params.contactInfos[0].sex = '男'
      await page.tab('备注').trigger('click')
    }
    return {
      address: `${root}/client/createCustom`,
      query: { customerCate: '3', clueNum: number, clueName: name, cluePhone: phone },
      fill,
      taps: ['保存'],
      pass: () => regionalLeads.update(id, { memberId }),
    }
  },
  'a registration'() {
    const { onTheRoad: id } = demoContractIds
    async function fill(page: Page) {
      await page.tap('全部不办理运营证')
      await page.get('textarea').setValue('自用')
      for (const { vin: truckVin } of ordersOf({ id })) {
        const { card } = page.findAllComponents({ name: 'TruckFields' }).at(-1)!.props()
        Object.assign(card, { truckVin, driverAttachments: [{ url: demoPhoto('行驶证') }] })
        if (truckVin !== ordersOf({ id }).at(-1)!.vin) await page.tap('新增北斗数据登记')
      }
    }
    return {
      address: `${root}/insurance/uploadNew2`,
      query: { id: String(id) },
      fill,
      taps: ['提交审批'],
      pass: () => passOn(id),
    }
  },
  'the proof for a lost order'() {
    const record = beidouRecords.find(one => one.memberId === cast.salesperson.memberId && !one.status)!
    const { id, beidouId, enterDate, total } = record
    return {
      address: `${root}/visit/lostOrders/association`,
      query: { id: String(id), beidouId, enterDate, quantity: String(total) },
      fill: page => page.tap('关联'),
      taps: ['关联'],
      pass: () => beidouRecords.update(id, { memberId }),
    }
  },
}

test.each(Object.keys(forms))(
  '%s that a colleague has got meanwhile says so, and is left without a question',
  async name => {
    await signInAs(cast.salesperson)
    const { address, query, fill, taps, pass } = await forms[name]()
    const page = await mountPage(((await allPages[address]!.view()) as { default: Component }).default, query)
    await allAnswered()
    await fill?.(page)
    await page.get('textarea').setValue('客户月底要车，请尽快安排')
    pass()
    for (const text of taps) await page.tap(text)
    await page.shows('已提交或已结束，不能再修改')
    expect(pressBack()).toBe(false)
  },
)
