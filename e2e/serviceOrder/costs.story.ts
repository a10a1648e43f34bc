import { getCostOrderDetail } from '@/api/serviceStation/cost'
import { gotoCostPay } from '@/api/serviceStation/payment'
import { getRecorderList } from '@/api/serviceStation/serviceOrder'
import { cast, expect, spare, test, type Phone } from '@e2e/support'
import { demoOrderId } from '@server/serviceStation/serviceOrder/cast'

const id = demoOrderId('completed')
const costList = '/serviceStation/serviceOrder/costList'

test('costs are entered, and paid by the code that the factory shows @plain', async ({
  phone,
  otherPhone,
  backend,
  clock,
  request,
}) => {
  await phone.signIn(cast.engineer, costList, { id })
  await phone.tap('去支付')
  await phone.expectToast('保外应收总费用为0')

  await phone.tap('添加费用')
  await phone.tick('类别', '其他费用')
  await phone.pick('费用类型', '拖车吊装费')
  await phone.tick('保修类型', '保外')
  await phone.pick('责任方', '不定责')
  await phone.fill({ 费用名称: '拖车', 原始金额: '300', 让渡金额: '301' })
  await phone.tap('确定')
  await phone.expectToast('让渡索赔金额不能大于原始金额')
  await phone.fill({ 让渡金额: '50.5' })
  await phone.tap('确定')
  await expect(phone.text('¥249.50').first()).toBeVisible()

  await phone.tap('添加费用')
  await phone.fill({ 请输入配件名称: '机油滤清器 A' })
  await phone.page.getByRole('option', { name: '机油滤清器 A型' }).click()
  await phone.pick('维修操作', '检修')
  await phone.pick('故障现象', '渗漏')
  await phone.pick('配件来源', '岚川配件库')
  await phone.fill({ 数量: 2 })
  await phone.tap('确定')
  await expect(phone.text('¥339.50').first()).toBeVisible()

  await phone.tick('客户类型', '个人')
  await phone.tick('是否开票', '不需要')
  await phone.tap('去支付')
  await phone.choose('扫码支付')
  await expect(phone.button('编辑')).toHaveCount(0)
  await phone.signIn(cast.engineer, '/serviceStation/serviceOrder/index', {
    orderType: 'FINISHED_IN_STATION',
  })
  const payButton = phone.button('去支付', phone.card('空气干燥器更换'))
  await expect(payButton).toBeVisible()

  const factory = await otherPhone(cast.headquarters)
  await factory.open('/serviceStation/serviceOrder/factoryDetail', { id })
  await factory.tap('扫码支付')
  await expect(factory.page.getByAltText('付款二维码')).toBeVisible()
  const ask = backend.as(cast.headquarters)
  const { data } = await ask(gotoCostPay, { orderId: (await ask(getCostOrderDetail, { id })).id! })
  await request.post(`/shopApiPrefix/share/web/pay/${data.tradeNo}`, { failOnStatusCode: true })
  await clock.pass(3000)
  await factory.expectToast('操作成功')

  await phone.tab('已完工').click()
  await expect(phone.card('空气干燥器更换')).toContainText('已完工')
  await expect(payButton).toHaveCount(0)
})

/** Every recording is ten seconds of silence. */
function playMicrophone() {
  const samples = 80_000
  const header = new Uint32Array([
    0x46464952,
    36 + samples,
    0x45564157,
    0x20746d66,
    16,
    0x10001,
    8000,
    8000,
    0x80001,
    0x61746164,
    samples,
  ])
  class Recorder extends EventTarget {
    static isTypeSupported = () => true
    start() {
      document.body.dataset.records = 'true'
    }
    stop() {
      delete document.body.dataset.records
      const data = new Blob([header, new Uint8Array(samples).fill(128)])
      this.dispatchEvent(Object.assign(new Event('dataavailable'), { data }))
      this.dispatchEvent(new Event('stop'))
    }
  }
  Object.assign(window, { MediaRecorder: Recorder })
  navigator.mediaDevices.getUserMedia = async () => new MediaStream()
}

/** The phone's time stands still meanwhile, so that the talk lasts exactly so long. */
async function talk(phone: Phone, seconds: number, end = () => phone.tap('点击暂停')) {
  const { page } = phone
  const start = await page.evaluate(() => Date.now() + 1000)
  await page.clock.setFixedTime(start)
  await phone.tap('点击开始录音')
  await expect(page.locator('body')).toHaveAttribute('data-records')
  await page.clock.setFixedTime(start + seconds * 1000)
  await expect(phone.text(`00:${seconds}`)).toBeVisible()
  await end()
  await expect(page.locator('body')).not.toHaveAttribute('data-records')
  await page.clock.setSystemTime(start + seconds * 1000)
}

test('a talk is uploaded although its page is left', async ({ phone, page, backend }) => {
  spare('restart', 'a talk ends with the app')
  spare('away', 'a talk ends when the user leaves')
  await page.addInitScript(playMicrophone)
  await phone.signIn(cast.engineer, costList, { id })
  await talk(phone, 40, () => phone.tap('完成'))
  await phone.expectToast('上传成功')
  expect((await backend.as(cast.engineer)(getRecorderList, { workOrderId: id })).voiceList).toHaveLength(1)
})

test('a talk that failed to upload is sent again, and plays', async ({ phone, page }) => {
  spare('away', 'a talk ends when the user leaves')
  await page.addInitScript(playMicrophone)
  await phone.signIn(cast.engineer, costList, { id })
  await talk(phone, 29)
  await phone.expectToast('录音时长不足30秒，请重新录音')

  await phone.simulate({ upload: 'lost' })
  await talk(phone, 30)
  await phone.expectToast('文件上传失败')
  await phone.simulate({})
  await phone.tap('重新上传')
  await phone.expectToast('上传成功')

  await phone.reload()
  await phone.tap('播放')
  await expect
    .poll(() => page.locator('audio').evaluate((audio: HTMLAudioElement) => audio.currentTime))
    .toBeGreaterThan(0)
  await expect(phone.button('重新上传')).toHaveCount(0)
})
