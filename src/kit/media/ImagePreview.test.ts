import { expect, it } from 'vitest'
import { h, nextTick, reactive } from 'vue'
import { mountPage } from '@/testing/page'
import ImagePreview from './ImagePreview.vue'

it('follows the page to another picture, and never stands behind the last', async () => {
  const given = reactive({ show: true, imageUrl: '/0', imageUrls: ['/1', '/2', '/3'], currentIndex: 0 })
  const page = await mountPage({ render: () => h(ImagePreview, given) })
  const title = async () => (await nextTick(), page.get('h2').text())
  expect(await title()).toBe('图片预览（1/3）')
  given.currentIndex = 2
  expect(await title()).toBe('图片预览（3/3）')
  given.imageUrls = ['/4', '/5']
  expect(await title()).toBe('图片预览（1/2）')
  given.imageUrls = []
  expect(await title()).toBe('图片预览（1/1）')
  expect(page.get('img').attributes('src')).toBe('/0')
})
