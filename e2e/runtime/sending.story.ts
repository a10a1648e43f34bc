import type { ElementHandle, Page } from '@playwright/test'
import { cast, expect, photo, test } from '@e2e/support'
import { feedbackAdd } from '@/api/svcdesk/svcdesk'
import { hold, writeFeedback } from './slowServer'

const feedbacks = '/serviceStation/myFeedback/index'

/** The taps come before the button can be drawn anew, so only the lock stands in their way. */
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
    await phone.open('/digitalMarketing/me/scan', { qrId: 'code' })
    const button = (await phone.button('确认授权').elementHandle()) as ElementHandle<HTMLElement>
    await insist(button, page)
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
  await phone.expectToast('提交反馈失败')
  await phone.tap('提交')
  await expect(phone.card('待办打不开')).toHaveCount(1)
})

test('a form waits for the photo that is still on its way', async ({ page, phone }) => {
  await phone.signIn(cast.serviceAdvisor, feedbacks)
  await writeFeedback(phone)
  const upload = await hold(page, 'pload')
  await phone.addPhoto('添加照片', photo)
  await upload.arrived()
  await phone.button('提交').press('Enter')
  await upload.release()
  await phone.card('待办打不开').click()
  await expect(page.getByRole('region', { name: '图片附件' }).locator('img')).toHaveCount(1)
})
