/*
 * Steps for filling in a company and its contact, shared by whoever passes in a phone.
 * `fillCompany` ends on the contact tab, so `fillContact` can follow it directly.
 */
import { expect, type Phone } from '@e2e/support'

export async function chooseCompany(phone: Phone, name: string) {
  const { page } = phone
  const box = page.getByPlaceholder('请输入公司名称查找')
  await box.fill(name)
  await page.getByRole('option', { name }).click()
  // The heading shows that the choice has arrived, so the confirmation cannot come before it.
  await expect(page.getByRole('heading', { name })).toBeVisible()
  await phone.tap('确定')
}

export async function fillCompany(phone: Phone) {
  const { page } = phone
  await page.getByRole('radio', { name: '非上市公司' }).click()
  for (const label of ['公司性质', '行业地位', '公司规模', '采购额', '场景类型', '客户来源'])
    await phone.pick(label)
  await page.getByRole('tab', { name: '客户地址' }).click()
  await phone.pick('省市区')
  await page.getByRole('tab', { name: '联系人' }).click()
}

export async function fillContact(phone: Phone, number: string) {
  await phone.fill({ 请输入姓名: '钱卫东', 请输入职务: '车队长' })
  await phone.field('请输入手机号或座机号').first().fill(number)
}
