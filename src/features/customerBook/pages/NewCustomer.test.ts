import { expect, test, vi } from 'vitest'
import { defineComponent, h } from 'vue'
import { salesBook } from '@/api/marketing/crm'
import { provideMarket } from '@/features/customerBook/market'
import { salesMarket } from '@/features/customerBook/markets/sales'
import type { MergeChoice } from '@/features/customerBook/customerRequest'
import MergePopup from '@/features/customerBook/popups/MergePopup.vue'
import { results } from '@/features/customerBook/results'
import { useCustomerForm } from '@/features/customerBook/useCustomerForm'
import { navigation } from '@/runtime/stack'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { companyNamed } from '@server/marketing/companies'
import { salesMarket as stored } from '@server/marketing/salesCustomers'
import { http, intercept, signInAs } from '@server/testing'
import NewCustomer from './NewCustomer.vue'

const name = '恒远物流有限公司'

async function open() {
  const view = defineComponent(() => {
    provideMarket(salesMarket)
    const customer = useCustomerForm(salesMarket, 'add')
    return () => h(NewCustomer, { customer })
  })
  const page = await mountPage(view, { customerCate: '2', from: 'visit' })
  return { page, form: page.getComponent(NewCustomer).props('customer').form }
}

const company = (invoiceName: string) => ({
  query: { invoiceName, eid: companyNamed(invoiceName)!.eid },
  orgNatureName: '民营企业',
  onlineMarketName: '非上市公司',
  orgTradeName: '全国前50',
  orgSaleName: '1亿以上',
  orgBuyNum: 4,
  electricityStock: 3,
  customerProperty: '1',
  sceneTypeName: '港口',
  sourceName: '自主开发',
  typeName: 'P类',
})

test('a company without an address is sent to the tab that takes it, each time', async () => {
  await signInAs(cast.salesperson)
  const { page, form } = await open()
  Object.assign(form, company(name))
  const chosen = () => page.get('[role=tab][aria-selected=true]').text()
  for (let time = 0; time < 2; time++) {
    expect(chosen()).toBe('联系人')
    await page.tap('保存')
    await expect.poll(() => page.find('[data-wrong] .label').exists()).toBe(true)
    expect([chosen(), page.get('[data-wrong] .label').text()]).toEqual(['客户地址', '省市区'])
    await page.get('[role=tab]').trigger('click')
  }
})

/** A new fleet that lacks nothing, whose contact is also that of a fleet the user has. */
async function openWithDuplicate() {
  await signInAs(cast.salesperson)
  const contact = {
    name: '钱卫东',
    phone: '13705744444',
    sex: '男' as const,
    position: '车队长',
    decisionTypeName: '车队长',
  }
  const fleet = { customerCate: 2, name: '同号车队', contactInfos: [contact] }
  const { id: mergeCustomerId } = await salesBook.addCustomer(fleet)
  const { page, form } = await open()
  Object.assign(form, company(name))
  Object.assign(form.provinceCityAreaObj, { provinceName: '浙江省', address: '明州路8号' })
  Object.assign(form.params.contactInfos[0], contact)
  await page.tap('保存')
  await page.shows('发现重复客户')
  const decide = (choice: MergeChoice) => page.getComponent(MergePopup).vm.$emit('decide', choice)
  return { page, mergeCustomerId, decide }
}

test('a duplicate that has gone to a colleague while the user decides keeps nobody from saving', async () => {
  const { page, mergeCustomerId, decide } = await openWithDuplicate()
  stored.customers.update(mergeCustomerId, { accountId: cast.provinceManager.memberId })
  decide({ mergeCustomerId })
  await page.shows('您无权修改该客户')
  await page.tap('保存')
  await expect.poll(() => stored.customers.where('name', name)).toHaveLength(1)
})

test.each([
  ['', undefined],
  ['27005', 27005],
  ['{"data":27005}', 27005],
  ['{"code":200,"data":{"id":27005}}', 27005],
  ['true', undefined],
  ['{"code":200,"data":"新增成功"}', undefined],
  ['', 'merged'],
])('a server that answers %j has saved the customer %s for the visit', async (answer, expected) => {
  const back = vi.spyOn(navigation, 'back').mockResolvedValue()
  const { mergeCustomerId, decide } = await openWithDuplicate()
  intercept(async (url, call) => {
    if (!url.endsWith('/addCustomer')) return
    await http(url, call)
    return new Response(answer)
  })
  const isMerged = expected === 'merged'
  decide(isMerged ? { mergeCustomerId } : {})
  await expect.poll(() => back.mock.calls).toHaveLength(1)
  expect(results.createCustomerSuccess.get()?.id).toBe(isMerged ? mergeCustomerId : expected)
})
