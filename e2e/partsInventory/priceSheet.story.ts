import { readFile } from 'node:fs/promises'
import { cast, expect, test } from '@e2e/support'

test('a repair is priced, in a spreadsheet and a picture', async ({ phone, page }) => {
  await phone.simulate({ position: 'refused' })
  await phone.signIn(cast.serviceAdvisor, '/serviceStation/partsInventory/index')
  await phone.tap('排序')
  await phone.tap('离我最近')
  await phone.expectToast('未获得定位权限，请到系统设置中开启')
  await phone.search('KV100221')
  await phone.button(/维修工时/, phone.card('空气干燥器').first()).click()
  await phone.tap('导出图片')
  await phone.expectToast('所有维修操作数量均为 0，无法导出')

  await phone.fill({ 更换数量: 3 })
  await phone.tap('导出表格')
  await expect(phone.dialog('表格预览')).toContainText('206.25')
  const [sheet] = await Promise.all([page.waitForEvent('download'), phone.tap('确认导出')])
  expect(await readFile(await sheet.path(), 'utf8')).toContain('>206.25<')

  const [picture] = await Promise.all([page.waitForEvent('download'), phone.tap('导出图片')])
  await phone.expectToast('图片已保存到本地')
  expect((await readFile(await picture.path())).readUInt32BE(20)).toBe(2 * (8 * 34 + 18 + 34))
})
