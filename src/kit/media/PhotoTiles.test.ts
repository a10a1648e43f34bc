import { expect, it } from 'vitest'
import { h, ref, nextTick } from 'vue'
import type { VisitPhoto } from '@/api/uploads'
import { mountPage } from '@/testing/page'
import PhotoTiles from './PhotoTiles.vue'

it('fetches a photo that the line has lost again at a tap, and when the page loads anew', async () => {
  const photos = ref(['/a.png'])
  const page = await mountPage({ render: () => h(PhotoTiles, { photos: photos.value }) })
  const isShown = () => page.find('li img').exists()
  for (const tryAgain of [() => page.get('li button').trigger('click'), () => (photos.value = ['/a.png'])]) {
    await page.get('li img').trigger('error')
    expect(isShown()).toBe(false)
    await tryAgain()
    await nextTick()
    expect(isShown()).toBe(true)
  }
})

it('shows the others beside one whose address a server has lost', async () => {
  const photos = [{ fileName: '车头' }, { url: '/a.png' }] as VisitPhoto[]
  const page = await mountPage({ render: () => h(PhotoTiles, { photos }) })
  expect(page.findAll('li img')).toHaveLength(2)
})
