/*
 * Stories about pictures attached to a delay request and to a feedback message. Both act through
 * the phone and then ask the backend how many pictures arrived, since the screen alone wouldn't
 * show one too many. The second also holds back the uploads, to fix the order of deleting, sending
 * and uploading.
 */
import { feedbackDetails, feedbackList, getIssueDetails } from '@/api/svcdesk/workOrders'
import { cast, expect, spare, test } from '@e2e/support'
import { firstPage, orderAbout } from './orders'

const lin = cast.serviceAdvisor

test("a delay's pictures don't go out again with the next one", async ({ phone, page, backend }) => {
  spare('restart', 'the switch in the sheet is off again')
  const { id } = await orderAbout(backend.as(lin), '咨询首保')
  // Leaves the switch 是否延迟关闭 alone. It is clicked once before the first call, and the second call
  // relies on it still being on.
  async function askForDelay() {
    await phone.pick('延迟关闭时间')
    await phone.fill({ 延迟关闭原因: '配件还在运输的途中啊' })
    await phone.tap('延迟关闭')
    await expect(phone.button('撤销申请')).toBeVisible()
  }
  await phone.signIn(lin, '/svcdesk/myOrder/details', { id })
  await phone.tap('关闭工单')
  await page.getByRole('switch', { name: '是否延迟关闭' }).click()
  await phone.addFromAlbum()
  await askForDelay()
  await phone.tap('撤销申请')
  await phone.answer('确定撤销？')
  await phone.tap('关闭工单')
  await askForDelay()

  const { delayInfos } = await backend.as(lin)(getIssueDetails, { id })
  // The first request had one picture and the second none. A picture kept in the sheet would make
  // this [1, 1].
  expect(delayInfos.map(one => one.attachment?.imageList.length)).toEqual([1, 0])
})

test('a message waits for its pictures, and leaves out one that was deleted on its way', async ({
  phone,
  page,
  backend,
}) => {
  spare('restart', 'the page begins with its first tab again')
  const ask = backend.as(lin)
  const [{ id }] = (await ask(feedbackList, { feedbackStatus: '0', ...firstPage })).list
  // A promise runs its executor at once, so release is set before anything can call it, which is
  // what the exclamation mark asserts.
  let release!: () => void
  const released = new Promise<void>(resolve => (release = resolve))
  await page.route('**/api/synergy/v1/upload*', route => released.then(() => route.fallback()))

  await phone.signIn(lin, '/svcdesk/feedback/details', { id })
  await phone.tab('沟通反馈').click()
  await phone.fill({ 沟通内容: '现场照片如下' })
  await phone.addFromAlbum()
  await phone.addFromAlbum()
  await expect(phone.button('删除')).toHaveCount(2)
  await phone.button('删除').first().click()
  await phone.tap('发送')
  // Uploads go through only now, so the deletion and the tap on 发送 both happened while they were
  // pending.
  release()

  await expect(page.locator('.bubble')).toHaveText('现场照片如下')
  await expect(phone.button('删除')).toHaveCount(0)
  const { replyList } = await ask(feedbackDetails, { id })
  // Two pictures were added and one deleted, so the single reply has one.
  expect(replyList.map(one => one.attachment?.imageList.length)).toEqual([1])
})
