import { beforeEach, expect, it } from 'vitest'
import { reactive } from 'vue'
import type { VisitPhoto } from '@/api/uploads'
import { storage } from '@/device/storage'
import { shownLoadings, shownToast } from '@/runtime/feedback'
import { chooseInBrowser, photo } from '@/testing/files'
import { cast } from '@server/core/cast'
import { person } from '@server/testing'
import PhotoGrid from './PhotoGrid.vue'
import { mountGrid } from './testing'

beforeEach(() => storage.set('Token', person(cast.salesperson).session.access_token))

it.each([
  ['a refused file', [new File(['x'], 'a.exe')], '上传照片失败，请稍后重试', []],
  ['a cancelled camera', [], '获取相册失败，请稍后重试', []],
  [
    'several, one refused',
    [photo('a.png'), new File(['x'], 'b.exe'), photo('c.png')],
    '2张成功，1张失败',
    ['a.png', 'c.png'],
  ],
])('says what went wrong, and keeps the rest: %s', async (_, files, message, kept) => {
  const photos = reactive<VisitPhoto[]>([])
  const texts = { nothingChosen: '获取相册失败，请稍后重试' }
  const { add } = await mountGrid(PhotoGrid, { photos, texts, atOnce: 9, keepNames: true })
  await add()
  await chooseInBrowser(...files)
  await expect.poll(() => shownToast.value?.message).toBe(message)
  expect(photos.map(({ fileName }) => fileName)).toEqual(kept)
  expect(shownLoadings).toEqual([])
})
