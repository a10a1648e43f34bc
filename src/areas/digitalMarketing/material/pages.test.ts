/*
 * Mounts the material pages against the test server and checks downloads, previews, search and
 * navigation as a user meets them. `show` opens the detail page for a material code; a test then
 * presses a button and polls the shared toasts, modals, page stack or route for the outcome.
 * Phones are imitated with `simulate`, and network trouble comes from replacing `fetch` or
 * intercepting a request. Such a setup has to stand before the tap or search that is meant to run
 * into it.
 */
import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { h } from 'vue'
import { getMaterialDetailByCode } from '@/api/digitalMarketing/material'
import { stored } from '@/device/storage'
import { simulate } from '@/device/platform'
import { shownModals, shownToast } from '@/runtime/feedback'
import { createPage, stackPages } from '@/runtime/stack'
import { mountPage, testRouter } from '@/testing/page'
import { cast } from '@server/core/cast'
import { http, intercept, signInAs } from '@server/testing'
import detail from './detail.vue'
import DocumentFrame from './DocumentFrame.vue'
import search from './search.vue'
import shareDetail from './shareDetail.vue'

beforeEach(() => signInAs(cast.salesperson))

/**
 * Waits until the material has arrived: `get` throws while there is no article, and `vi.waitFor`
 * tries again until it no longer does.
 */
async function show(code: string) {
  const page = await mountPage(detail, { code })
  await vi.waitFor(() => page.get('article'))
  return page
}

// The button texts are compared in full and in order. Since `show` has waited for the article, the
// empty list of M6 means that the loaded page offers nothing, not that it is still loading.
test.each([
  ['M1', ['下载', '分享']],
  ['M3', ['分享']],
  ['M4', ['预览']],
  ['M6', []],
  ['T201', ['分享']],
])('%s offers %j', async (code, buttons) =>
  expect((await show(code)).findAll('.action-bar button').map(one => one.text())).toEqual(buttons),
)

test('a cover comes as the small picture that the list has fetched already', async () =>
  expect((await show('M4')).get('article img').attributes('src')).toMatch(/!30\.PNG$/))

// The request is built by hand, so that it carries a token of the test's own choosing. The answer
// has to read as if the material did not exist.
test('a made-up token opens no internal material', async () => {
  const answer = await http(`/${getMaterialDetailByCode.path}`, {
    method: 'POST',
    timeOut: 5000,
    headers: { 'Content-Type': 'application/json', Authorization: 'Bearer made-up' },
    body: JSON.stringify({ materialCode: 'M6' }),
  })
  expect(await answer.text()).toContain('素材不存在')
})

test("the way back from a friend's link leads to the other products", async () => {
  await (await mountPage(shareDetail, { code: 'T201' })).get('header .left').trigger('click')
  await expect.poll(() => testRouter.currentRoute.value.path).toBe('/digitalMarketing/material/newShareList')
})

test('a refused album is explained', async () => {
  // The refusal reaches `savePictures` as `PermissionRefused`, which gets a modal where other
  // failures get a short message. The first button of M1 is 下载, so a plain `get` finds it.
  simulate({ refused: ['WRITE_EXTERNAL_STORAGE'] })
  await (await show('M1')).get('.action-bar button').trigger('click')
  await expect.poll(() => shownModals).toMatchObject([{ content: '需要授权保存相册权限，请手动开启' }])
})

test('a phone without WeChat says that nothing was shared', async () => {
  simulate({ miniProgram: 'missing' })
  await (await show('M3')).tap('分享')
  await expect.poll(() => shownToast.value?.message).toBe('分享失败')
})

// The rows follow `copyToDownloads` step by step: its own download gets a 404; the download
// succeeds but the temporary file, read through a `blob:` address, gets a 404; everything is
// answered and the copy is saved.
test.each([
  ['下载失败，状态码：404', () => new Response('', { status: 404 })],
  [
    '读取临时文件失败',
    (address: string) => new Response('%PDF', { status: address.startsWith('blob:') ? 404 : 200 }),
  ],
  ['保存成功', () => new Response('%PDF')],
])('after a failed download Android tries a copy: %s', async (outcome, answer) => {
  simulate({ platform: 'android' })
  const page = await show('M5')
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockReturnValue()
  // The single rejection is used up by the first download into the public folder. Later calls,
  // which belong to the copy, go to the answer of the row.
  vi.spyOn(globalThis, 'fetch')
    .mockRejectedValueOnce(new Error('no room'))
    .mockImplementation(async address => answer(String(address)))
  await page.get('.action-bar button').trigger('click')
  await expect.poll(() => shownToast.value?.message).toBe(outcome)
})

test('whoever saves a file in a browser is asked nothing: to look at it there would save it again', async () => {
  const page = await show('M5')
  const saved = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockReturnValue()
  vi.spyOn(globalThis, 'fetch').mockImplementation(async () => new Response('%PDF'))
  await page.tap('下载')
  await expect.poll(() => shownToast.value?.message).toBe('下载成功')
  // A modal would come after the toast, so pending promises are settled first. Without this the
  // empty list of modals could be seen too early and prove nothing.
  await flushPromises()
  expect([saved.mock.calls.length, shownModals]).toEqual([1, []])
})

test('on an iPhone a file that comes late waits until its page shows again', async () => {
  simulate({ platform: 'ios' })
  const page = await show('M5')
  const viewer = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockReturnValue()
  // Puts another page on top of the stack while the file is still on its way, so that the page
  // which asked for it is hidden when the file arrives.
  vi.spyOn(globalThis, 'fetch').mockImplementation(async () => {
    stackPages.push(createPage(1, { ...page.page.route, meta: { view: () => null } }))
    return new Response('%PDF')
  })
  await page.get('.action-bar button').trigger('click')
  await expect.poll(() => stackPages).toHaveLength(2)
  // Real time passes here to give a file that opens too early the chance to do so before the next
  // line checks.
  await new Promise(resolve => setTimeout(resolve, 50))
  expect(viewer).not.toHaveBeenCalled()
  // Taking the upper page away shows the first one again. That releases the `after(0, …)` in
  // `saveFile`, which opens the file, and the modal follows.
  stackPages.pop()
  await expect.poll(() => shownModals).toMatchObject([{ title: '打开文档成功' }])
  expect(viewer).toHaveBeenCalledOnce()
})

test('a preview that never comes can be asked for again after a minute', async () => {
  // The request below never settles, so nothing but the page's own timer can bring up the retry
  // button. Faking just the timeouts lets the test jump over the minute while promises run as
  // usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  vi.spyOn(globalThis, 'fetch').mockReturnValue(new Promise(() => {}))
  const page = await mountPage(() => h(DocumentFrame, { address: 'https://files.example/preview' }))
  expect(page.text()).not.toContain('重试')
  await vi.advanceTimersByTimeAsync(60_000)
  expect(page.text()).toContain('重试')
})

test('a sixth term takes the place of the other five', async () => {
  const history = stored<string[]>('material')
  // Spreading the string gives five terms of one character each. The search that follows must
  // leave a list of one, not of six.
  history.set([...'一二三四五'])
  const page = await mountPage(search)
  await page.get('input').setValue('城配')
  await page.get('input').trigger('keypress', { keyCode: 13 })
  await expect.poll(() => page.get('article').text()).toBe('KT380 载货车城配方案')
  expect(history.get()).toEqual(['城配'])
})

// The words searched for are not part of the expected title, so the match must come from the step.
// The second check shows that the list is filtered at all.
test('materials are found by the step of a follow-up that they are for, as the search field says', async () => {
  const page = await mountPage(search)
  await page.get('input').setValue('添加微信')
  await page.get('input').trigger('keypress', { keyCode: 13 })
  await page.shows('KT460 自卸车工况解析')
  expect(page.text()).not.toContain('金融方案对比')
})

test('a search for materials that takes long or fails does not say that there are none', async () => {
  const page = await mountPage(search)
  const nothing = '抱歉，没有找到您想要的内容'
  const searchFor = async (name: string) => {
    await page.get('input').setValue(name)
    await page.get('input').trigger('keypress', { keyCode: 13 })
  }
  // This first search proves that the message does appear when nothing is found, which gives its
  // absence further down a meaning.
  await searchFor('飞机')
  await page.shows(nothing)
  // Set once the intercepted request starts, so it can be called only after the second search.
  // Until then the request hangs, and the page can be looked at while it loads.
  let fail!: (answer: Response) => void
  intercept(() => new Promise<Response>(resolve => (fail = resolve)))
  await searchFor('城配')
  expect(page.text()).not.toContain(nothing)
  fail(new Response('{}', { status: 500 }))
  await page.shows('加载失败')
  expect(page.text()).not.toContain(nothing)
})
