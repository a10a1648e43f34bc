/*
 * Deletes the second of three photos and checks that the host hears which ones are left, along
 * with the `listIndex` it gave, and that two images remain on the page.
 */
import { expect, it, vi } from 'vitest'
import { photoStores } from '@/api/uploads'
import { mountGrid, photosNamed } from '@/kit/media/testing'
import ClientPhotos from './clientPhotos.vue'

it('tells the host which photos of a customer are left', async () => {
  const onUpdatePhotosList = vi.fn()
  const { page } = await mountGrid(ClientPhotos, {
    photoList: photosNamed('1', '2', '3'),
    listIndex: 1,
    canEdit: true,
    store: photoStores.sales,
    onUpdatePhotosList,
  })
  await page.findAll('[aria-label=删除]')[1].trigger('click')
  expect(onUpdatePhotosList).toHaveBeenCalledWith({ fileList: photosNamed('1', '3'), listIndex: 1 })
  expect(page.findAll('img')).toHaveLength(2)
})
