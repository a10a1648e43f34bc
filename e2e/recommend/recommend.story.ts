import { readFile } from 'node:fs/promises'
import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader'
import { saveShare } from '@/api/digitalMarketing/recommend'
import { customerPage } from '@/api/marketing/customerResourceMap'
import { cast, expect, spare, test } from '@e2e/support'

async function scan(dataUrl: string) {
  const library = await readFile(new URL(import.meta.resolve('zxing-wasm/reader/zxing_reader.wasm')))
  prepareZXingModule({ overrides: { wasmBinary: new Uint8Array(library).buffer } })
  const [code] = await readBarcodes(Buffer.from(dataUrl.split(',')[1], 'base64'))
  return code.text
}

test("a buyer without a session scans a seller's code and leaves his name", async ({
  phone,
  otherPhone,
  backend,
}) => {
  spare('restart', 'a guest types his name and number again')
  const seller = await otherPhone(cast.salesperson)
  await seller.open('/digitalMarketing/me/code')
  const code = seller.page.getByAltText('推荐二维码')
  await expect(code).toHaveAttribute('src', /^data:/)

  await phone.page.goto(await scan((await code.getAttribute('src'))!))
  await phone.fill({ 姓名: '高志远', 手机号: '13911110001' })
  await phone.tap('确认提交')
  await phone.expectToast('请选择您的上牌地')
  await phone.pick('上牌地', '浙江省', '杭州市')
  const sent = phone.page.waitForRequest(/add-Clue-for-share/)
  await phone.tap('确认提交')
  await expect(phone.text('感谢您对Korvel重卡的支持')).toBeVisible()
  const buyer = (await sent).postDataJSON()
  expect(buyer).toMatchObject({
    deliveryCenterName: '杭州交付中心',
    recommenderId: String(cast.salesperson.memberId),
  })
  expect((await backend.as(cast.salesperson)(saveShare, buyer)).data.success).toBe(false)
})

test("a customer can't be recommended", async ({ phone, backend }) => {
  const { list } = await backend.as(cast.salesperson)(customerPage, {
    customerName: '有限公司',
    pageNum: 1,
    pageSize: 1,
  })
  await phone.page.goto('/#/digitalMarketing/recommend/eleIndex')
  await phone.page.getByPlaceholder('请输入公司名称').fill(list[0].name.slice(0, -2))
  await phone.text(list[0].name).click()
  await phone.expectToast('该企业已经是重卡客户，请推荐新的客户。')
  await phone.tap('确认提交')
  await phone.expectToast('请输入四个以上字符，并从下拉列表中选择公司')
})
