import dayjs from 'dayjs'
import { getActivity, getActivityDetailA } from '@/api/marketing/activity'
import { cast, expect, photo, test, today } from '@e2e/support'

test('an activity is recorded with all its photos, and edited', async ({ phone, page, backend }) => {
  const chen = backend.as(cast.salesperson)
  await phone.simulate({ position: { longitude: 120.15, latitude: 30.27 } })
  await phone.signIn(cast.salesperson, '/marketing/crm/activity/index')
  await phone.tap('新建活动')
  await expect(phone.row('省市区')).toContainText('杭州市')
  await phone.fill({ 活动名称: '冬季试驾会', 详细地址: '文三路8号' })
  await phone.pick('活动公司', '杭州海川物流有限公司')
  for (const label of ['活动类型', '开始时间']) await phone.pick(label)
  await phone.pickDate('结束时间', dayjs(today).add(1, 'day').format('YYYY-MM-DD'))
  await phone.addFromAlbum(phone.button('添加照片'), [photo, photo])

  await phone.tab('活动成果').click()
  for (const label of ['下次拜访时间', '拜访方式']) await phone.pick(label)
  await phone.tap('保存')
  await phone.expectToast('至少新增一个客户信息')
  await phone.tap('新增客户信息')
  await phone.row('客户姓名').click()
  await phone.expectPage('/marketing/crm/client/index')
  await page.getByRole('article').filter({ hasNotText: '****' }).first().getByRole('heading').click()
  await phone.pick('意向车型')
  await phone.fill({ 购车数量: 3 })
  await phone.tap('保存')
  await phone.expectToast('新建活动成功')

  await phone.card('冬季试驾会').click()
  await phone.tap('编辑')
  await phone.fill({ 活动名称: '岁末试驾会' })
  await phone.tap('提交')
  await phone.expectToast('保存活动成功')
  await expect(phone.card('岁末试驾会')).toBeVisible()
  const [{ id }] = (await chen(getActivity, { pageNum: 1, pageSize: 1 })).list
  expect((await chen(getActivityDetailA, { id })).attachments).toHaveLength(2)
})

test('whoever came to choose an activity can still choose after saving one', async ({ phone }) => {
  await phone.signIn(cast.salesperson, '/marketing/crm/qa/index')
  await phone.open('/marketing/crm/activity/index', { urlType: 'creat' })
  await phone.open('/marketing/crm/activity/activityDetail', { id: 1 })
  await phone.tap('编辑')
  await phone.fill({ 活动名称: '岁末试驾会' })
  await phone.tap('提交')
  await phone.expectPage('/marketing/crm/activity/index')
  await phone.card('岁末试驾会').click()
  await phone.expectPage('/marketing/crm/qa/index')
})
