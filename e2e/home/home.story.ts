/*
 * Follows the home page through its tabs, the organisation switch, the assistants, push messages
 * and the menus a user arranges. The locators at the top find the tab bar by its role and name,
 * and the tests read the chosen tab to see where the user has ended up. Backend rules make single
 * requests fail, either to keep notices out of the way or to see what still works. Push messages
 * wait in localStorage until the home page shows and takes them.
 */
import type { Page } from '@playwright/test'
import { at, cast, expect, orgs, spare, test } from '@e2e/support'

const bar = (page: Page) => page.getByRole('tablist', { name: '首页' })
const tabs = (page: Page) => bar(page).getByRole('tab')
const chosenTab = (page: Page) => bar(page).getByRole('tab', { selected: true })
/** Must-read notices would lie over the workbench. */
const withoutNotices = { path: 'contents/targetDetail', status: 500 }
const organisations = (page: Page) => page.getByRole('dialog', { name: '切换公司' })

test('the tabs follow the organisation', async ({ phone, page, backend }) => {
  await backend.rule(withoutNotices)
  await phone.signIn(cast.stationManager)
  await expect(tabs(page)).toHaveText(['工作台', '消息', '我的'])
  await page.getByRole('button', { name: '岚川销售服务中心' }).click()
  await organisations(page).getByRole('button', { name: '澄湾社会服务站' }).click()
  // The other organisation adds 素材 to the tabs, and the switch leaves the user on the first one.
  await expect(tabs(page)).toHaveText(['工作台', '消息', '素材', '我的'])
  await expect(chosenTab(page)).toHaveText('工作台')
})

test('a salesperson adds a lead from the middle of the bar, and finds it among those to call', async ({
  phone,
  page,
}) => {
  spare('once', 'the assistant is offered only when its question is known to be open')
  await phone.signIn(cast.salesperson)
  await page.getByRole('button', { name: '不再提醒' }).click()
  await expect(chosenTab(page)).toHaveText('待办')

  // The third tab stands in the middle of the bar. It opens a popup instead of a page.
  const add = tabs(page).nth(2)
  await add.click()
  const popup = page.getByRole('dialog', { name: '新增' })
  await expect(add).toHaveAttribute('aria-selected', 'true')
  // The tab counts as selected while the popup is open, but the to-do page stays beneath it, and
  // closing the popup selects 待办 again.
  await expect(page.getByRole('tab', { name: '首呼待办' })).toBeVisible()
  await popup.getByRole('button', { name: '关闭' }).click()
  await expect(chosenTab(page)).toHaveText('待办')

  await add.click()
  await popup.getByRole('button', { name: '新增线索' }).click()
  await page.getByLabel('客户姓名').fill('故事车队')
  await page.getByLabel('客户电话').fill('13900000077')
  await phone.pick('客户来源', '自然到店')
  await phone.pick('上牌地', '浙江省', '杭州市')
  await phone.tap('提交')
  await phone.answer('新增成功', '知道啦')
  await page.getByRole('button', { name: '呼叫故事车队' }).click()
  await expect(page.getByRole('dialog', { name: '标准话术' })).toContainText('销售顾问')
})

test('an AI assistant knows the user, and closes itself', async ({ phone, page }) => {
  await phone.signIn(cast.headquarters)
  // A frame locator is resolved at each use, so it can be made before there is a frame and also
  // serves for the second assistant.
  const assistant = page.frameLocator('iframe')
  await tabs(page).filter({ hasText: 'AI助手' }).click()
  await page.getByText('产品顾问').click()
  await expect(assistant.getByText('刘洋，您好')).toBeVisible()
  await page.getByRole('button', { name: '返回' }).click()
  await expect(chosenTab(page)).toHaveText('工作台')

  await tabs(page).filter({ hasText: 'AI助手' }).click()
  await page.getByText('Ferroai助手').click()
  // This button is inside the frame, whereas 返回 above belongs to the page around it. The frame has
  // to go when its own content asks for it.
  await assistant.getByRole('button', { name: '关闭' }).click()
  await expect(page.locator('iframe')).toHaveCount(0)
})

test('a push message leads into its organisation, and one that leads nowhere is forgotten', async ({
  phone,
  page,
  backend,
}) => {
  await backend.rule(withoutNotices)
  // The key ends in the user's id, so a waiting message belongs to one user on this phone.
  const payload = `pushClickTypeUrlPayload@${cast.stationManager.userId}`
  const waiting = () => page.evaluate(key => localStorage.getItem(key), payload)
  await phone.signIn(cast.stationManager, '/pages/menu')
  // Cut off in the middle, so it can't be parsed. It has to be removed all the same, or it would
  // stay in the place of the next message. Signing in on the menu page keeps the home page from
  // looking too early.
  await phone.store({ [payload]: '{"orgId":' })
  await phone.relaunch('/pages/index')
  await expect.poll(waiting).toBeNull() // the home page has looked for messages, so the next one waits

  const pushPage = '/shopApiPrefix/development/push'
  // The membership is the one at the social station, so a message sent to it also decides which
  // organisation it opens.
  const { memberId } = at(cast.stationManager, orgs.socialStation)
  const push = async (message: Record<string, string>) => {
    const send = async () => (await page.request.get(pushPage, { params: { memberId, ...message } })).text()
    // Sends again until one device is reported as reached, since the phone may not be connected
    // yet at the first try.
    await expect.poll(send).toContain('已送达 1 台')
    // The message must be stored before the page is left, or the home page would find nothing on
    // its return.
    await expect.poll(waiting).not.toBeNull()
    // The home page looks for messages when it shows again.
    await page.getByRole('button', { name: '管理', exact: true }).click()
    await page.getByRole('button', { name: '返回' }).click()
    await expect.poll(waiting).toBeNull()
  }

  // Organisation 99 leads nowhere, so the message is used up and the user stays on the workbench,
  // even though its path exists.
  await push({ payload: '{"orgId":99,"clickTypeParam":{"path":"/pages/task/index"}}' })
  await expect(chosenTab(page)).toHaveText('工作台')
  await push({ path: '/pages/task/index' })
  await expect(page).toHaveURL(/pages\/task\/index/)
  await page.goBack()
  // Going back shows that the message has also switched the organisation.
  await expect(page.getByRole('button', { name: '澄湾社会服务站' })).toBeVisible()
})

test('the menus stand as the user has arranged them, also on another phone', async ({
  phone,
  otherPhone,
  page,
}) => {
  // Takes the page as a parameter, so the same tiles can be read on both phones.
  const tiles = (on: Page) => on.getByRole('region', { name: '工作台' }).locator('.menu-tile')
  await phone.signIn(cast.namesake)
  await expect(tiles(page).first()).toBeVisible()
  const before = (await tiles(page).allInnerTexts()).map(text => text.split('\n').at(-1)!) // without badges
  await page.getByRole('button', { name: '管理', exact: true }).click()
  await expect(page.getByRole('heading', { name: '全部应用' })).toBeVisible()
  await page.getByRole('button', { name: '管理', exact: true }).click()
  await page.getByRole('button', { name: `移除${before[0]}` }).click()

  // With the first tile removed, the one that was third is now second.
  const second = page.locator('.menu-list .menu-tile', { hasText: before[2] })
  // The remaining tiles glide into place, and a position measured during that would be wrong by
  // the time of the drag. `allSettled` is used because a cancelled animation rejects its
  // `finished` promise.
  await page.locator('.menu-list').evaluate(async grid => {
    await Promise.allSettled(grid.getAnimations({ subtree: true }).map(glide => glide.finished))
  })
  const { x, y } = (await second.locator('.icon').boundingBox())!
  // Moves left in steps of 20 pixels. With the icon's left edge at 100 the pointer goes through
  // 120, 100, 80 and 60, which carries the tile past its neighbour.
  await phone.drag(...[20, 0, -20, -40].map(right => ({ x: x + right, y: y + 8 })))
  await page.getByRole('button', { name: '保存' }).click()

  // From A, B, C, D and 更多, removing A and moving C before B leaves C, B, D and 更多. The last one
  // is filtered out and added again because it keeps its place at the end.
  const after = [before[2], before[1], ...before.slice(3).filter(name => name !== '更多'), '更多']
  await expect(tiles(page)).toContainText(after)
  await page.reload()
  await expect(tiles(page)).toContainText(after)
  await page.goto('about:blank') // ends the chat, which a person can have on one phone only
  const other = await otherPhone(cast.namesake)
  await expect(tiles(other.page)).toContainText(after)
})

test('whoever has arranged the menus is back on the workbench', async ({ phone, page }) => {
  spare('restart', 'the home page begins anew, with its first tab')
  spare('once', 'the assistant is offered only when its question is known to be open')
  await phone.signIn(cast.salesperson)
  await phone.tap('不再提醒')
  await expect(chosenTab(page)).toHaveText('待办')
  await phone.tab('工作台').click()
  await phone.tap('管理')
  await phone.expectPage('/pages/menu')
  await phone.tap('管理')
  await phone.button(/^移除/).first().click()
  await phone.tap('保存')
  await phone.expectPage('/pages/index')
  // Signing in led to 待办, so saving must bring back the tab the user came from, not the first
  // choice of a new start.
  await expect(chosenTab(page)).toHaveText('工作台')
})

test('without the figures the menus still work', async ({ phone, page, backend }) => {
  await backend.rule({ path: 'pending/my-statistics', status: 500 })
  await phone.signIn(cast.serviceAdvisor)
  await phone.expectToast('获取待办统计信息时发生了错误')
  // A dash stands where the number would be, so missing figures can't be taken for zero.
  await expect(page.getByRole('region', { name: '我的待办' })).toContainText('- 待处理')
  await page.getByRole('button', { name: '任务清单' }).click()
  await expect(page).toHaveURL(/pages\/task\/index/)
})
