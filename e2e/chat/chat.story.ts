import type { Locator, Page } from '@playwright/test'
import { expect, signIn, test } from '@e2e/support'
import { cast } from '@server/core/cast'

const photo = {
  name: 'truck.png',
  mimeType: 'image/png',
  buffer: Buffer.from(
    'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR4nGNgYGBgAAAABQABpfZFQAAAAABJRU5ErkJggg==',
    'base64',
  ),
}

async function pullDown(page: Page, place: Locator) {
  const { x, y } = (await place.boundingBox())!
  const finger = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', down?: number) =>
    finger.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: down === undefined ? [] : [{ x: x + 100, y: y + 50 + down }],
    })
  await touch('touchStart', 0)
  for (const down of [20, 60, 120, 180]) await touch('touchMove', down)
  await touch('touchEnd')
}

test('two people write to each other, see what was read, and mute each other', async ({
  page: chen,
  browser,
  backend,
}) => {
  const zhou = await (await browser.newContext()).newPage()
  for (const [page, phone] of [[chen, '13800138001'] as const, [zhou, '13800138002'] as const]) {
    await signIn(page, backend, phone)
    await expect(page).toHaveURL(/pages\/index/)
    await page.goto('/#/pages/TUI-Conversation/conversation/conversation')
  }
  const write = async (text: string) => {
    await chen.getByPlaceholder('说点什么').fill(text)
    await chen.getByRole('button', { name: '发送' }).click()
  }
  const row = zhou.getByRole('listitem').filter({ hasText: '陈立' })
  const badge = row.locator('.van-badge')

  await chen.getByRole('listitem').filter({ hasText: '周宁' }).click()
  await write('客户签了合同')
  const sent = chen.getByRole('article').filter({ hasText: '客户签了合同' })
  await expect(sent).toContainText('未读')
  await expect(row).toContainText('客户签了合同')
  await expect(badge).toHaveText('1')

  await row.click()
  await expect(zhou.getByRole('article').last()).toContainText('客户签了合同')
  await expect(sent).toContainText('已读')

  await chen.getByRole('button', { name: '更多' }).click()
  const chooser = chen.waitForEvent('filechooser')
  await chen.getByRole('button', { name: '发送图片' }).click()
  await (await chooser).setFiles(photo)
  await zhou.getByRole('button', { name: '图片' }).click()
  await expect(zhou.locator('.van-image-preview')).toBeVisible()
  await zhou.evaluate(() => dispatchEvent(new Event('backbutton')))

  await zhou.getByRole('button', { name: '聊天设置' }).click()
  await zhou.getByRole('switch', { name: '消息免打扰' }).click()
  for (const _ of ['the settings', 'the chat']) await zhou.getByRole('button', { name: '返回' }).click()
  await expect(badge).toBeHidden()
  await write('明天提车')
  await expect(row).toContainText('明天提车')
  await expect(badge).toBeVisible()
  await expect(badge).toHaveText('')
})

test('a conversation starts at its end, and stays in place while older messages come', async ({
  page,
  backend,
}) => {
  await signIn(page, backend, '13800138001')
  await expect(page).toHaveURL(/pages\/index/)
  await page.goto(`/#/pages/TUI-Chat/chat?conversationID=C2C${cast.provinceManager.memberId}`)
  await expect(page.getByText('明天我和你一起去。')).toBeInViewport()

  const list = page.locator('.messages')
  const older = page.getByText('电动还是燃气？')
  await pullDown(page, list)
  await expect(older).toHaveCount(0)
  await list.evaluate(box => box.scrollTo({ top: -box.scrollHeight }))
  await pullDown(page, list)
  await expect(older).toHaveCount(1)
  await expect(page.getByText('燃气，客户线路上加气站多。')).toBeInViewport()
})
