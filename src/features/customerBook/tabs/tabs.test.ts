/*
 * Mounts the tabs of a customer one by one and checks their rules for adding, deleting, choosing
 * and validating. `mountTab` gives each tab reactive params and the sales market, along with
 * helpers that tap by text and run the tab's own `validate`. The tests then read the messages, the
 * page and the params, since validating also prepares some of the data to be saved.
 */
import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, test } from 'vitest'
import { h, nextTick, reactive, ref, type Component } from 'vue'
import { demoCustomerId } from '@/api/earlierCustomers'
import { emptyForm, type CustomerParams } from '@/features/customerBook/customerForm'
import { provideMarket } from '@/features/customerBook/market'
import { salesMarket } from '@/features/customerBook/markets/sales'
import { shownToast } from '@/runtime/feedback'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import CompletionRecord from './CompletionRecord.vue'
import HistoricalRecords from './historicalRecords.vue'
import TabContacts from './tabContacts.vue'
import TabCustomerRequirement from './tabCustomerRequirement.vue'
import TabExistingVehicles from './tabExistingVehicles.vue'
import TabPainPoint from './tabPainPoint.vue'
import TabSubFleet from './tabSubFleet.vue'

// The tabs are mounted with a salesperson signed in.
beforeEach(() => signInAs(cast.salesperson))

async function mountTab(tab: Component, customer: Partial<CustomerParams> = {}, inputs = {}) {
  const params = reactive({ ...emptyForm('edit').params, customerCate: '2', ...customer })
  const pane = ref<any>()
  const page = await mountPage({
    setup() {
      provideMarket(salesMarket)
      return () => h(tab, { ref: pane, params, ...inputs })
    },
  })
  await flushPromises()
  // The whole text must match, and the last match wins. 删除 thus means the last card, or a button
  // of a dialog that comes later on the page.
  const find = (text: string) =>
    page.findAll('button, [role=option], .row').findLast(one => one.text() === text)
  return {
    page,
    params,
    pane,
    has: (text: string) => page.text().includes(text),
    async tap(text: string) {
      await find(text)!.trigger('click')
      await flushPromises()
    },
    /** Returns the message of the failed check, or true. */
    check() {
      // The toast outlives earlier steps, so it is cleared first. Otherwise an old message could
      // pass for the result of this check.
      shownToast.value = undefined
      return pane.value.validate() || (shownToast.value as { message: string } | undefined)?.message
    },
  }
}

test('keeps one to ten contacts, and begins with one', async () => {
  const { params, tap, has, check } = await mountTab(TabContacts, { pageType: 'add' })
  expect(params.contactInfos).toHaveLength(1)
  // The only contact is refused at once, without the question that comes up further below when
  // there are ten.
  await tap('删除')
  expect(shownToast.value!.message).toBe('最少需要添加1个联系人')
  // Starting from one contact, nine taps lead to ten and the tenth tap is refused.
  for (let count = 0; count < 10; count++) await tap('新增联系人')
  expect(shownToast.value!.message).toBe('最多只能添加10个联系人')
  expect(check()).toBe('请输入联系人十姓名')
  await tap('删除')
  expect(has('确认要删除联系人吗？')).toBe(true)
  await tap('确定')
  expect(params.contactInfos).toHaveLength(9)
})

test('asks a person for less than a company', async () => {
  const { params, has } = await mountTab(TabContacts, { customerCate: '3', pageType: 'add' })
  expect(has('决策类型')).toBe(false)
  params.customerCate = '2'
  // The page follows the reactive category only at the next render.
  await nextTick()
  expect(has('决策类型')).toBe(true)
})

test('adds chosen fleets once, and asks for their nature', async () => {
  const listed = { id: 1, customerId: 1, name: '远航', carTeamNature: 2, canModify: true }
  const { params, pane, check } = await mountTab(TabSubFleet, { carTeams: [listed] })
  // The chosen fleet has the id as text and the listed one as a number. They must count as the
  // same fleet, or it would be listed twice.
  await pane.value.queryFleetList([{ id: '1' }])
  expect(params.carTeams).toHaveLength(1)
  expect(check()).toBe(true)
  // Validating also fills `carTeamReqs`, which holds only the customer's id and the nature of each
  // fleet.
  expect(params.carTeamReqs).toEqual([{ customerId: 1, carTeamNature: 2 }])
  params.carTeams.push({ id: 2, name: '宏达', canModify: true }, { id: 3, name: '别人的', canModify: '' })
  expect(check()).toBe('请选择下属车队二的车队性质')
  // The list is filled for all three fleets even though the check has failed.
  expect(params.carTeamReqs).toHaveLength(3)
})

test('drops vehicles without any input', async () => {
  const empty = { carCate: '', carCateName: '', carBrand: '', num: '' }
  const { params, check } = await mountTab(TabExistingVehicles, {
    customerCars: [empty, { ...empty, carBrand: '宏途' }],
  })
  // The check itself removes the row in which nothing was filled in. A brand alone is enough to
  // keep the other.
  expect(check()).toBe(true)
  expect(params.customerCars.map(car => car.carBrand)).toEqual(['宏途'])
})

const truck = { predictBuyCarId: 'KT6-423', predictBuyCarName: 'KT6', buyNum: 4, canModify: true }
/**
 * Tests spread this, which copies only the top level. The list of trucks stays shared, so changing
 * it in one test would show in the others.
 */
const requirement = {
  id: 3,
  bizId: 9,
  demandFlag: 1 as const,
  predictBuyTime: '2027-03',
  truckRefResps: [truck],
  canModify: true,
}

test('asks for a whole requirement', async () => {
  const { params, tap, has, check } = await mountTab(TabCustomerRequirement, { noDemandReason: '业务收缩' })
  // A customer without a requirement passes if there is a reason for it, and `intention` becomes
  // null.
  expect(check()).toBe(true)
  expect(params.intention).toBeNull()
  await tap('新增需求')
  await tap('删除')
  await tap('确定')
  // Deleting the new requirement brings back the reason that was given before it.
  expect(has('业务收缩')).toBe(true)
  await tap('新增需求')
  // While a requirement is open, no second one can be added.
  expect(has('新增需求')).toBe(false)
  expect(check()).toBe('请选择用户需求1的预计购车时间')
  const [added] = params.intentionResps
  added.predictBuyTime = '2027-03'
  expect(check()).toBe('请填写用户需求1的意向购车信息')
  // The amount is a text, as from an input. '0' is refused because it isn't above 0 as a number,
  // and '2' passes.
  Object.assign(added.truckRefResps[0], truck, { buyNum: '0' })
  expect(check()).toBe('用户需求1的意向购车数量应大于0')
  added.truckRefResps[0].buyNum = '2'
  expect(check()).toBe(true)
  expect(params.intention).toMatchObject({ demandFlag: 1, predictBuyTime: '2027-03' })
})

test('closes a requirement with a reason only', async () => {
  const { params, tap, has, check } = await mountTab(TabCustomerRequirement, {
    demandFlag: 1,
    intentionResps: [{ ...requirement }],
  })
  await tap('关闭意向')
  await tap('确定')
  expect(shownToast.value!.message).toBe('关闭失败，请选择关闭原因')
  // The refused closing must leave nothing behind: the requirement is still open and validates as
  // such.
  expect(check()).toBe(true)
  expect(params).toMatchObject({ demandFlag: 1, intention: { demandFlag: 1 } })

  await tap('关闭意向')
  // A row's text is its label followed directly by its placeholder.
  await tap('关闭原因请选择关闭原因')
  await tap('丢单')
  await tap('确定')
  expect(has('已关闭')).toBe(true)
  // Closing alone doesn't make room for a new requirement. The button returns below, once the list
  // is replaced by one with the requirement closed, as after a reload.
  expect(has('新增需求')).toBe(false)
  expect(check()).toBe(true)
  expect(params.intention).toMatchObject({ id: 3, bizId: 9, demandFlag: 0, demandCloseReason: '丢单' })
  params.intentionResps = [{ ...requirement, demandFlag: 0 }]
  await nextTick()
  expect(has('新增需求')).toBe(true)
})

test('keeps "no demand" while no requirement is open', async () => {
  const { params, tap, check } = await mountTab(TabCustomerRequirement, {
    demandFlag: 1,
    intentionResps: [{ ...requirement, demandFlag: 0 }],
  })
  await tap('无需求')
  await tap('无需求原因请选择客户无需求原因')
  await tap('业务收缩')
  await tap('确定')
  expect(check()).toBe(true)
  // The closed requirement doesn't stand in the way: the flag goes from 1 to 0 and nothing is left
  // to send as `intention`.
  expect(params).toMatchObject({ demandFlag: 0, noDemandReason: '业务收缩', intention: null })
})

test('skips empty pain points, and solves saved ones', async () => {
  const saved = { id: 5, category: 2, blockDesc: '排队', resolveCase: '换电', hasResolved: 0 as const }
  const { params, page, tap, has, check } = await mountTab(TabPainPoint, { customerBlockList: [saved] })
  await tap('添加痛点堵点')
  // The pain point just added is empty and is skipped. Once it has a description it counts, and
  // its category is asked for.
  expect(check()).toBe(true)
  params.customerBlockList[1].blockDesc = '缺货源'
  expect(check()).toBe('请选择痛点堵点2分类')

  await tap('已解决')
  await tap('是')
  expect(shownToast.value!.message).toBe('请输入您解決客户痛点堵点的具体措施')
  // The missing field is marked somewhat later than the toast appears.
  await expect.poll(() => page.find('[data-wrong]').exists()).toBe(true)
  expect(page.get('[data-wrong] .label').text()).toBe('实际解决方案')
  await page.get('[role=dialog] textarea').setValue('开通优先通道')
  await tap('否')
  // Cancelling must discard the measure already typed, so the saved pain point is unchanged in
  // every field.
  expect(params.customerBlockList[0]).toEqual(saved)
  await tap('已解决')
  await tap('是')
  expect(params.customerBlockList[0]).toMatchObject({ hasResolved: 1, actualResolveCase: '开通优先通道' })
  expect(has('已解决')).toBe(true)
})

test('tells deals from the newest on, with the first goods of a shipment', async () => {
  const order = (goodsName: string, orderNo: string) => ({ goodsName, orderNo })
  const undated = { checkOutDate: '', contractNumber: 'HT0', totalFinishCount: 1, orderDetailResps: [] }
  const { page, tap, has } = await mountTab(CompletionRecord, {
    contractDealRecordResp: {
      orderResps: [
        {
          checkOutDate: '2026-10-20',
          contractNumber: 'HT1',
          totalFinishCount: 3,
          orderDetailResps: [order('KT6', 'SO1'), order('充电桩', 'SO2'), order('KT6', 'SO3')],
        },
        undated,
      ],
      customerResps: [
        {
          signDate: '2026-11-02',
          contractNumber: 'HT2',
          totalProductCount: 1,
          productCustomerResps: [
            { productChannel: 2, productName: '保险', productCount: 1, productMeasurement: '份' },
          ],
        },
      ],
    },
  })
  // Signings and shipments are merged into one list by date, the newest first, and the one without
  // a date comes last.
  expect(page.texts('h2')).toEqual(['合同签订 2026-11-02', '发货过账 2026-10-20', '发货过账'])
  // The first goods are KT6, so the numbers of both KT6 orders are shown. SO2 belongs to other
  // goods and appears only after unfolding.
  expect(has('SO1\nSO3')).toBe(true)
  expect(has('SO2') || has('保险')).toBe(false)
  await tap('展开')
  expect(has('SO2')).toBe(true)
})

test('tells the work on a customer, with a reason where a competitor is stronger', async () => {
  const { page, tap, has } = await mountTab(() => h(HistoricalRecords, { ID: demoCustomerId }))
  // The records are loaded after mounting, so the test waits for the first step to appear.
  await expect.poll(() => has('01 找到场景')).toBe(true)
  await tap('竞品分析')
  const reasons = page.texts('.row').filter(text => text.includes('原因'))
  // Only these two rows have a reason. In the text of a row, label and value follow each other
  // without a gap.
  expect(reasons).toEqual(['服务方案较弱原因对方在当地有两家服务站', '其他暂无其他较弱产品及原因'])
  expect(has('服务方案竟争力(相比Korvel产品)弱于')).toBe(true)
  await tap('客户需求')
  for (const row of ['付款方式融资租赁', '购车数量5']) expect(has(row)).toBe(true)
})
