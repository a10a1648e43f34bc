import { cast, expect, spare, test } from '@e2e/support'
import { getOrderDetail } from '@/api/svcdesk/feedback'
import { getMyTaskList, getTaskDetail, getTaskTypeConfig } from '@/api/task'
import { hold } from './slowServer'

test('a detail page whose load fails offers another try', async ({ phone, page, backend }) => {
  spare('away', 'the page loads again when the user is back')
  spare('once', 'makes a try fail itself')
  await phone.signIn(cast.serviceAdvisor, '/serviceStation/myFeedback/index')
  await backend.rule({ path: getOrderDetail.path, status: 500, body: {}, times: 1 })
  // The toast soon disappears, so this check runs in the page, which is faster.
  const standsBelowButton = page.waitForFunction(() => {
    const [toast, button] = ['.feedback-toast .feedback-box', '.page:not(.covered) .empty-failed button'].map(
      part => document.querySelector(part)?.getBoundingClientRect(),
    )
    return toast && button && toast.top > button.bottom
  })
  await phone.card('上传照片后页面没有反应').click()
  await phone.expectToast('查询工单详情失败')
  await standsBelowButton
  await expect(phone.text('工单号')).toHaveCount(0)
  await phone.tap('重试')
  await expect(phone.card('上传照片后页面没有反应')).toContainText('已评价')
})

test('a detail page says so when its record does not exist', async ({ phone }) => {
  await phone.signIn(cast.serviceAdvisor, '/serviceStation/myFeedback/detail', { id: 987_654 })
  await expect(phone.text('反馈不存在')).toBeVisible()
  await expect(phone.button('重试')).toHaveCount(0)
})

test('a bill that does not exist shows no amount', async ({ phone }) => {
  await phone.signIn(cast.serviceAdvisor, '/office/myWallet/billDetail', { busiSn: 'zz' })
  await expect(phone.text('内容不存在，或您无权查看')).toBeVisible()
  await expect(phone.text('交易流水号：')).toHaveCount(0)
})

test('a form whose record did not come offers another try, and nothing to send', async ({
  phone,
  backend,
}) => {
  spare('once', 'makes a try fail itself')
  const { list } = await backend.as(cast.serviceAdvisor)(getMyTaskList, {
    type: 'MY_DIRECT',
    pageNum: '1',
    pageSize: '5',
  })
  await backend.rule({ path: getTaskDetail.path, status: 500, body: {}, times: 1 })
  await phone.signIn(cast.serviceAdvisor, '/pages/task/addTask', { id: list![0].projectId })
  await expect(phone.button('重试')).toBeVisible()
  await expect(phone.button('提交')).toHaveCount(0)
  await phone.tap('重试')
  await expect(phone.button('提交')).toBeVisible()
})

test('a finger on its way hits what it was meant for, though a part of the page just fails to load', async ({
  phone,
  page,
}) => {
  spare('once', 'makes a try fail itself')
  const labels = await hold(page, 'customer/app/v1/getCustomerLabels')
  await phone.signIn(cast.salesperson, '/marketing/crm/client/index')
  const card = phone.card(/./).first()
  const before = await card.boundingBox()
  await labels.release({ status: 400, json: {} })
  await expect(phone.text('部分内容未能加载')).toBeInViewport()
  expect(await card.boundingBox()).toEqual(before)
})

test.describe('on a narrow phone in English', () => {
  test.use({ locale: 'en-US', viewport: { width: 320, height: 640 } })

  test('a page that lacks something still offers its way back', async ({ phone, backend }) => {
    spare('once', 'makes a try fail itself')
    await backend.rule({ path: getTaskTypeConfig.path, status: 400, body: {} })
    await phone.signIn(cast.serviceAdvisor, '/pages/task/index')
    await phone.open('/pages/task/addTask')
    await expect(phone.text('Partly loaded')).toBeVisible()
    await phone.tap('Back')
    await phone.expectPage('/pages/task/index')
  })
})
