import { expect, test } from 'vitest'
import { simulate } from '@/device/platform'
import { shownPreview, shownToast } from '@/runtime/feedback'
import { previewPictures } from './preview'

test('a tap on "保存图片" is answered at once, and whoever has refused the album hears where to allow it', async () => {
  simulate({ refused: ['WRITE_EXTERNAL_STORAGE'] })
  previewPictures(['a.png'])
  const saved = shownPreview.value!.save!('a.png')
  expect(shownToast.value?.message).toBe('加载中')
  await saved
  expect(shownToast.value?.message).toContain('请到系统设置中开启')
})
