import { expect, test, vi } from 'vitest'
import { simulate } from '@/device/platform'
import { shownPreview, shownToast } from '@/runtime/feedback'
import { mountPage } from '@/testing/page'
import { openDocument, previewPictures } from './preview'

test('a tap on "保存图片" is answered at once, and whoever has refused the album hears where to allow it', async () => {
  simulate({ refused: ['WRITE_EXTERNAL_STORAGE'] })
  previewPictures(['a.png'])
  const saved = shownPreview.value!.save!('a.png')
  expect(shownToast.value?.message).toBe('加载中')
  await saved
  expect(shownToast.value?.message).toContain('请到系统设置中开启')
})

test('a document that comes late opens only while its page still shows', async () => {
  const viewer = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockReturnValue()
  const line = vi.spyOn(globalThis, 'fetch')
  for (const leave of [() => {}, () => mountPage(() => null)]) {
    line.mockImplementation(async () => {
      await leave()
      return new Response('%PDF')
    })
    await mountPage(() => null)
    await openDocument('https://files.example/contract.pdf')
    expect(viewer).toHaveBeenCalledTimes(1)
  }
})
