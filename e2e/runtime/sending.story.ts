import type { ElementHandle, Page, Route } from '@playwright/test'
import { cast, expect, photo, spare, test } from '@e2e/support'
import { feedbackAdd } from '@/api/svcdesk/feedback'
import { photoUploads } from '@/api/uploads'
import { hold, writeFeedback } from './slowServer'

spare('any', 'these stories bring their own')

const feedbacks = '/serviceStation/myFeedback/index'

/** Taps that come before the button is drawn anew. Only the lock of `useSubmit` stops the second one. */
const impatience = {
  'two taps': (button: ElementHandle<HTMLElement>) => button.evaluate(one => [one.click(), one.click()]),
  async 'Enter twice'(button: ElementHandle<HTMLElement>, page: Page) {
    await button.evaluate(one => one.focus())
    await page.keyboard.press('Enter')
    await page.keyboard.press('Enter')
  },
}

for (const [how, insist] of Object.entries(impatience)) {
  test(`${how} on a slow server store one feedback`, async ({ page, phone }) => {
    await phone.signIn(cast.serviceAdvisor, feedbacks)
    await writeFeedback(phone)
    const save = await hold(page, 'feedbackAdd')
    await insist((await phone.button('提交').elementHandle()) as ElementHandle<HTMLElement>, page)
    await save.release()
    await phone.expectPage(feedbacks)
    await expect(phone.card('待办打不开')).toHaveCount(1)
    expect(save.requests).toHaveLength(1)
  })

  test(`${how} send once where no indicator shows, also in the pause before leaving`, async ({
    page,
    phone,
  }) => {
    await phone.signIn(cast.serviceAdvisor, feedbacks)
    await page.route('**/qrCode/code/1*', route => route.fulfill({ json: {} }))
    const consent = await hold(page, 'confirm')
    await phone.store({ scannedCode: 'code' })
    await phone.open('/digitalMarketing/me/scan', { qrId: 'code' })
    const button = (await phone.button('确认授权').elementHandle()) as ElementHandle<HTMLElement>
    await insist(button, page)
    const bar = () => getComputedStyle(document.querySelector('.page.sending')!, '::after').content
    await expect.poll(() => page.evaluate(bar)).toBe('""')
    await consent.release({ status: 200, json: {} })
    await phone.expectToast('授权成功')
    await insist(button, page)
    await phone.expectPage(feedbacks)
    expect(consent.requests).toHaveLength(1)
  })
}

test('after a failure the form is as it was, and can be sent again', async ({ phone, backend }) => {
  await phone.signIn(cast.serviceAdvisor, feedbacks)
  await writeFeedback(phone)
  await backend.rule({ path: feedbackAdd.path, status: 500, body: {}, times: 1 })
  await phone.tap('提交')
  await phone.expectToast('提交反馈失败：没有收到答复')
  await phone.tap('提交')
  await expect(phone.card('待办打不开')).toHaveCount(1)
})

test('a form whose answer got lost stores one record when it is sent again', async ({ page, phone }) => {
  test.skip(Boolean(process.env.KORVEL_PLAIN), 'plain servers take what comes again for new')
  await phone.signIn(cast.serviceAdvisor, feedbacks)
  await writeFeedback(phone)
  const lose = async (route: Route) => void (await route.fetch(), await route.abort())
  await page.route(`**/${feedbackAdd.path}`, lose, { times: 1 })
  await phone.tap('提交')
  await phone.expectToast('提交反馈失败：没有收到答复')
  await phone.tap('提交')
  await phone.expectPage(feedbacks)
  await expect(phone.card('待办打不开')).toHaveCount(1)
})

test('a form waits for the photo that is still on its way', async ({ page, phone }) => {
  await phone.signIn(cast.serviceAdvisor, feedbacks)
  await writeFeedback(phone)
  const upload = await hold(page, photoUploads.stationUpload.path)
  await phone.addPhoto('添加照片', photo)
  await upload.arrived()
  await phone.button('提交').press('Enter')
  await upload.release()
  await phone.card('待办打不开').click()
  await expect(page.getByRole('region', { name: '图片附件' }).locator('img')).toHaveCount(1)
})

test('a sheet stays with its answer, and no other answer closes it', async ({ page, phone }) => {
  await phone.signIn(cast.serviceAdvisor, '/pages/my/historyInvoice')
  const sheet = phone.dialog('抬头类型')
  const titles = page.getByRole('article')

  await phone.tap('新增开票信息')
  await phone.tick('抬头类型', '个人')
  await phone.fill({ 请输入抬头名称: '钱卫东', 请输入电子邮箱: 'qian@example.com' })
  const save = await hold(page, 'historyInvoiceAdd')
  await phone.tap('保存')
  await save.arrived()
  await page.mouse.click(180, 40)
  await expect(sheet).toBeVisible()
  await save.release()
  await expect(sheet).toBeHidden()
  await expect(titles.filter({ hasText: '个人' })).toBeVisible() // until then the page takes no other action

  await phone.button('删除', titles.filter({ hasText: '企业' })).click()
  const removal = await hold(page, 'historyInvoiceDelete')
  await phone.answer('确认要删除该条发票信息吗？')
  await phone.button('编辑', titles.filter({ hasText: '个人' })).click()
  await phone.fill({ 请输入电子邮箱: 'new@example.com' })
  await removal.release()
  await phone.expectToast('删除成功')
  await expect(phone.field('请输入电子邮箱')).toHaveValue('new@example.com')
})

test('a list shows what was still being sent when the user came back to it', async ({ page, phone }) => {
  await phone.signIn(cast.serviceAdvisor, feedbacks)
  await writeFeedback(phone)
  const save = await hold(page, 'feedbackAdd')
  await phone.tap('提交')
  await save.arrived()
  const reload = page.waitForResponse(/feedback(List|Page)/i)
  await phone.pressBack()
  await phone.expectPage(feedbacks)
  await reload
  await expect(phone.card('待办打不开')).toHaveCount(0)
  await save.release()
  await expect(phone.card('待办打不开')).toHaveCount(1)
})
