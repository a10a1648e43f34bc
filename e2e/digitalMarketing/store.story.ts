/*
 * Follows leads as they pass between people: handed out by a manager, moved to another store,
 * recommended by a buyer or given to a colleague. The phone plays the person who acts, while
 * `backend.as` reads the lists of those who give and receive, so a lead can be seen to leave one
 * and reach the other. Ids and numbers are read before the first change, because afterwards the
 * old owner's lists no longer show the lead.
 */
import { getMyClueList } from '@/api/digitalMarketing/leadLists'
import { getMyClueDetail } from '@/api/digitalMarketing/leads'
import { getRevisit, queryMyRevisitList } from '@/api/digitalMarketing/revisits'
import { saleAgentList, storeAgentList } from '@/api/digitalMarketing/pending'
import { cast, expect, spare, test, today } from '@e2e/support'
import { storeCast } from '@server/digitalMarketing/cast'
import { leadAt, wholeList } from './leads'

const { nanjingManager, nanjingFirst, nanjingSecond, nanjingThird } = storeCast
/**
 * Spread into later queries, so a test can override the tab and keep the page size.
 */
const firstTab = { commissionType: 0, ...wholeList }

test('seven leads go to three people, and come back when nobody calls', async ({ phone, backend, clock }) => {
  spare('restart', 'what is ticked in a list is ticked again')
  spare('once', 'a pull unticks what was ticked')
  const manager = backend.as(nanjingManager)
  // The ids are kept before anything is handed out, to recognise these seven leads in other
  // people's lists.
  const ids = (await manager(storeAgentList, firstTab)).list.map(lead => lead.id)
  await phone.signIn(nanjingManager)
  await phone.page.getByRole('checkbox', { name: '全选' }).click()
  await phone.tap('分配')
  const popup = phone.dialog('请选择分配人员')
  await expect(popup.locator('.count')).toHaveCount(3)
  await popup.getByRole('checkbox', { name: '全选' }).click()
  await phone.tap('平均分配')
  // Seven leads among three people give 2 each, and the one left over goes to the first: 3, 2, 2.
  await expect(popup.locator('.count')).toHaveText(['3', '2', '2'])
  // Taking one away leaves a lead without an owner, so the confirmation is refused until it is
  // given back.
  await phone.tap('少分给江一舟')
  await phone.tap('确认')
  await phone.expectToast('线索还未分配完，请分配完线索')
  await phone.tap('多分给江一舟')
  await phone.tap('确认')
  await phone.expectToast('线索分配成功')
  await expect(phone.text('暂无待办')).toBeVisible()

  // Counts just the leads of this test, since the lists may hold others too.
  const amongThem = ({ list }: { list: { id: string }[] }) => list.filter(({ id }) => ids.includes(id)).length
  const shares = [nanjingFirst, nanjingSecond, nanjingThird].map(one =>
    backend.as(one)(saleAgentList, firstTab),
  )
  // `Promise.all` keeps the order of the people, so the shares can be compared one by one with the
  // counts of the popup.
  expect((await Promise.all(shares)).map(amongThem)).toEqual([3, 2, 2])
  // With the clock at 23:31 of the same day and no call made, all seven must be in the manager's
  // other tab.
  await clock.set(`${today} 23:31`)
  expect(amongThem(await manager(storeAgentList, { ...firstTab, commissionType: 1 }))).toBe(7)
})

test('after "全选" only the marked leads are handed out, and a closed popup keeps its counts', async ({
  phone,
  page,
}) => {
  spare('restart', 'what is ticked in a list is ticked again')
  spare('double', 'counts the taps')
  await phone.signIn(cast.provinceManager, '/digitalMarketing/clue/temporaryFailure/index')
  await page.getByRole('checkbox', { name: '全选' }).click()
  await expect(phone.text('已选 8 条')).toBeVisible()
  // Unticks one of the eight that were marked, which leaves seven to hand out.
  await phone.card('暂败').getByRole('checkbox').first().click()
  await phone.tap('分配')
  await phone.tap('多分给陈立')
  // Closing must not lose the count. Opened again, the popup still gives 陈立 one of the seven
  // leads, so 6 remain.
  await phone.tap('关闭')
  await phone.tap('分配')
  await expect(phone.dialog()).toContainText(/共7条线索，分配给1人\s*剩余可分配：6/)
})

test('a new registration city moves the lead, once its manager agrees', async ({ phone, backend }) => {
  const chen = backend.as(cast.salesperson)
  const { id, name, phone: number } = await leadAt(chen, 40)
  // The list is opened first and the detail on top of it, because the test expects to be back in
  // the list after the submit.
  await phone.signIn(cast.salesperson, '/digitalMarketing/clue/myClues/index', { type: 2 })
  await phone.open('/digitalMarketing/clue/myClues/detail', { id, ismanager: 'false' })
  await phone.tap('添加备注')
  await phone.fill({ 跟进备注: '改在苏州上牌' })
  await phone.pick('上牌地点', '江苏省', '苏州市')
  await phone.tap('提交')
  await phone.answer('如修改上牌地点会将此线索转出到南京交付中心,请确定是否修改上牌地点')
  await phone.expectPage('/digitalMarketing/clue/myClues/index')
  await phone.openTile('我的转推')
  await expect(phone.card(number)).toContainText('审批中')

  await phone.signIn(cast.provinceManager, '/office/myTodo/index')
  // The request is found by 'ZT' followed by the lead's id.
  await phone.search(`ZT${id}`)
  await phone.card(`“${name}”申请转到南京交付中心`).click()
  await phone.button('同意', phone.card(number)).click()
  await phone.answer('是否同意转推审批')
  await expect(phone.card(number)).toHaveCount(0)

  await phone.signIn(nanjingManager)
  await expect(phone.card(number)).toContainText('待分配')
  // The lead has left the salesperson altogether: even asking for it by its id is rejected.
  await expect(chen(getMyClueDetail, { id })).rejects.toMatchObject({ message: '线索不存在' })
})

test('a satisfied buyer recommends another at the second revisit', async ({ phone, backend }) => {
  spare('restart', 'the list below opens with its first tab')
  const chen = backend.as(cast.salesperson)
  const [buyer] = (await chen(queryMyRevisitList, { tabType: 2, source: 1, ...wholeList })).list
  // The number of an existing lead is entered first, to see that a recommendation of someone known
  // is refused.
  const { phone: known } = await leadAt(chen, 40)
  await phone.signIn(cast.salesperson)
  await phone.openTile('我的回访')
  await phone.tab('二次待回访').click()
  await phone.card(buyer.phone).click()
  await phone.tap('填写二次回访')
  await phone.page.getByRole('radio', { name: '已接通' }).click()
  await phone.page.getByRole('radio', { name: '满意', exact: true }).click()
  await phone.fill({ 推荐购车线索姓名: '钱师傅', 推荐购车线索手机号: known, 回访备注: '很满意' })
  await expect(phone.text('线索已存在 不可录入')).toBeVisible()
  await phone.fill({ 推荐购车线索手机号: '13900000088' })
  await expect(phone.text('线索可录入')).toBeVisible()
  await phone.tap('确认提交')
  await phone.expectToast('保存回访成功')
  // The buyer was the one entry in this tab, so it is empty after the revisit.
  await expect(phone.text('暂无回访')).toBeVisible()

  expect((await chen(getRevisit, { clueId: buyer.id, visitType: 2 })).calls![0]).toMatchObject({
    remark: '很满意',
  })
  // The recommended person must have become exactly one new lead, found by the number that was
  // accepted.
  const { list } = await chen(getMyClueList, { reqStatus: 1, customerData: '13900000088', ...wholeList })
  expect(list).toMatchObject([{ name: '钱师傅' }])
})

test('a record closes a hotline order', async ({ phone }) => {
  await phone.signIn(cast.salesperson)
  await phone.openTile('我的400')
  await expect(phone.tab(/待办工单\s*2/)).toBeVisible()
  await phone.card('400商机').first().click()
  await phone.tap('关闭工单')
  // Spaces alone do not count as a record, so the button stays disabled.
  await phone.fill({ '沟通记录：': '  ' })
  await expect(phone.button('确认')).toBeDisabled()
  await phone.fill({ '沟通记录：': '已回电' })
  await phone.tap('确认')
  await phone.expectToast('操作成功')
  await expect(phone.button('关闭工单')).toHaveCount(0)
  await phone.tap('返回')
  await expect(phone.tab(/待办工单\s*1/)).toBeVisible()
})

test('a lead is edited and handed to a colleague who was searched for', async ({ phone, page, backend }) => {
  const { id, phone: number } = await leadAt(backend.as(cast.salesperson), 10)
  await phone.signIn(cast.salesperson, '/digitalMarketing/clue/myClues/index')
  await phone.card(number).click()
  await phone.tap('编辑')
  await phone.pick('付款方式', '免息')
  await phone.tap('保存')
  await phone.expectToast('操作成功')
  await phone.tap('转交')
  await phone.search('方')
  // The search must narrow the colleagues to one before the choice is made.
  await expect(page.getByRole('option')).toHaveCount(1)
  await page.getByRole('option', { name: '方子昂' }).click()
  await phone.tap('确认')
  await phone.expectToast('转交成功')
  await phone.expectPage('/digitalMarketing/clue/myClues/index')
  await expect(phone.card(number)).toHaveCount(0)
  // Read as the receiving colleague, the lead shows both that it has arrived and that the edit
  // made before the transfer came with it.
  expect(await backend.as(storeCast.secondConsultant)(getMyClueDetail, { id })).toMatchObject({
    purchaseMethod: '免息',
  })
})
