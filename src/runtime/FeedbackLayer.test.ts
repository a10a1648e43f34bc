/*
 * Calls the feedback functions as a page would, then reads the outcome from the document, the
 * shared refs or the returned promise. A page is mounted first, since questions, choices and
 * loadings belong to the top page by default. `nextTick` comes between a call and a look at the
 * document, which Vue updates later.
 */
import { delay } from 'es-toolkit'
import { expect, it, onTestFinished, vi } from 'vitest'
import { nextTick, ref } from 'vue'
import { mountPage } from '@/testing/page'
import { choose, loading, modal, shownModals, shownToast, toast, toastFailedLoad, toasts } from './feedback'
import { topPage } from './stack'

function speakEnglish() {
  document.documentElement.lang = 'en'
  onTestFinished(() => document.documentElement.removeAttribute('lang'))
}

// The second question is itself about 取消, so a button with that word could mean either answer, and
// another one refuses.
it.each([
  ['确定要删除吗？', '取消'],
  ['确定要取消该退货单吗？', '再想想'],
])('%s is refused with %s', async (content, refusal) => {
  const page = await mountPage(() => null)
  const answer = modal({ content })
  await nextTick()
  await page.tap(refusal)
  expect(await answer).toBe(false)
})

it('tells how far a long task is', async () => {
  await mountPage(() => null)
  const share = ref(0)
  // The task never settles, so the indicator stays while `share` changes. Its title is a function,
  // so it can show the new number.
  void loading(
    () => `上传中 ${share.value}%`,
    () => new Promise(() => {}),
  )
  share.value = 35
  await nextTick()
  expect(document.querySelector('[role=progressbar]')?.textContent).toBe('上传中 35%')
})

it('takes no "Cancel" for a no to a Chinese question on an English phone', async () => {
  speakEnglish()
  const page = await mountPage(() => null)
  void modal({ content: '请确定是否取消拜访' })
  await nextTick()
  const [dialog] = page.findAll('[role=dialog]')
  expect(dialog.findAll('button').map(one => one.text())).toEqual(['Not now', 'OK'])
})

it('answers no other question with a second tap, and leaves nobody waiting whose choices make way for others', async () => {
  await mountPage(() => null)
  void modal({ content: '确认保存？' })
  // Holds on to the function of a question that is then gone, as a second tap would.
  const [{ answer }] = shownModals
  answer(true)
  void modal({ content: '打开？' })
  answer(true)
  expect(shownModals).toMatchObject([{ content: '打开？' }])
  const first = choose(['拍照'])
  void choose(['相册'])
  expect(await first).toBe(-1)
})

it('names the sheet of choices and the way out of it in English, too', async () => {
  speakEnglish()
  const page = await mountPage(() => null)
  void choose(['Take photo'])
  await page.shows('Take photo')
  const names = page.findAll('[aria-label]').map(one => one.attributes('aria-label'))
  expect(names).toEqual(expect.arrayContaining(['Close', 'Please choose']))
})

it('tells whoever was on the phone what has come of his last tap, and nothing of what will load again', async () => {
  await mountPage(() => null)
  toasts.go = true
  const hidden = vi.spyOn(document, 'hidden', 'get')
  function cover(isCovered: boolean) {
    hidden.mockReturnValue(isCovered)
    document.dispatchEvent(new Event('visibilitychange'))
    return nextTick()
  }
  onTestFinished(async () => {
    await cover(false)
    toasts.go = false
  })
  await cover(true)
  // The 20 ms run out while the app is covered, which keeps the toast. The failed load then has
  // nothing to wait for and is dropped, since nobody is looking. The return starts another 20 ms.
  toast('提交失败', { duration: 20 })
  await delay(40)
  void toastFailedLoad('加载失败', topPage.value!)
  await delay(40)
  expect(shownToast.value?.message).toBe('提交失败')
  await cover(false)
  expect(shownToast.value?.message).toBe('提交失败')
  await expect.poll(() => shownToast.value).toBeUndefined()
})
