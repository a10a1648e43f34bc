import { customerPage } from '@/api/marketing/customerResourceMap'
import { myClueList, regionalLeadPoolList } from '@/api/marketing/regionalLeadPool'
import { cast, expect, spare, test } from '@e2e/support'

test('five leads go to a new owner, two of them with their customers', async ({ phone, backend }) => {
  spare('restart', 'what is ticked in a list is ticked again')
  const heir = backend.as(cast.thirdSalesperson)
  const all = { pageNum: 1, pageSize: 200 }
  const owned = async () =>
    (await heir(customerPage, all)).list.filter(
      one => one.bigCustomerManagerName === cast.thirdSalesperson.name,
    ).length
  const before = await owned()

  await phone.signIn(cast.provinceManager, '/marketing/crm/regionalLeadPool/list')
  await phone.tap('批量分配')
  const { list } = await backend.as(cast.provinceManager)(regionalLeadPoolList, all)
  for (const { clueNum } of list.slice(0, 5)) await phone.card(clueNum).click()
  await phone.tap('分配')
  await phone.answer(/5条线索，3条待跟进.*2条已转客户/)
  await phone.tap('确认分配')
  await phone.expectToast('请选择被分配人')
  await phone.page.getByRole('radio', { name: cast.thirdSalesperson.name }).click()
  await phone.tap('确认分配')
  await phone.expectToast('批量分配成功')
  expect((await heir(myClueList, all)).total).toBe(5)
  expect(await owned()).toBe(before + 2)
})
