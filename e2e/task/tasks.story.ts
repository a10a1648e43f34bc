/*
 * Follows one task from its creation through an edit to a request to close it, which the
 * supervisor has to approve. The creator does the first part; then the address of the task's
 * details is kept, so that others can sign in straight to the same task and try to decide.
 */
import { cast, expect, spare, test, type Phone } from '@e2e/support'
import { link } from '@/runtime/pages'
import type { Actor } from '@server/core/cast'

async function choosePerson(phone: Phone, role: string, department: string, name: string) {
  await phone.button(/添加/, phone.row(role)).click()
  // The entry shows the number of people after the department, as in "服务部 12人", so the pattern
  // allows for any number.
  await phone.tap(new RegExp(`^${department} \\d+人`))
  await phone.page.getByRole('checkbox', { name }).click()
  await phone.tap('提交')
}

test('a task is created, and closed by its supervisor alone', async ({ phone, page }) => {
  spare('once', 'a second tap on a person takes them out again')
  spare('restart', 'who is ticked in a sheet is ticked again')
  const task = '故事里的冬季巡检'
  await phone.signIn(cast.serviceAdvisor, '/pages/task/index')
  await phone.tap('新增任务')
  await phone.tap('提交')
  await phone.expectToast('请输入任务名称')

  await phone.fill({ 任务名称: task, 任务内容: '巡检全部在修车辆' })
  await phone.pick('任务类型')
  await phone.pickDate('考核日期', '2027-01-20')
  await choosePerson(phone, '任务下达人', '服务部', '吴志强')
  await choosePerson(phone, '督办人', '综合管理部', '赵敏')
  await choosePerson(phone, '主责任人', '服务部', '林晓航')
  await phone.tap('提交')
  await phone.expectToast('操作成功')

  await page.getByRole('button', { name: '我创建的' }).click()
  await page.getByText(task).click()
  await phone.tap('编辑')
  // The new name begins with the old one.
  await phone.fill({ 任务名称: `${task}和备用车` })
  await phone.tap('提交')
  await phone.expectPage('/pages/task/taskDetail')
  // Back from the details has to lead to the list, not to the edit form that was just submitted.
  await phone.pressBack()
  await phone.expectPage('/pages/task/taskList')
  await page.getByText(`${task}和备用车`).click()
  await phone.tap('申请变更')
  await page.getByRole('radio', { name: '结项' }).click()
  await phone.tap('提交')
  await phone.expectToast('请填写申请说明或原因！')
  await page.getByLabel('结项说明').fill('全部车辆已巡检')
  await phone.tap('提交')
  await expect(phone.button('申请变更')).toBeVisible()
  // The page's path and parameters are in the hash; slice(1) takes off the "#" before link turns
  // it into something signIn accepts.
  const detail = link(new URL(page.url()).hash.slice(1))

  const decide = async (who: Actor, answer: string) => {
    await phone.signIn(who, detail)
    await phone.tap('审批')
    await phone.tap('提交')
    await phone.expectToast(answer)
  }
  // The refusal comes first, while the request is still open. After the approval, it could be
  // refused merely for being decided already.
  await decide(cast.namesake, '只有任务的督办人可以审批')
  await decide(cast.supervisor, '审批成功')

  await phone.signIn(cast.serviceAdvisor, detail)
  await page.getByRole('tab', { name: '变更信息' }).click()
  await expect(page.getByText('由赵敏审批通过。')).toBeVisible()
})
