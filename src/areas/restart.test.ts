import type { VueWrapper } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { defineComponent, h, ref, type Component } from 'vue'
import { allPages } from '@/areas'
import VoucherSheet from '@/areas/serviceStation/components/VoucherSheet.vue'
import AppealPopup from '@/areas/svcdesk/appeal/components/approvePopup.vue'
import RequestPopup from '@/areas/svcdesk/components/edit-popup.vue'
import FinishPopup from '@/areas/svcdesk/reservation/components/finish-popup.vue'
import ReasonSheet from '@/kit/sheets/ReasonSheet.vue'
import type { Address } from '@/runtime/pages'
import { endApp, mountPage } from '@/testing/page'
import { cast, type Actor } from '@server/core/cast'
import { demoContractIds } from '@server/marketing/contracts/demo'
import { demoOrderId } from '@server/serviceStation/serviceOrder/cast'
import { demoSaleId } from '@server/serviceStation/terminalSales/cast'
import { signInAs } from '@server/testing'

async function lastBox(page: VueWrapper) {
  const boxes = () => page.findAll<HTMLInputElement>('textarea, input:not([readonly])')
  await vi.waitUntil(() => boxes().length)
  return boxes().at(-1)!
}

test.each<[Address, Actor, query?: Record<string, string>]>([
  ['/digitalMarketing/newClues/index', cast.salesperson],
  [
    '/marketing/crm/insurance/upload',
    cast.salesperson,
    { id: String(demoContractIds.atGate), formType: 'bd' },
  ],
  ['/marketing/crm/insurance/uploadNew2', cast.salesperson, { id: String(demoContractIds.atGate) }],
  ['/marketing/crm/managerVisit/add', cast.branchHead, { visitTime: '2026-03-10' }],
  ['/marketing/crm/rentHouse/createHouseInfo', cast.salesperson],
  ['/marketing/crm/tomorrowPlan/index', cast.salesperson],
  ['/marketing/crm/visit/lostOrders/detail', cast.salesperson, { type: 'add' }],
  ['/marketing/crm/visit/visitingDailyReports', cast.salesperson],
  ['/marketing/crm/xiansuo/add', cast.salesperson],
  ['/marketing/crm/xiansuo/close', cast.salesperson, { clueNum: '1' }],
  ['/marketing/crm/xiansuo/transfer', cast.salesperson, { clueNum: '1', transferType: '2' }],
  ['/office/trip/plan/create', cast.salesperson],
  ['/pages/task/addTask', cast.serviceAdvisor],
  ['/marketing/crm/electrification/orderProcess/serviceOrder', cast.salesperson],
  ['/marketing/crm/visit/detail/addContact', cast.salesperson, { customerId: '1', customerCate: '2' }],
  ['/gcustomer/visit/detail/add', cast.salesperson, { visitType: '2' }],
  ['/gcustomer/visit/detail/addContact', cast.salesperson, { customerId: '1', customerCate: '2' }],
  ['/pages/task/confirmCheckDate', cast.serviceAdvisor, { approveInfo: '{"imId":5}' }],
  ['/pages/task/applyChange', cast.serviceAdvisor, { projectId: '1' }],
  ['/service/zk-tour/invoice/create', cast.factoryClerk],
  ['/serviceStation/accidentCarManage/add', cast.engineer],
  ['/serviceStation/accidentCarManage/edit', cast.engineer, { id: '1' }],
  ['/serviceStation/employeeManage/workMatter/icsFilling', cast.engineer, { id: '1' }],
  ['/serviceStation/employeeManage/plan/addVisitPlan', cast.engineer],
  ['/serviceStation/remoteSupport/rateExperts', cast.engineer, { assistRecordNumber: '1' }],
  ['/serviceStation/serviceOrder/costList', cast.engineer, { id: String(demoOrderId('completed')) }],
  ['/serviceStation/terminalSales/return', cast.stationManager, { id: String(demoSaleId('paid')) }],
  ['/serviceStation/myFeedback/detail', cast.serviceAdvisor, { id: '' }],
  ['/serviceStation/activeOrder/create', cast.serviceAdvisor],
  ['/serviceStation/myFeedback/evaluate', cast.serviceAdvisor, { id: '1' }],
  ['/serviceStation/partOnline/createAddress', cast.serviceAdvisor],
  ['/serviceStation/partOnline/edit', cast.serviceAdvisor],
  [
    '/serviceStation/serviceApply/detail',
    cast.stationManager,
    { workOrderId: String(demoOrderId('rescueRepairs')) },
  ],
  ['/serviceStation/visitPlan/address', cast.serviceAdvisor],
  ['/serviceStation/toolManagement/common/handover/new', cast.stationManager],
  ['/serviceStation/toolManagement/common/scrap/new', cast.stationManager],
  ['/serviceStation/toolManagement/toolManagement/inventory/new', cast.headquarters],
  ['/serviceStation/toolManagement/toolManagement/toolConfig/new', cast.headquarters],
  ['/svcdesk/authorization/addAuthorization', cast.serviceAdvisor],
  ['/svcdesk/exclusive/order/derive', cast.serviceAdvisor],
  [
    '/marketing/marketingCompany/deliveryOperation/noDelivery',
    cast.factoryClerk,
    { vin: 'LKVTR6E40T1007114' },
  ],
])(
  'what was written at %s is there again after the phone has ended the app',
  async (address, actor, query) => {
    await signInAs(actor)
    const view = ((await allPages[address]!.view()) as { default: Component }).default
    async function openText() {
      return lastBox(await mountPage(view, query))
    }
    await (await openText()).setValue('13')
    await endApp()
    expect((await openText()).element.value).toBe('13')
  },
)

test.each<[string, Component, object]>([
  ['a bank transfer', VoucherSheet, { paymentOrderId: 1 }],
  ['a service order from the hotline', RequestPopup, { issueId: 1 }],
  ['why an order is cancelled', ReasonSheet, { title: '取消', about: 1 }],
  ['an appeal', AppealPopup, { id: 1 }],
  ['the end of a reservation', FinishPopup, { reservation: { id: 1 }, unUsual: true }],
])(
  'what was written about %s is in the sheet again, but not once that was closed',
  async (_, sheet, props) => {
    await signInAs(cast.serviceAdvisor)
    const show = ref(false)
    const view = defineComponent(() => () => h(sheet, { ...props, show: show.value }))
    async function openText() {
      show.value = false
      const page = await mountPage(view)
      show.value = true
      return lastBox(page)
    }
    await (await openText()).setValue('13')
    await endApp()
    expect((await openText()).element.value).toBe('13')
    expect((await openText()).element.value).toBe('')
  },
)
