import { flushPromises } from '@vue/test-utils'
import { Button } from 'vant/es/button'
import { expect, test } from 'vitest'
import { defineComponent, Fragment, h } from 'vue'
import { useSubmit } from '@/kit/form/useSubmit'
import { useUploads } from '@/kit/form/useUploads'
import FrameDialog from '@/kit/sheets/FrameDialog.vue'
import { mountPage } from '@/testing/page'
import ActionBar from './ActionBar.vue'
import PavikNav from './pavik-nav.vue'

test.each(['confirm', 'send'])(
  'while a tap waits to %s, the tapped action shows it, and not the main one beside it',
  async step => {
    let answer = () => {}
    const page = await mountPage(
      defineComponent(() => {
        const { submit } = useSubmit()
        const waits = () => new Promise<boolean>(resolve => (answer = () => resolve(true)))
        const onClick = () => submit({ send: async () => {}, [step]: waits })
        return () =>
          h(ActionBar, () => [
            h(Fragment, [h(Button, { plain: true, onClick }, () => '保存草稿')]),
            h(Button, { onClick }, () => '提交审批'),
          ])
      }),
    )
    const texts = () => page.texts('.action-bar button')
    const atRest = ['保存草稿', '提交审批']
    for (const [tapped, meanwhile] of [
      ['保存草稿', ['', '提交审批']],
      ['提交审批', ['保存草稿', '']],
    ] as const) {
      await page.tap(tapped)
      expect(texts()).toEqual(meanwhile)
      answer()
      await flushPromises()
      expect(texts()).toEqual(atRest)
    }
  },
)

test.each([
  [
    'an action',
    (onClick: () => void) =>
      h(ActionBar, () => h(Button, { 'loading-text': '提交中', onClick }, () => '保存')),
    '提交中',
  ],
  ['a dialog', (onConfirm: () => void) => h(FrameDialog, { show: true, confirmText: '保存', onConfirm }), ''],
  ['the title bar', (onRightTag: () => void) => h(PavikNav, { rightText: '保存', onRightTag }), '保存'],
])(
  'a tap on %s that waits for photos says so, since many on a slow line take minutes',
  async (_, draw, then) => {
    const ends: (() => void)[] = []
    const held = () => new Promise<void>(resolve => ends.push(resolve))
    const page = await mountPage(
      defineComponent(() => {
        void useUploads().uploading(held())
        const { submit } = useSubmit()
        return () => draw(() => submit({ send: held }))
      }),
    )
    const meanwhile = async () => (await flushPromises(), page.findAll('button').at(-1)!.text())
    await page.tap('保存')
    expect(await meanwhile()).toBe('上传中')
    ends[0]()
    expect(await meanwhile()).toBe(then)
    ends[1]()
    expect(await meanwhile()).toBe('保存')
  },
)
