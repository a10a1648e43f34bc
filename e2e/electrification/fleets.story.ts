/*
 * Checks the electrification pages where they depend on something outside the page: figures that
 * two pages share, links sent by the fleets' server, and cases that another user has decided.
 * linkTo supplies the ids and codes from those links, and the API plays the other user.
 */
import { auditFleetServiceApply, handlePreOrder } from '@/api/marketing/electrification'
import { cast, expect, spare, test } from '@e2e/support'
import { linkTo } from './links'

const root = '/marketing/crm/electrification'

test('a fleet has the same mileage in the list and in its report', async ({ phone }) => {
  await phone.signIn(cast.branchHead, `${root}/dailyOperateData/index`)
  await phone.tap('后一日')
  await phone.expectToast('今日数据暂未生成')
  await phone.tap('车队列表')
  await phone.expectPage(`${root}/dailyOperateData/fleetList`)
  const fleet = phone.card('日里程(km)').first()
  // The figure is the card's third bold text, and it has to be read before the click leaves the
  // list.
  const mileage = await fleet.locator('b').nth(2).innerText()
  await fleet.click()
  await phone.expectPage(`${root}/dailyOperateData/fleetDailyReport`)
  await expect(phone.text(`${mileage}日总里程(km)`)).toBeVisible()
})

test('an approver whose session has ended refuses an application, once', async ({ phone, backend }) => {
  await phone.signIn(cast.branchHead)
  // The app is left before the session is revoked, so it meets the ended session only when the
  // link is opened.
  await phone.page.goto('about:blank')
  await backend.revoke()
  const { code, auditor } = await linkTo(backend, 'approval/index')
  const decide = (auditor: string) =>
    backend.as(cast.salesperson)(auditFleetServiceApply, { code, auditor, auditResult: true })
  // The auditor of the second link is paired with the code of the first, and that combination must
  // be turned down.
  await expect(decide((await linkTo(backend, 'approval/index', 1)).auditor)).rejects.toThrow('您无权审批')

  await phone.page.goto(`/#${root}/approval/index?code=${code}&auditor=${auditor}`)
  await phone.tap('拒绝')
  await phone.expectToast('请填写意见')
  await phone.fill({ 意见: '车队已有经理' })
  await phone.tap('拒绝')
  await phone.expectToast('提交成功')
  await expect(phone.field('意见')).toBeHidden()
  await expect(phone.text('车队已有经理')).toBeVisible()
  // The form is gone from the page by now, so the second decision is sent straight to the API.
  await expect(decide(auditor)).rejects.toThrow('该申请已审批，请勿重复操作')
})

test("a region's manager passes a maintenance record from his to-dos", async ({ phone }) => {
  await phone.signIn(cast.provinceManager, '/office/myTodo/index')
  await phone.search('保养记录')
  await phone.text('保养记录：').first().click()
  await phone.tap('通过')
  await expect(phone.button('已通过')).toBeDisabled()
  await phone.tap('返回')
  await phone.expectPage('/office/myTodo/index')
})

test('a battery case that somebody else has handled shows no success', async ({ phone, backend }) => {
  spare('restart', 'the page shows it as soon as the user is back')
  const { id } = await linkTo(backend, 'orderProcess/index')
  await phone.signIn(cast.branchHead, `${root}/orderProcess/index`, { id })
  // Either 20 or 21 hours may be left.
  await expect(phone.text(/处理时限：2[01]时/)).toBeVisible()
  // The other user acts only after the page has loaded, so the page still offers a button for a
  // case that is already closed.
  await backend.as(cast.provinceManager)(handlePreOrder, { id, handleResult: '故障不属实', remark: '' })
  await phone.tap('提交')
  await phone.expectToast('该预工单已处理')
  await expect(phone.button('提交')).toBeHidden()
})
