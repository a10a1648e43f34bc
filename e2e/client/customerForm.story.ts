import type { Page } from '@playwright/test'
import { ask, button, openAs, pick, row } from './customerBook'
import { expect, test, toastOf } from '@e2e/support'

const found = async (page: Page, nameOrPhone: string): Promise<{ id: number; name: string }[]> =>
  (await ask(page, 'customer/list', { nameOrPhone, pageNum: 1, pageSize: 50 })).list

async function chooseCompany(page: Page, name: string) {
  const box = page.getByPlaceholder('请输入公司名称查找')
  await box.fill(name)
  await page.getByRole('option', { name }).click()
  await expect(page.getByRole('heading', { name })).toBeVisible()
  await button(page, '确定').click()
}

async function fillCompany(page: Page) {
  await page.getByRole('radio', { name: '非上市公司' }).click()
  for (const label of ['公司性质', '行业地位', '公司规模', '采购额', '场景类型', '客户来源'])
    await pick(page, label)
  await page.getByRole('tab', { name: '客户地址' }).click()
  await pick(page, '省市区')
  await page.getByRole('tab', { name: '联系人' }).click()
}

async function fillContact(page: Page, phone: string) {
  const fields = { 请输入姓名: '钱卫东', 请输入职务: '车队长' }
  for (const [placeholder, text] of Object.entries(fields))
    await page.getByPlaceholder(placeholder).fill(text)
  await page.getByPlaceholder('请输入手机号或座机号').first().fill(phone)
}

test('a scene customer is created although the central CRM refuses it', async ({ page, backend }) => {
  const company = '北岭建材集团有限公司'
  await openAs(page, backend, '13800138002', 'createCustom?customerCate=1&customerCateName=场景客户')
  await page.getByPlaceholder('请输入公司名称查找').fill('北岭建材')
  await button(page, '保存').click()
  await expect(toastOf(page)).toHaveText('请在公司列表中选择公司名称')

  await chooseCompany(page, company)
  await expect(page.getByPlaceholder('请输入新能源保有量')).not.toHaveValue('')
  await fillCompany(page)
  await fillContact(page, '13705711111')
  await pick(page, '决策类型')
  await button(page, '保存').click()
  await expect(toastOf(page)).toHaveText('请选择联系人一性别')
  await pick(page, '性别')
  await button(page, '保存').click()
  await expect(toastOf(page)).toHaveText('该企业在CRM中已冻结，不能生成客户编号')

  const customers = await found(page, company)
  expect(customers).toHaveLength(1)
})

test('a fleet with a known contact is merged only when the user wants it', async ({ page, backend }) => {
  const phone = '13705722222'
  const create = async (company: string) => {
    await page.goto('/#/marketing/crm/client/createCustom?customerCate=2&customerCateName=车队客户')
    await chooseCompany(page, company)
    await expect(page.getByPlaceholder('请输入新能源保有量')).not.toHaveValue('')
    await fillCompany(page)
    await fillContact(page, phone)
    for (const label of ['性别', '决策类型']) await pick(page, label)
    await button(page, '保存').click()
  }
  await openAs(page, backend, '13800138002', 'createCustom')
  await create('恒远物流有限公司')
  await expect.poll(async () => (await found(page, phone)).length).toBe(1)

  await create('恒远冷链运输有限公司')
  await expect(button(page, '合并(5S)')).toBeDisabled()
  await button(page, '不合并').click()
  await expect.poll(async () => (await found(page, phone)).length).toBe(2)

  await create('岚川市恒远供应链管理有限公司')
  await row(page, '重复客户').click()
  await button(page, '确定').click()
  await button(page, '合并').click({ timeout: 10_000 })
  await expect(page.getByRole('dialog', { name: '发现重复客户' })).toBeHidden()
  await expect.poll(async () => (await found(page, phone)).length).toBe(2)
})

test('the registry tells whose a company is, and its manager decides who gets it', async ({
  page,
  backend,
}) => {
  await openAs(page, backend, '13800138001', 'createCustom?customerCate=1')
  const { list } = await ask(page, 'customer/pool', { customerCate: 1, pageNum: 1, pageSize: 50 })
  const mine = '陈立'
  // The oldest: other stories make new ones.
  const [other, wanted] = list.filter((one: any) => one.chargePerson !== mine && one.canSelected).slice(-2)

  const request = async (name: string) => {
    await page.goto('/#/marketing/crm/client/createCustom?customerCate=1&customerCateName=场景客户')
    await chooseCompany(page, name)
    await expect(page.getByRole('dialog', { name: '已有该场景客户信息' })).toBeVisible()
    await button(page, '确定').last().click()
    await page.getByRole('button', { name: /^成为责任人/ }).click()
    await expect(page.getByRole('alertdialog', { name: '申请已提交' })).toBeVisible()
    await button(page, '知道啦').click()
  }
  await request(wanted.name)
  await backend.decide(wanted.name)
  expect(await found(page, wanted.name)).toMatchObject([{ id: wanted.id }])

  await request(other.name)
  await backend.decide(other.name, 'reject')
  expect(await found(page, other.name)).toEqual([])
})

test('a fleet becomes a person once the manager agrees', async ({ page, backend }) => {
  await openAs(page, backend, '13800138002', 'createCustom?customerCate=2')
  const { list } = await ask(page, 'customer/list', { customerCate: 2, pageNum: 1, pageSize: 50 })
  const { id, name } = list.at(-1)
  const category = async () => (await found(page, '13705733333')).map((one: any) => String(one.customerCate))

  await page.goto(`/#/marketing/crm/client/customDetail?customId=${id}&customerCate=2`)
  await expect(page.getByRole('heading', { name })).toBeVisible()
  await pick(page, '场景类型')
  await row(page, '客户类型').click()
  await page.getByText('个人客户').filter({ visible: true }).click()
  await button(page, '确定').click()
  await page.getByPlaceholder('请输入客户姓名').fill('钱卫东')
  await page.getByPlaceholder('请输入手机号', { exact: true }).fill('13705733333')
  await button(page, '保存').click()
  await button(page, '确定').click()
  await expect(toastOf(page)).toHaveText('客户类型转换提交审批成功')
  await expect(row(page, '客户类型')).toContainText('车队客户')
  expect(await category()).toEqual([])

  await backend.decide(name)
  expect(await category()).toEqual(['3'])
})
