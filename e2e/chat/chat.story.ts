import { cast, expect, test } from '@e2e/support'

test('two people write to each other, see what was read, and mute each other', async ({
  phone,
  otherPhone,
}) => {
  await phone.signIn(cast.salesperson)
  const other = await otherPhone(cast.provinceManager)
  for (const one of [phone, other]) await one.openTile('消息')
  const [chen, zhou] = [phone.page, other.page]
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
  await phone.addPhoto('发送图片')
  await zhou.getByRole('button', { name: '图片' }).click()
  await expect(zhou.locator('.van-image-preview')).toBeVisible()
  await other.pressBack()

  await zhou.getByRole('button', { name: '聊天设置' }).click()
  await zhou.getByRole('switch', { name: '消息免打扰' }).click()
  for (const _ of ['the settings', 'the chat']) await zhou.getByRole('button', { name: '返回' }).click()
  await expect(badge).toBeHidden()
  await write('明天提车')
  await expect(row).toContainText('明天提车')
  await expect(badge).toBeVisible()
  await expect(badge).toHaveText('')
})

test('a conversation starts at its end, and stays in place while older and new messages come', async ({
  phone,
  otherPhone,
  page,
}) => {
  await phone.signIn(cast.salesperson, '/pages/TUI-Chat/chat', {
    conversationID: `C2C${cast.provinceManager.memberId}`,
  })
  await expect(page.getByText('明天我和你一起去。')).toBeInViewport()

  const list = page.locator('.messages')
  const older = page.getByText('电动还是燃气？')
  await phone.pullDown(list)
  await expect(older).toHaveCount(0)
  await list.evaluate(box => box.scrollTo({ top: -box.scrollHeight }))
  const first = page.getByText('燃气，客户线路上加气站多。')
  const place = (await first.boundingBox())!.y
  await phone.pullDown(list)
  await expect(older).toHaveCount(1)
  const isInPlace = () =>
    expect.poll(async () => Math.abs((await first.boundingBox())!.y - place)).toBeLessThan(2)
  await isInPlace()

  const other = await otherPhone(cast.provinceManager)
  await other.open('/pages/TUI-Chat/chat', { conversationID: `C2C${cast.salesperson.memberId}` })
  const write = async (text: string) => {
    await other.fill({ 说点什么: text })
    await other.tap('发送')
    await expect(page.getByText(text)).toHaveCount(1)
  }
  await write('你到了吗？')
  await isInPlace()
  await list.evaluate(box => box.scrollTo({ top: 0 }))
  await write('我在门口等你。')
  await expect(page.getByText('我在门口等你。')).toBeInViewport()
})

test('whoever reads older messages keeps his place after a break of the line, until he writes himself', async ({
  phone,
  otherPhone,
  page,
  clock,
}) => {
  await page.addInitScript(() => {
    const all: WebSocket[] = []
    window.WebSocket = class extends WebSocket {
      constructor(...given: ConstructorParameters<typeof WebSocket>) {
        super(...given)
        all.push(this)
      }
    }
    addEventListener('break', () => all.forEach(one => one.close()))
  })
  await phone.signIn(cast.salesperson, '/pages/TUI-Chat/chat', {
    conversationID: `C2C${cast.provinceManager.memberId}`,
  })
  const first = (await page.locator('.message').first().elementHandle())!
  await page.locator('.messages').evaluate(box => box.scrollTo({ top: -400 }))
  const placeOfFirst = () => first.evaluate(one => Math.round(one.getBoundingClientRect().top))
  const place = await placeOfFirst()

  const other = await otherPhone(cast.provinceManager)
  await other.open('/pages/TUI-Chat/chat', { conversationID: `C2C${cast.salesperson.memberId}` })
  await page.evaluate(() => dispatchEvent(new Event('break')))
  await other.fill({ 说点什么: '你到了吗？' })
  await other.tap('发送')
  await clock.pass(5000) // meanwhile the chat connects again
  await expect(page.getByText('你到了吗？')).toHaveCount(1)
  expect(Math.abs((await placeOfFirst()) - place)).toBeLessThan(2)

  await phone.fill({ 说点什么: '马上到' })
  await phone.tap('发送')
  await expect(page.getByText('马上到')).toBeInViewport()
})
