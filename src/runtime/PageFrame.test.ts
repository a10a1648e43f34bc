/*
 * Mounts pages and checks what their frame does around them: whether a touch may pull to refresh,
 * when a failed load is asked for again, which pictures a page out of sight gives up, and what
 * replaces a page that breaks. The tests of errors push pages onto `stackPages` themselves, so
 * that several are drawn at once and the text of each can be compared.
 */
import { flushPromises } from '@vue/test-utils'
import { PullRefresh } from 'vant'
import { describe, expect, test, vi } from 'vitest'
import { computed, defineComponent, h, ref, watch, type Component } from 'vue'
import { lookElsewhere, mountPage, switchApps } from '@/testing/page'
import { onPullDownRefresh } from './lifecycle'
import { announceLoad } from './loads'
import { createPage, stackPages, type StackPage } from './stack'

const Page = defineComponent({
  setup: () => onPullDownRefresh(() => {}),
  template: `
    <p id="page" />
    <div style="overflow-y: auto"><p id="list" /></div>
    <div class="van-popup"><p id="popup" /></div>`,
})

// The number is the `scrollTop` of the element around the touched one. A list at its top lets the
// page be pulled, but one scrolled by 30 still has to scroll back itself. A popup refuses even at
// 0.
test.each([
  ['page', 0, true],
  ['list', 0, true],
  ['list', 30, false],
  ['popup', 0, false],
])('a finger on the %s, scrolled by %i, can pull the page: %s', async (place, scrolled, can) => {
  const page = await mountPage(Page)
  const touched = page.get(`#${place}`)
  touched.element.parentElement!.scrollTop = scrolled
  await touched.trigger('touchstart')
  expect(page.findComponent(PullRefresh).props('disabled')).toBe(!can)
})

test('what has failed to load is asked for again when the user is back, or pulls', async () => {
  const retry = vi.fn()
  const page = await mountPage(
    defineComponent(() => {
      // The mock leaves the status at "failed", so each return and each pull asks once more.
      announceLoad({ status: 'failed', retry })
      return () => null
    }),
  )
  await lookElsewhere(() => expect(retry).not.toHaveBeenCalled())
  expect(retry).toHaveBeenCalledTimes(1)

  await switchApps()
  expect(retry).toHaveBeenCalledTimes(2)
  page.findComponent(PullRefresh).vm.$emit('refresh')
  expect(retry).toHaveBeenCalledTimes(3)
})

test('pictures that are still on their way give way to the next page, and come when the user is back', async () => {
  const page = await mountPage(
    defineComponent({ template: '<img src="/there.jpg" /><img src="/awaited.jpg" />' }),
  )
  const pictures = page.findAll('img')
  const asked = () => pictures.map(one => one.attributes('src'))
  // Marks the second picture as unfinished. The first keeps its `src` while the page is away.
  Object.defineProperty(pictures[1].element, 'complete', { value: false })
  await lookElsewhere(() => expect(asked()).toEqual(['/there.jpg', undefined]))
  expect(asked()).toEqual(['/there.jpg', '/awaited.jpg'])
  page.unmount()
  expect(asked()).toEqual(['/there.jpg', undefined])
})

describe('an error', () => {
  async function begin(view: Component) {
    // Replaces the global function, so that the expected errors are counted here and go no
    // further.
    const report = vi.spyOn(globalThis, 'reportError').mockReturnValue()
    const page = await mountPage(() => '首页')
    async function open(view: Component) {
      const route = { path: '/', query: {}, meta: { view } } as unknown as StackPage['route']
      stackPages.push(createPage(stackPages.length, route))
      await flushPromises()
    }
    await open(view)
    const shown = () => page.findAll('.page').map(one => one.text())
    return { ...page, report, open, shown }
  }
  // `text()` runs the message and the label of the button, 重试, together.
  const failure = '加载失败\n页面无法显示重试'

  /** A list that a server may leave out. */
  const names = ref<string[]>()
  const Names = defineComponent({
    props: { names: Array },
    setup(props) {
      // Without `names` this throws for whoever reads it, the watcher during setup as well as the
      // render function.
      const count = computed(() => props.names!.length)
      watch([count], () => {})
      return () => count.value
    },
  })
  test.each<[string, Component]>([
    ['a page', () => names.value!.length],
    ['a part', () => [h('p'), h(() => names.value!.length), h('p')]],
    [
      'parts, of which some stay undrawn',
      () => [h(Names, { names: names.value }), names.value ?? h(() => h('p'))],
    ],
  ])('that ends %s leaves all other pages alone, and the way back', async (_, view) => {
    // The three cases share this ref, so each starts by taking the list away.
    names.value = undefined
    const { report, open, shown, tap } = await begin(view)
    expect(shown()).toEqual(['首页', failure])
    expect(report).toHaveBeenCalledWith(expect.any(TypeError))
    await open(() => '客户')
    expect(shown()).toEqual(['首页', failure, '客户'])
    stackPages.pop()
    // The list is still missing, so this try fails again and must leave the same message, not an
    // empty page.
    await tap('重试')
    expect(shown()).toEqual(['首页', failure])
    // With one entry, the views can be drawn, and each shows the length, 1.
    names.value = ['']
    await tap('重试')
    expect(shown()).toEqual(['首页', '1'])

    // Now a page that was already drawn breaks during an update. Removing it afterwards must still
    // work, and so must opening the next page.
    names.value = undefined
    await flushPromises()
    expect(shown()).toEqual(['首页', failure])
    stackPages.pop()
    await open(() => '客户')
    expect(shown()).toEqual(['首页', '客户'])
  })

  test('of a tap or a watcher is reported, and its page stays', async () => {
    const taps = ref(0)
    const fail = () => {
      throw new Error('no network')
    }
    const { report, shown, tap } = await begin(
      defineComponent(() => {
        // The first tap raises `taps` and fails here, after its handler has ended. The second
        // fails in the handler itself. That makes two reports, and neither error concerns the
        // drawing.
        watch(taps, fail)
        return () => [
          h('button', { onClick: () => taps.value++ }, '拨打'),
          h('button', { onClick: fail }, '发送'),
        ]
      }),
    )
    await tap('拨打')
    await tap('发送')
    expect(report).toHaveBeenCalledTimes(2)
    expect(shown()).toEqual(['首页', '拨打发送'])
  })
})
