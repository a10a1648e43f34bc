/*
 * Plays one manager's allocation of two customers, from the ticks in the list through the approval
 * to the list as it stands afterwards. The two names read from the cards at the start tie the
 * steps together: one is looked for in the approval record, and both are searched for in the list.
 * The owner can be checked only once `backend.decide` has settled the request.
 */
import { cast, expect, spare, test } from '@e2e/support'

const list = '/marketing/crm/client/index'

test('a manager allocates customers, who change hands once that is approved', async ({
  phone,
  page,
  backend,
}) => {
  spare('restart', 'what is ticked in a list is ticked again')
  await phone.signIn(cast.provinceManager, list)
  await phone.tab('区域客户池').click()
  await page.getByRole('button', { name: '分配客户' }).click()
  // Without `exact` the name would also match '分配客户', which contains it, and the click would find
  // two buttons.
  const allocate = page.getByRole('button', { name: '分配', exact: true })
  await allocate.click()
  await phone.expectToast('请选择需要分配的客户')

  const free = phone
    .card(/责任人：(陈立|周宁)/)
    .filter({ has: page.getByRole('checkbox', { disabled: false }) })
  const names: string[] = []
  // The locator is evaluated anew for each index, so a ticked card must keep its checkbox enabled,
  // or `nth(1)` would skip a card.
  for (const nth of [0, 1]) {
    const card = free.nth(nth)
    const label = await card.getByRole('checkbox').getAttribute('aria-label')
    names.push(label!.split('/')[0]) // a person's phone number follows
    await card.click()
  }
  await allocate.click()
  const sheet = page.getByRole('dialog', { name: '客户分配' })
  await expect(sheet).toContainText('你当前选中了2个客户')
  await sheet.getByRole('button', { name: '分配' }).click()
  await phone.expectToast('请选择客户经理')
  await sheet.getByRole('option', { name: '李娜' }).click()
  await sheet.getByRole('button', { name: '分配' }).click()
  await phone.expectToast('操作成功')

  await page.getByRole('button', { name: '审批记录' }).click()
  const record = phone.card('分配客户数：2').first()
  await expect(record).toContainText('待审批')
  await backend.decide('分配给李娜')
  // Leaving the records and opening them again lets the new state come from a page that was opened
  // after the decision.
  await page.goBack()
  await page.getByRole('button', { name: '审批记录' }).click()
  await expect(record).toContainText('已通过')
  await record.click()
  await expect(phone.card(names[0])).toContainText('分配至：李娜')

  await phone.open(list)
  await phone.tab('区域客户池').click()
  for (const name of names) {
    await phone.search(name)
    await expect(phone.card(name).first()).toContainText('责任人：李娜')
  }
})
