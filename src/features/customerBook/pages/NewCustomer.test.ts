import { expect, test } from 'vitest'
import { defineComponent, h } from 'vue'
import { provideMarket } from '@/features/customerBook/market'
import { salesMarket } from '@/features/customerBook/markets/sales'
import { useCustomerForm } from '@/features/customerBook/useCustomerForm'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import NewCustomer from './NewCustomer.vue'

test('a company without an address is sent to the tab that takes it, each time', async () => {
  await signInAs(cast.salesperson)
  const page = await mountPage(
    defineComponent(() => {
      provideMarket(salesMarket)
      const customer = useCustomerForm(salesMarket, 'add')
      Object.assign(customer.form, {
        query: { invoiceName: '恒远物流有限公司', eid: 'company-1' },
        customerCate: '2',
        orgNatureName: '民营企业',
        onlineMarketName: '非上市公司',
        orgTradeName: '全国前50',
        orgSaleName: '1亿以上',
        orgBuyNum: 4,
        sceneTypeName: '港口',
        sourceName: '自主开发',
        typeName: 'P类',
      })
      customer.form.params.customerCate = '2'
      return () => h(NewCustomer, { customer })
    }),
  )
  const chosen = () => page.get('[role=tab][aria-selected=true]').text()
  for (let time = 0; time < 2; time++) {
    expect(chosen()).toBe('联系人')
    await page.tap('保存')
    await expect.poll(() => page.find('[data-wrong] .label').exists()).toBe(true)
    expect([chosen(), page.get('[data-wrong] .label').text()]).toEqual(['客户地址', '省市区'])
    await page.get('[role=tab]').trigger('click')
  }
})
