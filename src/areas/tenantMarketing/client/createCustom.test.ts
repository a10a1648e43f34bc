import { expect, it } from 'vitest'
import { tenantBook } from '@/api/tenantMarketing/crm'
import { receptions } from '@/api/tenantMarketing/encounters'
import { transferData } from '@/areas/tenantMarketing/components/encounters'
import { results } from '@/features/customerBook/results'
import { pressBack } from '@/runtime/stack'
import { mountPage, switchApps, testRouter } from '@/testing/page'
import { allAnswered, breakDown, intercept, loseAnswer, person, signInAs } from '@server/testing'
import { tenantCast } from '@server/tenantMarketing/cast'
import { receptionBook } from '@server/tenantMarketing/encounters'
import createCustom from './createCustom.vue'

/** A person whom a colleague of the user looks after. */
async function someoneElses() {
  const query = { nameOrPhone: '葛春燕', pageNum: 1, pageSize: 1 }
  return (await person(tenantCast.officer)(tenantBook.getCustomerList, query)).list[0]
}

it("offers a colleague's customer until she has opened, though the first answer gets lost", async () => {
  const { id, phone } = await someoneElses()
  await signInAs(tenantCast.colleague)
  loseAnswer(/getAuthority/)
  const page = await mountPage(createCustom, { customerCate: '2' })
  const field = page.get('[placeholder=请输入联系电话]')
  await field.setValue(phone)
  await field.trigger('blur')
  await page.shows('已有该个人客户信息')
  await page.tap('确定')
  await page.shows('网络超时')
  await page.tap('确定')
  await expect.poll(() => testRouter.currentRoute.value.query.customId).toBe(String(id))
})

it('a late answer about a number that was corrected since names nobody', async () => {
  const { phone } = await someoneElses()
  await signInAs(tenantCast.colleague)
  let answer = () => {}
  intercept(url => {
    if (url.includes('existCustomerPhone')) return new Promise<void>(resolve => (answer = resolve))
  })
  const page = await mountPage(createCustom, { customerCate: '2' })
  const field = page.get('[placeholder=请输入联系电话]')
  await field.setValue(phone)
  await field.trigger('blur')
  await field.setValue('1380')
  await field.trigger('blur')
  answer()
  await allAnswered()
  expect(page.text()).not.toContain('已有该个人客户信息')
})

it('a class that could not be looked up comes with another try', async () => {
  await signInAs(tenantCast.officer)
  const recover = breakDown(/queryClassifyCustomer/)
  const page = await mountPage(createCustom, { customerCate: '1' })
  const shown = () => page.row('客户分类').text()
  results.businessInformation.set({ companyName: '恒远物流有限公司' })
  await switchApps()
  await page.shows('部分内容未能加载')
  recover()
  await page.tap('重试')
  await expect.poll(shown).toContain('P类')
})

it('a person who was received is filled in as the contact', async () => {
  await signInAs(tenantCast.officer)
  const { list } = await receptions.list({ pageNum: 1, pageSize: 1 })
  transferData.set({ ...list[0], name: '钱卫东', phone: '13705744446' })
  const page = await mountPage(createCustom, { customerCate: '3', isTransfer: '1' })
  expect(page.get<HTMLInputElement>('[placeholder=请输入姓名]').element.value).toBe('钱卫东')
})

it('is left without a question once its reception has become a customer on another phone', async () => {
  await signInAs(tenantCast.officer)
  const { list } = await receptions.list({ pageNum: 1, pageSize: 1 })
  transferData.set({ ...list[0], name: '澄湾招商局', phone: '13705744446' })
  const page = await mountPage(createCustom, { customerCate: '5', isTransfer: '1' })
  const contact = page.get<HTMLInputElement>('[placeholder=请输入联系人]')
  await contact.setValue('钱卫东')
  receptionBook.records.update(Number(list[0].receiptionId), { flag: 1 })
  await page.tap('保存')
  await page.shows('已提交或已结束，不能再修改')
  expect(contact.element.value).toBe('钱卫东')
  expect(pressBack()).toBe(false)
})
