import { getAgentStartAcceptance } from '@/api/serviceStation/workbench'
import { at, cast, expect, orgs, test, type Phone } from '@e2e/support'

const partner = at(cast.headquarters, orgs.abroad)
const answers = (phone: Phone, name: string) => phone.page.getByRole('radio', { name, exact: true })

async function passAll(phone: Phone) {
  await expect(answers(phone, '合格')).toHaveCount(4)
  for (const answer of await answers(phone, '合格').all()) await answer.click()
  await phone.tap('提交')
  await phone.answer('请确认验收照片后再提交', '知道了')
  await phone.addFromAlbum()
  await expect(phone.button('照片 1')).toBeVisible()
  await phone.tap('提交')
  await phone.answer('提交成功', '知道了')
}

test('a truck is accepted at the factory, and then by the partner', async ({ phone, backend }) => {
  const order = () => phone.card('T1000300')
  const pending = async () => (await backend.as(partner)(getAgentStartAcceptance)).pendingCount
  await phone.signIn(cast.headquarters, '/svcdesk/acceptanceOrder/index')
  await phone.button('出厂验收', order()).click()
  await answers(phone, '不合格').first().click()
  await phone.tap('保存')
  await phone.answer('请确认不合格项,异常说明内容', '知道了')
  await phone.fill({ 请填写异常说明: '座椅破损' })
  await phone.tap('保存')
  await phone.answer('保存成功', '知道了')
  await phone.tap('提交')
  await phone.answer('有不合格项，请整改后再提交', '知道了')
  await phone.fill({ 请填写异常说明: '座椅破损，待更换' })
  await phone.pressBack()
  await phone.answer('数据未保存', '取消')
  await passAll(phone)
  await expect(order()).toContainText('待收车验收')

  const before = await pending()
  await phone.signIn(partner, '/serviceStation/acceptanceOrder/index')
  await phone.button('收车验收', order()).click()
  await passAll(phone)
  await expect(order()).toContainText('已完成')
  expect(await pending()).toBe(before - 1)
})
