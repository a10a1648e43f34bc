import { expect, test } from 'vitest'
import { defineComponent, h } from 'vue'
import { provideMarket } from '@/features/customerBook/market'
import { salesMarket } from '@/features/customerBook/markets/sales'
import { useCustomerForm } from '@/features/customerBook/useCustomerForm'
import { mountPage, startAnew } from '@/testing/page'
import { cast } from '@server/core/cast'
import { companyNamed } from '@server/marketing/companies'
import { salesMarket as stored } from '@server/marketing/salesCustomers'
import { allAnswered, loseAnswer, signInAs } from '@server/testing'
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

test.each([
  ['stays when the app is started anew, and the next one entered over it', false],
  ['is still corrected then, if that was begun before', true],
])(
  'a company that was stored without an answer %s, also after a look at its address',
  async (_, isCorrected) => {
    await signInAs(cast.salesperson)
    const before = stored.customers.all().length
    const names = ['恒远物流有限公司', '北岭砂石运输有限公司']
    const place = { provinceName: '浙江省', cityName: '宁波市', areaName: '北仑区', address: '明州路8号' }
    const contact = { name: '林海', sex: '男', position: '调度', decisionType: 1, decisionTypeName: '决策者' }
    function enter({ form }: Awaited<ReturnType<typeof open>>, index: number) {
      Object.assign(form, company(names[index]))
      Object.assign(form.provinceCityAreaObj, { ...place, province: 33, city: 3302, area: 330206 })
      Object.assign(form.params.contactInfos[0], { ...contact, phone: `1370571234${index}` })
    }
    async function save({ page }: Awaited<ReturnType<typeof open>>) {
      await page.tap('客户地址')
      await page.tap('保存')
      await allAnswered()
    }
    const first = await open()
    enter(first, 0)
    loseAnswer(/customer\/add/)
    await save(first)
    if (isCorrected) enter(first, 1)
    await startAnew()
    const next = await open()
    if (!isCorrected) enter(next, 1)
    await save(next)
    const added = stored.customers.all().slice(before)
    expect(added.map(one => one.name)).toEqual(isCorrected ? [names[1]] : names)
  },
)
