import { queryPublishingList } from '@/api/marketing/media'
import { cast, expect, photo, test } from '@e2e/support'

test("in January, December's videos are proved", async ({ phone, backend, clock }) => {
  async function addScreenshot() {
    await phone.addFromAlbum(phone.button('添加照片'), {
      ...photo,
      name: '视频截图_换电实录_2026-12-11_2400.png',
    })
  }
  await clock.set('2027-01-05 10:00')
  await phone.signIn(cast.salesperson, '/marketing/crm/media/relase/index')
  await expect(phone.button('2026年12月')).toBeVisible()
  await phone.tap('上传凭证')
  await phone.answer('自媒体设置未完善', '前往设置')
  await phone.fill({ '自媒体名字：': '陈立说卡车' })
  await addScreenshot()
  await phone.tap('保存')
  await phone.expectToast('保存成功')

  await phone.tap('上传凭证')
  await addScreenshot()
  await phone.tap('ai识别')
  await phone.expectToast('识别成功')
  await phone.tap('提交')
  await phone.answer('请确认是否提交')
  await phone.expectToast('提交成功')
  await expect(phone.text('总点击量: 2400')).toBeVisible()
  expect(await backend.as(cast.salesperson)(queryPublishingList, { yearMonth: '2026-12' })).toMatchObject({
    publishCount: 1,
  })
})
