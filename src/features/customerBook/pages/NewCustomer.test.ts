import { expect, test } from 'vitest'
import { defineComponent, h } from 'vue'
import { salesBook } from '@/api/marketing/crm'
import { provideMarket } from '@/features/customerBook/market'
import { salesMarket } from '@/features/customerBook/markets/sales'
import MergePopup from '@/features/customerBook/popups/MergePopup.vue'
import { useCustomerForm } from '@/features/customerBook/useCustomerForm'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { companyNamed } from '@server/marketing/companies'
import { salesMarket as stored } from '@server/marketing/salesCustomers'
import { signInAs } from '@server/testing'
import NewCustomer from './NewCustomer.vue'

async function open() {
  const view = defineComponent(() => {
    provideMarket(salesMarket)
    const customer = useCustomerForm(salesMarket, 'add')
    return () => h(NewCustomer, { customer })
  })
  const page = await mountPage(view, { customerCate: '2' })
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
  Object.assign(form, company('恒远物流有限公司'))
  const chosen = () => page.get('[role=tab][aria-selected=true]').text()
  for (let time = 0; time < 2; time++) {
    expect(chosen()).toBe('联系人')
    await page.tap('保存')
    await expect.poll(() => page.find('[data-wrong] .label').exists()).toBe(true)
    expect([chosen(), page.get('[data-wrong] .label').text()]).toEqual(['客户地址', '省市区'])
    await page.get('[role=tab]').trigger('click')
  }
})

test('a duplicate that has gone to a colleague while the user decides keeps nobody from saving', async () => {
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
  const name = '恒远物流有限公司'
  Object.assign(form, company(name))
  Object.assign(form.provinceCityAreaObj, { provinceName: '浙江省', address: '明州路8号' })
  Object.assign(form.params.contactInfos[0], contact)
  await page.tap('保存')
  await page.shows('发现重复客户')
  stored.customers.update(mergeCustomerId, { accountId: cast.provinceManager.memberId })
  page.getComponent(MergePopup).vm.$emit('decide', { mergeCustomerId })
  await page.shows('您无权修改该客户')
  await page.tap('保存')
  await expect.poll(() => stored.customers.where('name', name)).toHaveLength(1)
})
