import { salesBook } from '@/api/marketing/crm'
import { cast, expect, spare, test } from '@e2e/support'
import { fillReport } from './fillReport'

const list = '/marketing/crm/visit/lostOrders/index'

test('a rejected report is deleted', async ({ phone, backend }) => {
  spare('restart', 'what is ticked in a list is ticked again')
  await phone.signIn(cast.secondSalesperson, list)
  await phone.tap('新增')
  await phone.row('客户').click()
  const own = await backend.as(cast.secondSalesperson)(salesBook.getCustomerList, {
    pageNum: 1,
    pageSize: 20,
    filterOwner: '1',
  })
  await phone.card(own.list.find(one => one.predictBuyTime)!.name).click()
  await phone.tap('确定')
  await fillReport(phone, '10')
  await phone.tap('提交')
  await phone.expectToast('请选择是否已报备领导')
  await phone.tick('已报备领导', '是')
  await phone.tap('提交')
  await phone.tap('关闭意向并提交')
  await expect(phone.card('丢单数量：10')).toContainText('审批中')
  await backend.decide('丢单报备：', 'reject')
  await phone.pullDown()
  await expect(phone.card('丢单数量：10')).toContainText('驳回')
  await phone.tap('删除')
  await expect(phone.button('删除', phone.dialog())).toHaveCSS('background-color', 'rgb(204, 34, 41)')
  await phone.answer('已驳回丢单报备删除', '删除')
  await phone.expectToast('删除成功')
})

test('a Beidou record is handed on, and associated by the other salesman', async ({ phone, backend }) => {
  await phone.signIn(cast.salesperson, '/office/myTodo/index')
  await phone.search('待关联或说明')
  await phone.card('待关联或说明').first().click()
  await phone.button('转派').first().click()
  await phone.dialog().getByRole('option', { name: '李娜' }).click()
  await phone.tap('完成')
  await phone.expectToast('转派成功')
  await phone.tap('返回')
  await phone.expectPage('/office/myTodo/index')
  await backend.decide('北斗丢单转派')

  await phone.signIn(cast.secondSalesperson, list)
  await phone.tab('北斗数据关联').click()
  await phone.tap('关联')
  await phone.button('关联', phone.card('可关联数量')).click()
  for (const [关联原因, toast] of [
    ['同一集团下的两家车', '关联原因不能少于10个字'],
    ['同一集团下的两家车队', '关联成功'],
  ]) {
    await phone.fill({ 关联原因 })
    await phone.answer('手动关联', '关联')
    await phone.expectToast(toast)
  }
})
