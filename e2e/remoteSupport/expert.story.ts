import { wholeOverview } from '@/api/serviceStation/remoteSupport'
import { cast, expect, spare, test } from '@e2e/support'

test('an engineer calls an expert, and rates the call that has connected', async ({
  phone,
  page,
  backend,
}) => {
  spare('lost', 'whoever taps again calls again')
  const connected = async () => (await backend.as(cast.engineer)(wholeOverview, { timeType: 1 })).connectNum
  const before = await connected()
  await phone.signIn(cast.engineer, '/serviceStation/remoteSupport/index')
  await phone.tap('发起协作')
  await phone.card('冷却系统渗漏').click()
  await phone.tap('查找')
  await phone.expectToast('请选择二级类型')
  await phone.pick('二级类型', '发动机')
  await phone.tap('查找')
  const call = () => phone.button('AR呼叫', phone.card('韦建军')).click()
  await call()
  await phone.tap('允许')
  await phone.tap('呼叫失败')
  await phone.expectToast('请再次点击AR呼叫')
  await expect(phone.card('秦立波')).toHaveCount(0)

  await call()
  await phone.tap('专家接听')
  await phone.tap('完成支持')
  for (const name of ['支持有效', '服务态度'])
    await page.getByRole('radiogroup', { name }).getByRole('radio', { name: '5星' }).click()
  await phone.tap('提交')
  await phone.expectToast('评价成功')
  await phone.relaunch('/serviceStation/remoteSupport/collaborationRecord')
  await phone.tab('已完结').click()
  await expect(phone.card('01 协作单号')).toContainText('韦建军')
  expect(await connected()).toBe(before + 1)
})
