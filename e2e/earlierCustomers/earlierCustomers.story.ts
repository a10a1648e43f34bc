/*
 * Drives the older customer pages through creating, editing, handing on and the stages of a sale.
 * What they save is read back through the same calls that the backend offers for
 * `internationalBook` and `salesBook`, to see that these forms lose nothing of a record. Drafts
 * and chosen activities travel through the phone's storage, so several checks look at its keys.
 * Rules that fail a limited number of requests show how the pages recover, and their place among
 * the steps decides which load they hit.
 */
import { demoCustomerId as id } from '@/api/earlierCustomers'
import { internationalBook } from '@/api/gcustomer/crm'
import { salesBook } from '@/api/marketing/crm'
import { cast, expect, spare, test, type Phone } from '@e2e/support'
import { internationalCast } from '@server/gcustomer/cast'

const { representative } = internationalCast
const firstPage = { pageNum: 1, pageSize: 50 }

async function addLabel(phone: Phone, name: string) {
  await phone.tap('用户标签')
  await phone.tap(name)
  await phone.tap('确定')
  // The button to remove the label appears once it is on the form, so the next label is not added
  // too early.
  await expect(phone.button(`删除${name}`)).toBeVisible()
}

test('the old form abroad makes a person with two labels and an activity, which a later save keeps', async ({
  phone,
  backend,
}) => {
  spare('once', 'the user would locate the customer again')
  const ask = backend.as(representative)
  await phone.simulate({ position: { longitude: 120.15, latitude: 30.27 } })
  await phone.signIn(representative)
  await phone.openTile('旧版建客户')
  // The address is filled in from the simulated position. Waiting for it keeps the save from
  // running before the place is known.
  await expect(phone.field('详细地址')).not.toHaveValue('')
  await phone.tap('保存')
  await phone.expectToast('请输入客户姓名')
  await phone.fill({ 客户姓名: '林远帆', 客户电话: '13900002222' })

  await phone.tab('用户标签').click()
  await addLabel(phone, '投标中')
  await addLabel(phone, '右舵市场')

  await phone.tab('客户来源').click()
  await phone.tap('新增客户来源')
  await phone.pick('客户来源', '活动')
  // The activity is chosen on a page of its own, and its time appears in the form after the
  // return.
  await phone.row('活动').click()
  await phone.expectPage('/gcustomer/activity/index')
  await phone.card('开业典礼').first().click()
  await expect(phone.row('活动时间')).toBeVisible()

  await phone.tap('保存')
  await phone.expectToast('新建客户成功')
  await phone.expectPage('/gcustomer/client/index')
  // A successful save has to remove the draft, or the next new customer would begin with it.
  expect(await phone.stored('customerParmas')).toBeFalsy()
  await phone.card('林远帆').click()
  await expect(phone.text('浙江省').first()).toBeVisible()

  const query = { nameOrPhone: '林远帆', ...firstPage }
  // A customer made abroad must not turn up in the domestic pool, so the same query finds nothing
  // there.
  expect((await backend.as(cast.salesperson)(salesBook.getCustomerPoolList, query)).list).toEqual([])
  const { list } = await ask(internationalBook.getCustomerList, query)
  // Both labels are kept in one text, joined by a comma in the order in which they were added.
  expect(list).toMatchObject([{ customerLabel: '投标中,右舵市场' }])

  await phone.open('/gcustomer/client/detail', { id: list[0].id })
  await phone.tap('编辑')
  // Submits with nothing changed, to see that the source with its activity survives an ordinary
  // save.
  await phone.tap('提交')
  await phone.expectToast('保存成功')
  const { sources } = await ask(internationalBook.getCustomerDetail, { id: list[0].id })
  expect(sources).toMatchObject([{ activityName: expect.stringContaining('开业典礼') }])
})

test('a form that is left takes its labels and its draft along', async ({ phone }) => {
  await phone.signIn(representative)
  await phone.openTile('旧版建公司')
  await phone.tab('用户标签').click()
  await addLabel(phone, '投标中')
  // Puts an activity into the storage by hand, so that leaving the form has one to clear.
  await phone.store({ activeData: { id: 1, name: '巡展' } })
  expect(await phone.stored('customerParmas')).toBeTruthy()
  await phone.tap('返回')
  await phone.answer('有未保存的数据')
  await phone.expectPage('/gcustomer/client/index')
  // The three keys are polled, as they may be cleared a moment after the page has changed.
  for (const key of ['customerParmas', 'activeData', 'customerExistenceIdArr'])
    await expect.poll(() => phone.stored(key)).toBeFalsy()
})

test('the old sales detail corrects a decision maker, and hands the customer on', async ({
  phone,
  backend,
}) => {
  spare('away', 'the refresh of the return meets the failure')
  const ask = backend.as(cast.salesperson)
  // Works on a copy of the demo customer under another name, so editing it and handing it on leave
  // the original as it was.
  const { id: newId } = await ask(salesBook.addCustomer, {
    ...(await ask(salesBook.companyDetail, { id })),
    name: '杭州新来的车队',
  })
  // The state before the edit is kept to compare the contacts and the category with it after the
  // save.
  const before = await ask(salesBook.companyDetail, { id: newId })

  await phone.signIn(cast.salesperson)
  await phone.open('/marketing/crm/client/detail', { id: before.id })
  await phone.tap('编辑')
  await phone.tab('客户购车决策者').click()
  await phone.tap('新增决策者')
  await phone.fill({ 客户姓名: 'Tom', 手机号: '13900003333' })
  await phone.pick('客户角色', '老板')
  // Moves to another tab before the submit. The error about the name 'Tom' must then bring the
  // form back to the tab where the mistake is.
  await phone.tab('备注').click()
  await phone.tap('提交')
  await phone.expectToast('决策者姓名输入有误')
  await expect(phone.tab('客户购车决策者')).toHaveAttribute('aria-selected', 'true')
  await phone.field('客户姓名').first().fill('汤姆')
  await phone.tap('提交')
  await phone.expectToast('保存成功')
  const { contactInfos, customerCate } = before
  // The form edits the decision makers, and saving them must leave the contacts and the category
  // untouched.
  expect(await ask(salesBook.companyDetail, { id: before.id })).toMatchObject({ contactInfos, customerCate })

  await phone.tap('编辑')
  await phone.field('客户姓名').first().fill('不要了')
  // Fails just the next load, which is the one after the cancelled edit. The page must still drop
  // '不要了' and show the saved name '汤姆', though it gets no fresh record.
  await backend.rule({ path: salesBook.getCustomerDetail.path, status: 500, body: {}, times: 1 })
  await phone.tap('取消')
  await phone.answer('有未保存的数据')
  await phone.expectToast('网络超时')
  await expect(phone.row('客户姓名').first()).toContainText('汤姆')

  await phone.tap('转让')
  await phone.answer('转让客户')
  // Confirming without a colleague is refused, and the choice made afterwards completes the
  // transfer.
  await phone.expectToast('请选择转让人员')
  await phone.choose('李娜')
  await phone.expectToast('转让成功')
  await phone.expectPage('/pages/index')
  // The person in charge is read after the request has been decided, as the transfer waits for
  // approval.
  await backend.decide('转让给李娜')
  expect((await ask(salesBook.companyDetail, { id: before.id })).chargePerson).toBe('李娜')
})

test('a customer goes through the stages, and the round into the history', async ({ phone, backend }) => {
  spare(['lost', 'slow', 'once', 'away'], 'makes a try fail itself')
  async function confirm(button: string, question: string) {
    await phone.tap(button)
    await phone.answer(question)
    // The same question comes up several times in a row. Waiting until it is hidden keeps the next
    // call from answering the old dialog.
    await expect(phone.text(question)).toBeHidden()
  }

  await phone.signIn(representative)
  // The record and its work items each fail once, so the page opens with an error and a single
  // retry loads both.
  for (const { path } of [internationalBook.getCustomerDetail, internationalBook.customerWorkItem])
    await backend.rule({ path, status: 500, body: {}, times: 1 })
  await phone.openTile('销售阶段')
  await phone.tap('重试')
  await expect(phone.text('第3阶段 建立信任')).toBeVisible()
  await phone.tab('竞品分析').first().click()
  await phone.tap('删除竞品分析一')
  await phone.answer('确认要删除竞品分析一吗？')
  await phone.tap('新增竞品分析')
  await phone.tab('备注').click()
  // This remark is left unsaved on purpose: starting a new round later has to save it.
  await phone.fill({ 备注: '还没保存的话' })

  await phone.tap(/ 阶段工作$/)
  // The way back is refused while work of this stage is marked as done.
  await phone.tap('上一阶段')
  await phone.expectToast('请取消所有已完成的工作')
  // Ticks the last open piece of work, which completes the stage and allows the next one.
  await phone.page.getByRole('checkbox', { name: '邀请参观或试驾' }).click()
  await expect(phone.text('工作全部完成啦！请及时进入下一个阶段！')).toBeVisible()
  // Goes from stage 3 to 6, waiting for each heading so that the next tap meets the new stage.
  for (const stage of ['04.当前阶段-挖掘需求', '05.当前阶段-提供方案', '06.当前阶段-签约成交']) {
    await confirm('下一阶段', '是否确定进入下阶段')
    await expect(phone.page.getByRole('heading', { name: stage })).toBeVisible()
  }
  await confirm('完 成', '是否确定完成阶段工作')
  await expect(phone.button('开启新阶段')).toBeEnabled()
  // The save first loads the record. Only the load after it fails.
  const { path } = internationalBook.getCustomerDetail
  await backend.rule({ path, times: 1 })
  await backend.rule({ path, status: 500, body: {}, times: 1 })
  await confirm('开启新阶段', '是否确定开启新阶段')
  await expect(phone.button('保存')).toBeHidden()
  // The failure came after the save, so a retry is enough and the new round is not started twice.
  await phone.tap('重试')

  await expect(phone.text('第1阶段')).toBeVisible()
  await phone.tab('历史阶段工作').click()
  // The first stage now appears twice, once in the new round and once in the history.
  await expect(phone.text('01 找到场景')).toHaveCount(2)
  await phone.tab('竞品分析').nth(1).click()
  await expect(phone.text('暂无数据')).toBeVisible()
  const saved = await backend.as(representative)(internationalBook.getCustomerDetail, { id })
  // Read from the backend before the button is pressed below, so the remark can only have been
  // saved by the start of the new round.
  expect(saved.remark).toBe('还没保存的话')

  await phone.tap('保存')
  await phone.expectToast('保存成功')
  await phone.tap(/ 阶段工作$/)
  await phone.tap('去完善公司信息')
  await expect(phone.field('客户电话')).toBeVisible()
})
