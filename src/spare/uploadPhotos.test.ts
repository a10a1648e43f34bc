import { beforeEach, expect, it } from 'vitest'
import { reactive } from 'vue'
import type { VisitPhoto } from '@/api/uploads'
import { storage } from '@/device/storage'
import { shownPreview, shownToast } from '@/runtime/feedback'
import { chooseInBrowser, photo } from '@/testing/files'
import { cast } from '@server/core/cast'
import { backend, person } from '@server/testing'
import { mountGrid, photosNamed } from '@/kit/media/testing'
import UploadPhotos from './uploadPhotos.vue'

beforeEach(() => storage.set('Token', person(cast.salesperson).session.access_token))

it('stores a photo with its place on it, in the record at once', async () => {
  const record = reactive({ photos: [] as VisitPhoto[] })
  const { page, add, grid } = await mountGrid(UploadPhotos, {
    visitPhotos: record.photos,
    currentAddress: '临港区 <88> 号',
  })
  expect(grid.check()).toBe(false)
  expect(shownToast.value?.message).toBe('请拍现场照片')

  await add()
  await chooseInBrowser(photo())
  await expect.poll(() => record.photos).toHaveLength(1)
  expect(grid.check()).toBe(true)
  const stamped = await backend.request(record.photos[0].url.replace(/.*ApiPrefix/, ''))
  expect(await stamped.text()).toMatch(/临港区 &lt;88&gt; 号[^]*拍照上传/)

  await page.get('[aria-label=删除]').trigger('click')
  expect(record.photos).toEqual([])
})

it('takes no more than the limit, and leaves the list alone when nobody may edit', async () => {
  const visitPhotos = photosNamed('1', '2', '3', '4')
  const full = await mountGrid(UploadPhotos, { visitPhotos })
  await full.add()
  expect(shownToast.value?.message).toBe('最多上传三张图片')
  expect(document.querySelector('input[type=file]')).toBeNull()

  const { page } = await mountGrid(UploadPhotos, { visitPhotos, canEdit: false })
  expect(page.findAll('button').map(one => one.attributes('aria-label'))).toEqual([
    '照片 1',
    '照片 2',
    '照片 3',
    '照片 4',
  ])
  await page.get('[aria-label="照片 2"]').trigger('click')
  expect(shownPreview.value).toMatchObject({ images: ['/1', '/2', '/3', '/4'], startPosition: 1 })
})
