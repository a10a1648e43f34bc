/*
 * Checks that what a user enters is there again after the phone has ended the app, and gone once
 * the page or sheet was left. For pages, enteredBy makes one test of each table row: it signs the
 * user in, opens the page, taps its way to the field, fills it, ends the app and compares the
 * field's content over the next openings. Small functions beside the tables find the records that
 * the pages open with. The last test does the same for sheets, mounted on their own and closed
 * through their show property.
 */
import { flushPromises, type DOMWrapper } from '@vue/test-utils'
import { mapValues } from 'es-toolkit'
import { expect, test, vi } from 'vitest'
import { defineComponent, h, ref, type Component } from 'vue'
import { demoCustomerId } from '@/api/earlierCustomers'
import { changeTypes, planStatuses } from '@/api/monthPlans'
import { contactStates } from '@/api/svcdesk/exclusive'
import { allPages } from '@/areas'
import VoucherSheet from '@/areas/serviceStation/components/VoucherSheet.vue'
import AppealPopup from '@/areas/svcdesk/appeal/components/approvePopup.vue'
import RequestPopup from '@/areas/svcdesk/components/edit-popup.vue'
import FinishPopup from '@/areas/svcdesk/reservation/components/finish-popup.vue'
import PhotoGrid from '@/kit/media/PhotoGrid.vue'
import { handOver } from '@/kit/page/handOver'
import ReasonSheet from '@/kit/sheets/ReasonSheet.vue'
import type { Address } from '@/runtime/pages'
import { endApp, mountPage, type Page } from '@/testing/page'
import { cast, type Actor } from '@server/core/cast'
import { stateOf } from '@server/digitalMarketing/lead'
import { leads } from '@server/digitalMarketing/records'
import { internationalCast } from '@server/gcustomer/cast'
import { demoContractIds } from '@server/marketing/contracts/demo'
import { saleOrders } from '@server/marketing/contracts/orders'
import { salesMarket } from '@server/marketing/salesCustomers'
import { salesVisits } from '@server/marketing/salesVisits'
import { bodies } from '@server/marketing/truckBodies/records'
import { tripMatters } from '@server/office/trip/records'
import { demoBorrowId } from '@server/serviceStation/borrowOrder/cast'
import { matters } from '@server/serviceStation/employeeManage/records'
import { demoOrderId } from '@server/serviceStation/serviceOrder/cast'
import { demoSaleId } from '@server/serviceStation/terminalSales/cast'
import { returnVisits } from '@server/svcdesk/contacts'
import { workOrders } from '@server/svcdesk/workOrders'
import { tenantCast } from '@server/tenantMarketing/cast'
import { tenantVisits } from '@server/tenantMarketing/visits'
import { signInAs } from '@server/testing'

/**
 * Numbers are allowed for short tables only; open turns each value into a string, as a page's
 * address would carry it.
 */
type Query = Record<string, string | number>
/** A page's query, or a function that returns the query or hands the page its record. */
type Opening = Query | (() => Query | void)

/** The part of a page with this label or hint. */
const fieldOf = (page: Page, name: string) =>
  page
    .findAll('.row, .photo-grid, .text-input, [role=radiogroup]')
    .find(
      one =>
        one.text().startsWith(name) || one.find(`[placeholder^="${name}"], [aria-label^="${name}"]`).exists(),
    )

/**
 * Adds to the visible text what text() leaves out: the values of boxes and whether answers are
 * ticked. An image has neither and adds undefined, so a new photo still shows, as an array that is
 * longer by one.
 */
const contentOf = (field: DOMWrapper<Element>) => [
  field.text(),
  ...field
    .findAll<HTMLInputElement>('textarea, input, img, [aria-checked]')
    .map(one => one.element.value || one.attributes('aria-checked')),
]

/** Types a text, adds a photo, or chooses the last answer, for which the field may open a sheet. */
async function fill(page: Page, field: DOMWrapper<Element>) {
  // A text box comes first, and only the first one in the field is filled. The text 13 is also a
  // number, so it suits fields for quantities as well as those for words.
  const [box] = field.findAll('textarea, input')
  if (box) return box.setValue('13')
  // Compares root elements, since a page can hold several grids. The photo is pushed into the very
  // array that the page passed in, so no camera or file choice has to be played through.
  const grid = page.findAllComponents(PhotoGrid).find(one => one.element === field.element)
  if (grid) return grid.props('photos')!.push({ url: '/photo.png' })
  const answers = field.findAll('[role=radio]')
  // A field without answers of its own is taken for a row that opens a sheet, whose options then
  // stand outside the field.
  if (!answers.length) await field.trigger('click')
  // The options are searched again on each try, because the sheet may take a moment to appear.
  // Answers inside the field were found before and win over them.
  const last = await vi.waitUntil(() => answers.at(-1) ?? page.findAll('[role=option]').at(-1))
  await last.trigger('click')
}

async function tap(page: Page, text: string) {
  // Takes the last match in the document, so that an entry repeated further down, as in a dialog,
  // wins over an earlier one. The label counts only where there is no text. The start has to
  // match: 分配 does not find 批量分配.
  const find = () =>
    page
      .findAll('button, article, .row, [role=tab], [role=option], [role=switch]')
      .findLast(one => (one.text() || one.attributes('aria-label'))?.startsWith(text))
  await (await vi.waitUntil(find)).trigger('click')
  await flushPromises()
}

/**
 * The fields that somebody fills in, each with its page. Before the field's label or hint stands what has to be tapped until
 * it shows: `编辑 > 意向数量`. What is entered for one record must not show on `another`.
 */
const enteredBy = (user: Actor, rows: [page: Address, field: string, Opening?, another?: Opening][]) =>
  test.each(rows)(
    '%s still has what was entered under "%s" when the phone has ended the app, until the page is left',
    async (address, path, own = {}, another) => {
      await signInAs(user)
      const view = ((await allPages[address]!.view()) as { default: Component }).default
      // The last part is the field, those before it are taps: 编辑 > 意向数量 leaves 编辑 in way and 意向数量
      // in name.
      const way = path.split(' > ')
      const name = way.pop()!
      async function open(opening = own) {
        // A function runs at each opening, and only after the sign-in. A record that it hands over
        // is thus handed over afresh every time, even if an earlier page has already taken it.
        const query = typeof opening === 'function' ? opening() : opening
        const page = await mountPage(view, mapValues(query ?? {}, String))
        // Looks for the field before each tap and stops tapping once it shows. A page that comes
        // back with its sheet already open is therefore not tapped again, which could close the
        // sheet or switch something back.
        for (const text of way) if (!fieldOf(page, name)) await tap(page, text)
        const field = await vi.waitUntil(() => fieldOf(page, name))
        await flushPromises()
        // Finds the field anew at each call, since drawing the page again may have replaced the
        // element that was found first.
        return { page, field, content: () => contentOf(fieldOf(page, name)!) }
      }
      const { page, field, content } = await open()
      // Must be read before filling: it is what the field has to return to at the end.
      const before = content()
      await fill(page, field)
      await flushPromises()
      const entered = content()
      // If filling had changed nothing, the comparisons below would prove nothing.
      expect(entered).not.toEqual(before)
      await endApp()
      // The other record is opened first, while the entry is still kept. It must neither show the
      // entry nor use it up, as the next line still expects it for the first record.
      if (another) expect((await open(another)).content()).not.toEqual(entered)
      // The page is opened once and only its content is polled, so the wait does not itself leave
      // the page.
      await expect.poll((await open()).content).toEqual(entered)
      // The same opening again, but without endApp in between: the page before counts as left, so
      // the field is back at its first content.
      await expect.poll((await open()).content).toEqual(before)
    },
  )

const { salesperson, serviceAdvisor } = cast

/**
 * Needs a lead of the salesperson's own in the state followed; without one the test fails here and
 * not on the page.
 */
const lead = () => {
  const mine = leads.where('ownerId', salesperson.memberId).find(one => stateOf(one) === 'followed')!
  return { id: mine.id, visitType: 1, ismanager: 'false', isfour: 'true' }
}
const customers = () => salesMarket.customers.where('accountId', salesperson.memberId)
/**
 * One row solves a pain point, so the customer must have at least one.
 */
const customer = () => ({ customId: customers().find(one => one.painPoints.length > 0)!.id })
const intention = () => ({ id: customers().find(one => one.intentions.length > 0)!.intentions[0].id! })
/**
 * A lookup for the signed-in salesperson's own visits; version and status both have to match, so
 * changed records can leave it without a result.
 */
const visit = () => ({
  id: salesVisits.visits
    .where('memberId', salesperson.memberId)
    .find(one => one.version === 3 && one.status === 2)!.id,
})
const tripMatter = () => ({ id: tripMatters.where('memberId', salesperson.memberId)[0].id })
/**
 * Two queries that differ in clueNum alone, 31 and 32. What is entered for the first lead must not
 * show for the second, although page and category are the same.
 */
const [newCustomer, fromAnotherLead] = [31, 32].map(clueNum => ({ customerCate: 2, clueNum }))
// A row with a fourth entry also checks that a second record stays untouched; the others only
// check the return of the entry and its end. Rows may share a page where its fields are of
// different kinds or are reached by different taps.
enteredBy(salesperson, [
  ['/digitalMarketing/clue/myClues/addFollowUp/index', '跟进备注', lead],
  ['/digitalMarketing/clue/myClues/components/addNotes', '跟进备注', lead],
  ['/digitalMarketing/clue/myClues/detail', '关闭工单 > 请输入与客户的沟通', lead],
  ['/digitalMarketing/clue/myClues/detail', '编辑 > 意向数量', lead],
  ['/digitalMarketing/clue/visit/addVisit', '已接通 > 满意 > 回访备注', lead],
  ['/digitalMarketing/newClues/index', '客户电话'],
  ['/marketing/crm/client/createCustom', '公司名称', newCustomer, fromAnotherLead],
  ['/marketing/crm/client/createCustom', '新能源保有量', newCustomer, fromAnotherLead],
  ['/marketing/crm/client/createCustom', '请输入姓名', newCustomer, fromAnotherLead],
  ['/marketing/crm/client/createCustom', '客户属性', { customerCate: 1 }],
  ['/marketing/crm/client/customDetail', '客户地址 > 新增客户常驻地 > 请输入常驻地说明', customer],
  ['/marketing/crm/client/customDetail', '痛点堵点 > 已解决 > 请输入您解決', customer],
  ['/marketing/crm/client/customDetail', '转让 > 李娜 > 确认 > 请输入转让原因', customer],
  ['/marketing/crm/electrification/orderProcess/serviceOrder', '故障描述'],
  ['/marketing/crm/insurance/upload', '请输入车牌号', { id: demoContractIds.atGate, formType: 'bd' }],
  ['/marketing/crm/insurance/uploadNew2', '请输入车牌号', { id: demoContractIds.atGate }],
  ['/marketing/crm/intention/detail', '编辑 > 购车数量', intention],
  ['/marketing/crm/rentHouse/createHouseInfo', '租房详细地址'],
  ['/marketing/crm/tomorrowPlan/index', '计划内容'],
  ['/marketing/crm/visit/detail/addContact', '备注', { customerId: 1, customerCate: 2 }],
  ['/marketing/crm/visit/detail/index', '今日拜访总结', visit],
  ['/marketing/crm/visit/lostOrders/detail', '逆转计划', { type: 'add' }],
  ['/marketing/crm/visit/plan', '变更目标 > 编辑 > 请输入'],
  ['/marketing/crm/visit/plan', '设定目标 > 请输入'],
  ['/marketing/crm/visit/visitingDailyReports', '建议'],
  ['/marketing/crm/xiansuo/add', '联系方式'],
  ['/marketing/crm/xiansuo/close', '具体原因', { clueNum: 1 }],
  ['/marketing/crm/xiansuo/transfer', '分配原因', { clueNum: 1, transferType: 2 }],
  ['/office/trip/management/create', '工作简介', tripMatter],
  ['/office/trip/management/create', '请输入描述', tripMatter],
  ['/office/trip/plan/create', '备注'],
  ['/office/trip/plan/create', '电话号码'],
])

/**
 * Takes the first returning visit, whoever it belongs to.
 */
const returnTrip = () => ({ id: salesVisits.visits.find(one => Boolean(one.isReturning))!.id })
enteredBy(cast.thirdSalesperson, [['/marketing/crm/visit/detail/returnRecord', '是否为前往', returnTrip]])
enteredBy(cast.branchHead, [['/marketing/crm/managerVisit/add', '工作内容', { visitTime: '2026-03-10' }]])
// Five taps come before the field: 批量分配, 韩志刚, 分配, 确认 and 张文博. Each waits until its text shows, so
// the order has to be that of the page.
enteredBy(cast.provinceManager, [
  ['/marketing/crm/regionalLeadPool/list', '批量分配 > 韩志刚 > 分配 > 确认 > 张文博 > 请输入分配原因'],
])

/**
 * The handler's first and second order, so the records must hold two of them. Each is looked up
 * when the page opens.
 */
const [workOrder, anotherOrder] = [0, 1].map(place => () => ({
  id: workOrders.where('handlerId', serviceAdvisor.memberId)[place].id,
}))
/**
 * The visit must be in the state called, for which the rows below record a result.
 */
const calledCustomer = () => ({
  id: returnVisits.where('memberId', serviceAdvisor.memberId).find(one => one.state === contactStates.called)!
    .id,
})
const dayMatter = () => ({ id: matters.where('memberId', serviceAdvisor.memberId)[0].id })
/**
 * A plain query, worked out as the module loads; it serves both as a record of its own and as the
 * other one.
 */
const borrowOrder = { id: demoBorrowId('draft') }
/**
 * Hands over a visit to customer 1 and opens the page for editing it. What was entered for a new
 * plan, which has an empty query, must not turn up there.
 */
const visitToAnotherFleet = () => {
  handOver('editedVisit').set({ visit: { visitCustomerId: 1 } })
  return { type: 'edit' }
}
// Two rows open the draft borrowOrder as the other record: once against a new order, once against
// a copy of the same draft. In the second case both queries carry the same id and differ only in
// copy, so the id alone cannot tell the entries apart.
enteredBy(serviceAdvisor, [
  ['/pages/task/addTask', '结项依据'],
  ['/pages/task/applyChange', '调整考核日期说明', { projectId: 1 }],
  ['/pages/task/confirmCheckDate', '说明', { approveInfo: '{"imId":5}' }],
  ['/serviceStation/activeOrder/create', '深度保养套餐数量'],
  ['/serviceStation/borrowOrder/create', '备注', {}, borrowOrder],
  ['/serviceStation/borrowOrder/create', '备注', { ...borrowOrder, copy: 'true' }, borrowOrder],
  ['/serviceStation/borrowOrder/returnEdit', '备注', { borrowId: demoBorrowId('lent') }, {}],
  ['/serviceStation/employeeManage/index', '今日工作总结'],
  ['/serviceStation/employeeManage/workMatter/addWorkMatter', '客户抱怨', dayMatter],
  ['/serviceStation/employeeManage/workMatter/addWorkMatter', '联系人', { calendarId: 1 }],
  ['/serviceStation/myFeedback/detail', '反馈内容', { id: '' }],
  ['/serviceStation/myFeedback/evaluate', '评价内容', { id: 1 }],
  ['/serviceStation/partOnline/createAddress', '详细地址', { contact: '周大海' }, { contact: '何静' }],
  ['/serviceStation/partOnline/edit', '客户电话'],
  ['/serviceStation/visitPlan/address', '详细地址', { fleetId: 1 }, { fleetId: 2 }],
  ['/serviceStation/visitPlan/create', '拜访内容 > 请输入拜访内容', {}, visitToAnotherFleet],
  ['/serviceStation/visitPlan/create', '添加拜访人员 > 请输入拜访人员姓名', {}, visitToAnotherFleet],
  ['/svcdesk/authorization/addAuthorization', '备注'],
  ['/svcdesk/exclusive/back/detail', '记录结果 > 满意', calledCustomer],
  ['/svcdesk/exclusive/back/detail', '记录结果 > 5星', calledCustomer],
  ['/svcdesk/exclusive/back/detail', '记录结果 > 其他说明', calledCustomer],
  ['/svcdesk/exclusive/order/derive', '客户问题'],
  ['/svcdesk/myOrder/details', '关闭工单 > 是否延迟关闭 > 延迟关闭原因', workOrder],
  ['/svcdesk/myOrder/solution', '上传附件', workOrder, anotherOrder],
  ['/svcdesk/myOrder/solution', '描述内容', workOrder, anotherOrder],
])

const repair = { id: demoOrderId('repairWaits') }
enteredBy(cast.engineer, [
  ['/serviceStation/accidentCarManage/add', '事故描述'],
  ['/serviceStation/accidentCarManage/edit', '进展描述', { id: 1 }],
  ['/serviceStation/employeeManage/plan/addVisitPlan', '电话号码'],
  ['/serviceStation/employeeManage/workMatter/icsFilling', '声音原文', { id: 1 }],
  ['/serviceStation/remoteSupport/rateExperts', '其他意见', { assistRecordNumber: 1 }],
  ['/serviceStation/serviceOrder/costList', '手机号', { id: demoOrderId('completed') }],
  ['/serviceStation/serviceOrder/franchiseDetail', '修改设备编码 > 请输入设备编码', repair],
])

enteredBy(cast.stationManager, [
  ['/serviceStation/serviceApply/detail', '请输入原因', { workOrderId: demoOrderId('rescueRepairs') }],
  ['/serviceStation/terminalSales/detail', '上传签收凭证', { id: demoSaleId('paid') }],
  ['/serviceStation/terminalSales/index', '申请开票 > 请输入电子邮箱'],
  ['/serviceStation/terminalSales/return', '具体原因', { id: demoSaleId('paid') }],
  ['/serviceStation/toolManagement/common/handover/new', '备注'],
  ['/serviceStation/toolManagement/common/scrap/new', '报废原因'],
])

const truckBody = () => ({ id: bodies.only({ flowOneStatus: 5 }).id })
enteredBy(cast.headquarters, [
  ['/marketing/van/topManager/apply', '审核意见', truckBody],
  ['/serviceStation/newCheckOrder/factoryIndex', '新增 > 可只输入后8位'],
  ['/serviceStation/toolManagement/toolManagement/inventory/new', '备注'],
  ['/serviceStation/toolManagement/toolManagement/toolConfig/new', '规格参数'],
])

/**
 * Picks by place among the orders that await delivery. At least two with a vin are needed, since
 * places 0 and 1 stand for one vehicle and another.
 */
const vin = (place: number) => saleOrders.where('status', '待发货')[place].vin!
/**
 * The vehicle reaches this page by hand-over and not in the query, so entries can be told apart
 * only by what was handed over.
 */
const [atGate, anotherAtGate] = [0, 1].map(
  place => () => handOver('outScanCodeData').set({ vin: vin(place) }),
)
/**
 * This page takes a list, here of a single vehicle.
 */
const [sent, anotherSent] = [0, 1].map(place => () => handOver('selectList').set([{ vin: vin(place) }]))
const [arrived, anotherArrived] = [0, 1].map(place => () => ({ vin: vin(place), vinList: vin(place) }))
enteredBy(cast.factoryClerk, [
  ['/marketing/marketingCompany/deliveryOperation/noDelivery', '备注', { vin: 'LKVTR6E40T1007114' }],
  ['/marketing/marketingCompany/deliveryOperation/reuploadReceiptForm', '图片上传', sent, anotherSent],
  ['/marketing/marketingCompany/outScanCode/confirmOutInfo', '出门/图片', atGate, anotherAtGate],
  ['/marketing/marketingCompany/outScanCode/confirmOutInfo', '类型', atGate, anotherAtGate],
  ['/marketing/marketingCompany/signList/signConfirm', '签收文件上传', arrived, anotherArrived],
  ['/marketing/marketingCompany/signList/truckCheck', '是否通过点检', arrived, anotherArrived],
  ['/service/zk-tour/invoice/create', '电子邮箱'],
])

/**
 * Uses both ways at once: the kind of change and the status are handed over, the month goes into
 * the query.
 */
const lateTarget = () => {
  handOver('customerData').set({ changeType: changeTypes.add, status: planStatuses.approved })
  return { visitMonth: '2030-01' }
}
enteredBy(internationalCast.representative, [
  ['/gcustomer/client/create', '备注 > 请输入备注'],
  ['/gcustomer/client/detail', '编辑 > 备注 > 请输入备注', { id: demoCustomerId }],
  ['/gcustomer/client/newDetail', '备注 > 请输入备注', { id: demoCustomerId }],
  ['/gcustomer/monthPlan/add/index', '新增理由', lateTarget],
  ['/gcustomer/monthPlan/add/relationship', '计划拜访次数', { visitMonth: '2030-01' }],
  ['/gcustomer/visit/detail/add', '计划拜访内容', { visitType: 2 }],
  ['/gcustomer/visit/detail/addContact', '备注', { customerId: 1, customerCate: 2 }],
])

/**
 * Two to-dos of different subType, each opened by its customerId; the conclusion written for one
 * must not show for the other.
 */
const [todo, anotherTodo] = [201, 202].map(subType => () => ({
  customerId: tenantVisits.todos.only({ subType }).customerId!,
}))
enteredBy(tenantCast.officer, [['/tenantMarketing/visitToDo/details', '结论', todo, anotherTodo]])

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
    // The sheet is drawn by a small parent that reads show, so changing the ref opens or closes it
    // as a page would.
    const view = defineComponent(() => () => h(sheet, { ...props, show: show.value }))
    async function openText() {
      // Mounts with the sheet closed and opens it afterwards, so that the sheet sees the change.
      // On later calls this line also closes the sheet that the call before had opened.
      show.value = false
      const page = await mountPage(view)
      show.value = true
      // Leaves out boxes that are read-only, as the text is to be typed, and takes the last of the
      // others.
      return vi.waitUntil(() => page.findAll<HTMLInputElement>('textarea, input:not([readonly])').at(-1))
    }
    await (await openText())!.setValue('13')
    await endApp()
    // The order matters: the first opening after the end of the app brings the text back, and the
    // next call closes that sheet before it opens a new one, which has to be empty.
    expect((await openText())!.element.value).toBe('13')
    expect((await openText())!.element.value).toBe('')
  },
)
