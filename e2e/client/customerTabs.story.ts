import type { Page } from '@playwright/test'
import { ask, button, openAs, pick, row } from './customerBook'
import { expect, simulate, test, toastOf, type Backend } from '@e2e/support'

const photo = 'resources/icon.png'
const tab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true })

/** Opens one of the user's fleets: the oldest that fits, as other stories create and allocate the newest. */
async function openFleet(page: Page, backend: Backend, phone: string, fits: (fleet: any) => unknown) {
  await openAs(page, backend, phone, 'index')
  const { list } = await ask(page, 'customer/list', { customerCate: 2, pageNum: 1, pageSize: 50 })
  const { id, name } = list.findLast(fits)
  await page.goto(`/#/marketing/crm/client/customDetail?customId=${id}&customerCate=2`)
  await expect(page.getByRole('heading', { name })).toBeVisible()
  return { id, name }
}

test('a place where a customer can be found is chosen on the map, and waits for its approval', async ({
  page,
  backend,
}) => {
  await simulate(page, { position: { longitude: 120.15, latitude: 30.27 } })
  const { id, name } = await openFleet(page, backend, '13800138001', () => true)
  await tab(page, '客户地址').click()
  await button(page, '新增客户常驻地').click()
  await button(page, '提交').click()
  await expect(toastOf(page)).toHaveText('请在地址列表或者地图中选择位置')

  await page.getByPlaceholder('请输入常驻地说明').fill('夜间停车场')
  await tab(page, '备注').click()
  await page.getByPlaceholder('请输入备注信息').fill('周三下午可以拜访')
  await tab(page, '客户地址').click()
  await expect(page.getByPlaceholder('请输入常驻地说明')).toHaveValue('夜间停车场')

  await button(page, '地图选点').click()
  await page.getByPlaceholder('请输入地点关键词').fill('西湖')
  await button(page, '搜索').click()
  await page.getByRole('option', { name: '西湖物流园' }).click()
  await button(page, '确定').click()
  const chooser = page.waitForEvent('filechooser')
  await button(page, '添加照片').click()
  await (await chooser).setFiles(photo)
  await button(page, '提交').click()
  await expect(toastOf(page)).toHaveText('提交成功')
  await expect(page.getByText('审批中', { exact: true })).toBeVisible()
  for (const action of ['提交', '删除', '编辑', '移除']) await expect(button(page, action)).toHaveCount(0)

  await backend.decide(name)
  const { data } = await ask(page, `customer/addresses?customerId=${id}`)
  expect(data).toMatchObject([{ areaName: '西湖区', remark: '夜间停车场', auditStatus: 5 }])
})

test('a requirement needs trucks, and a reason before it is closed', async ({ page, backend }) => {
  const { id } = await openFleet(page, backend, '13800138002', fleet => !fleet.predictBuyTime)
  const requirement = async () => (await ask(page, `customer/${id}`)).intentionResps[0]
  const count = page.getByPlaceholder('请输入购车数量')
  const save = () => button(page, '保存').click()
  await tab(page, '用户需求').click()
  await button(page, '新增需求').click()
  await pick(page, '预计购车时间')
  await row(page, '意向购车').click()
  await page.getByRole('option').first().click()
  await button(page, '确认').click()
  await count.fill('0')
  await save()
  await expect(toastOf(page)).toHaveText('用户需求1的意向购车数量应大于0')
  await count.fill('3')
  await save()
  await expect(toastOf(page)).toHaveText('客户信息保存成功')
  expect(await requirement()).toMatchObject({ demandFlag: 1 })

  await button(page, '关闭意向').click()
  await button(page, '确定').click()
  await expect(toastOf(page)).toHaveText('关闭失败，请选择关闭原因')
  await button(page, '关闭意向').click()
  await row(page, '关闭原因').click()
  await page.getByRole('option', { name: '预算不足' }).click()
  await button(page, '确定').click()
  await save()
  await expect(toastOf(page)).toHaveText('客户信息保存成功')
  expect(await requirement()).toMatchObject({ demandFlag: 0, demandCloseReason: '预算不足' })
})
