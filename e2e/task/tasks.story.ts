import type { Page } from '@playwright/test'
import { expect, signIn, test, toastOf } from '@e2e/support'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

async function choosePerson(page: Page, role: string, department: string, name: string) {
  await page.locator('.row', { hasText: role }).getByRole('button', { name: '添加' }).click()
  await page.getByRole('button', { name: new RegExp(`^${department} \\d+人`) }).click()
  await page.getByRole('checkbox', { name }).click()
  await button(page, '提交').last().click()
}

test('a task is created, and closed by its supervisor alone', async ({ page, browser, backend, story }) => {
  const task = `冬季巡检 ${story}`
  await signIn(page, backend, '13800138000')
  await expect(page).toHaveURL(/pages\/index/)
  await page.goto('/#/pages/task/index')
  await button(page, '新增任务').click()
  await button(page, '提交').click()
  await expect(toastOf(page)).toHaveText('请输入任务名称')

  await page.getByLabel('任务名称').fill(task)
  await page.getByLabel('任务内容').fill('巡检全部在修车辆')
  for (const row of ['任务类型', '考核日期']) {
    await page.locator('.row', { hasText: new RegExp(`^${row}`) }).click()
    await button(page, '确定').click()
    await expect(button(page, '确定')).toBeHidden()
  }
  await choosePerson(page, '任务下达人', '服务部', '吴志强')
  await choosePerson(page, '督办人', '综合管理部', '赵敏')
  await choosePerson(page, '主责任人', '服务部', '林晓航')
  await button(page, '提交').click()
  await expect(toastOf(page)).toHaveText('操作成功')

  await page.getByRole('button', { name: '我创建的' }).click()
  await page.getByText(task).click()
  await button(page, '申请变更').click()
  await page.getByRole('radio', { name: '结项' }).click()
  await button(page, '提交').click()
  await expect(toastOf(page)).toHaveText('请填写申请说明或原因！')
  await page.getByLabel('结项说明').fill('全部车辆已巡检')
  await button(page, '提交').click()
  await expect(button(page, '申请变更')).toBeVisible()
  const address = page.url()

  const decide = async (phone: string, answer: string) => {
    const desk = await browser.newPage()
    await signIn(desk, backend, phone)
    await expect(desk).toHaveURL(/pages\/index/)
    await desk.goto(address)
    await button(desk, '审批').click()
    await button(desk, '提交').click()
    await expect(toastOf(desk)).toHaveText(answer)
    await desk.close()
  }
  await decide('13800138005', '只有任务的督办人可以审批') // has the same name
  await decide('13800138004', '审批成功')

  await page.reload()
  await page.getByRole('tab', { name: '变更信息' }).click()
  await expect(page.getByText('由赵敏审批通过。')).toBeVisible()
})
