import dayjs from 'dayjs'
import { cast, expect, test, today } from '@e2e/support'

test('a new home takes the place of the former', async ({ phone }) => {
  await phone.signIn(cast.salesperson, '/marketing/crm/rentHouse/index')
  await phone.tap('新建')
  await phone.row('租房地址').getByText('请选择省市区').click()
  await phone.choose()
  await phone.fill({ 租房详细地址: '朝阳门内大街8号' })
  await phone.pick('开始时间')
  await phone.pickDate('到期时间', dayjs(today).add(12, 'day').format('YYYY-MM-DD'))
  await phone.tap('提交')
  await phone.expectToast('请上传照片照片')
  await phone.addPhoto()
  await phone.tap('提交')
  await expect(phone.card('生效中')).toContainText(/朝阳门内大街8号.*剩余时间：12天/)
})
