import { cast, expect, spare, test, type Ask } from '@e2e/support'
import { salesBook } from '@/api/marketing/crm'
import { chooseCompany, fillCompany, fillContact } from './steps'

const form = '/marketing/crm/client/createCustom'
const firstPage = { pageNum: 1, pageSize: 50 }

const found = async (ask: Ask, nameOrPhone: string) =>
  (await ask(salesBook.getCustomerList, { nameOrPhone, ...firstPage })).list

test('a scene customer is created although the central CRM refuses it', async ({ phone, page, backend }) => {
  const company = '北岭建材集团有限公司'
  const ask = backend.as(cast.provinceManager)
  await phone.signIn(cast.provinceManager, form, { customerCate: 1, customerCateName: '场景客户' })
  await page.getByPlaceholder('请输入公司名称查找').fill('北岭建材')
  await phone.tap('保存')
  await phone.expectToast('请在公司列表中选择公司名称')

  await chooseCompany(phone, company)
  await expect(page.getByPlaceholder('请输入新能源保有量')).not.toHaveValue('')
  await fillCompany(phone)
  await fillContact(phone, '13705711111')
  await phone.pick('决策类型')
  await phone.tap('保存')
  await phone.expectToast('请选择联系人一性别')
  await phone.pick('性别')
  await phone.tap('保存')
  await phone.expectToast('该企业在CRM中已冻结，不能生成客户编号')

  const customers = await found(ask, company)
  expect(customers).toHaveLength(1)
})

test('a fleet with a known contact is merged only when the user wants it', async ({
  phone,
  page,
  backend,
  clock,
}) => {
  const number = '13705722222'
  const isSaved = () => expect(page.getByRole('searchbox', { name: '客户名称 / 电话' })).toBeVisible()
  const fillIn = async (company: string) => {
    await isSaved() // the list shows again after the last save
    await phone.open(form, { customerCate: 2, customerCateName: '车队客户' })
    await chooseCompany(phone, company)
    await expect(page.getByPlaceholder('请输入新能源保有量')).not.toHaveValue('')
    await fillCompany(phone)
    await fillContact(phone, number)
    for (const label of ['性别', '决策类型']) await phone.pick(label)
  }
  const saveKnown = () =>
    Promise.all([phone.glimpse('button:disabled', /^合并\([1-5]S\)$/), phone.tap('保存')])
  const ask = backend.as(cast.provinceManager)
  await phone.signIn(cast.provinceManager, '/marketing/crm/client/index')
  await fillIn('恒远物流有限公司')
  await phone.tap('保存')
  await expect.poll(async () => (await found(ask, number)).length).toBe(1)

  await fillIn('恒远冷链运输有限公司')
  await saveKnown()
  await phone.tap('不合并')
  await expect.poll(async () => (await found(ask, number)).length).toBe(2)

  await fillIn('岚川市恒远供应链管理有限公司')
  await saveKnown()
  await clock.pass(5000)
  await phone.pick('重复客户')
  await phone.tap('合并')
  await isSaved()
  expect(await found(ask, number)).toHaveLength(2)
})

test('the registry tells whose a company is, and its manager decides who gets it', async ({
  phone,
  page,
  backend,
}) => {
  spare('restart', 'the form that waits below brings its company back')
  const ask = backend.as(cast.salesperson)
  await phone.signIn(cast.salesperson, '/marketing/crm/client/index')
  const { list } = await ask(salesBook.getCustomerPoolList, { customerCate: 1, ...firstPage })
  const mine = cast.salesperson.name
  const [other, wanted] = list.filter(one => one.chargePerson !== mine && one.canSelected).slice(-2)

  const request = async (name: string) => {
    await phone.open(form, { customerCate: 1, customerCateName: '场景客户' })
    await chooseCompany(phone, name)
    await expect(page.getByRole('dialog', { name: '已有该场景客户信息' })).toBeVisible()
    await phone.tap('确定')
    await page.getByRole('button', { name: /^成为责任人/ }).click()
    await expect(page.getByRole('alertdialog', { name: '申请已提交' })).toBeVisible()
    await phone.tap('知道啦')
  }
  await request(wanted.name)
  await backend.decide(wanted.name)
  expect(await found(ask, wanted.name)).toMatchObject([{ id: wanted.id }])

  await request(other.name)
  await backend.decide(other.name, 'reject')
  expect(await found(ask, other.name)).toEqual([])
})

test('a fleet becomes a person once the manager agrees', async ({ phone, page, backend }) => {
  const ask = backend.as(cast.provinceManager)
  const { list } = await ask(salesBook.getCustomerList, { customerCate: 2, ...firstPage })
  const { id, name } = list.at(-1)!
  const category = async () => (await found(ask, '13705733333')).map(one => String(one.customerCate))

  await phone.signIn(cast.provinceManager, '/marketing/crm/client/customDetail', {
    customId: id,
    customerCate: 2,
  })
  await expect(page.getByRole('heading', { name })).toBeVisible()
  await phone.pick('场景类型')
  await phone.pick('客户类型', '个人客户')
  await page.getByPlaceholder('请输入客户姓名').fill('钱卫东')
  await page.getByPlaceholder('请输入手机号', { exact: true }).fill('13705733333')
  await phone.tap('保存')
  await phone.tap('确定')
  await phone.expectToast('客户类型转换提交审批成功')
  await expect(phone.row('客户类型')).toContainText('车队客户')
  expect(await category()).toEqual([])

  await backend.decide(name)
  expect(await category()).toEqual(['3'])
})
