import { cast, expect, spare, test } from '@e2e/support'

test('a material is viewed and shared; an internal one is not', async ({ phone }) => {
  const reported = (action: string) =>
    phone.page.waitForResponse(one => one.ok() && Boolean(one.request().postData()?.includes(action)))
  await phone.signIn(cast.salesperson, '/digitalMarketing/material/recomandMaterial')
  await phone.tap('销售工具')
  await phone.tap('金融与政策')
  const viewed = reported('materialView')
  await phone.card('本季度商务政策').click()
  await viewed
  await expect(phone.text('该素材为内部材料，不可分享与下载')).toBeVisible()
  await phone.pressBack()
  await phone.card('金融方案对比').click()
  const shared = reported('materialShare')
  await phone.tap('分享')
  await shared
  await expect(phone.page.frameLocator('iframe').getByText('全款、低息、免息')).toBeVisible()
})

for (const [code, text] of [
  ['M3', '低温启动'],
  ['M6', '素材不存在'],
])
  test(`a guest who opens ${code} reads ${text}`, async ({ phone }) => {
    await phone.page.goto(`/#/digitalMarketing/material/share?code=${code}`)
    await expect(phone.text(text)).toBeVisible()
  })

test('a preview that the server fails to give can be asked for again', async ({ phone }) => {
  spare('away', 'the preview is there when the user is back')
  await phone.signIn(cast.salesperson, '/digitalMarketing/material/recomandMaterial')
  await phone.page.route('**/preview/onlinePreview*', route => route.fulfill({ status: 503, json: {} }), {
    times: 1,
  })
  await phone.tap('销售工具')
  await phone.tap('金融与政策')
  await phone.card('金融方案对比').click()
  await phone.tap('预览')
  await phone.tap('重试')
  await expect(phone.page.frameLocator('iframe').getByText('全款、低息、免息')).toBeVisible()
})
