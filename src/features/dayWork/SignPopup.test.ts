import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { defineComponent, h, useTemplateRef } from 'vue'
import PhotoGrid from '@/kit/media/PhotoGrid.vue'
import { endApp, mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import SignPopup from './SignPopup.vue'

const spot = { longitude: 120.1512, latitude: 30.2712, area: '', address: '', addressJson: '' }
const step = { id: 1, signUpName: '到达', sortNum: 0 }

async function clock(place: Partial<typeof spot> = {}) {
  const page = await mountPage(
    defineComponent(() => {
      const popup = useTemplateRef<InstanceType<typeof SignPopup>>('popup')
      const open = () => popup.value!.open(step, { ...spot, location: '市心北路857号', ...place })
      return () => [
        h('button', { onClick: open }, '打卡'),
        h(SignPopup, { ref: 'popup', signUpType: 'MATTER', busiId: 1, send: async () => {} }),
      ]
    }),
  )
  await page.tap('打卡')
  return page.findComponent(PhotoGrid).props('photos')!
}

test("a clock's photos are there again after the phone has ended the app, on that day and at that place", async () => {
  vi.setSystemTime('2026-12-16T10:00')
  await signInAs(cast.serviceAdvisor)
  const take = async () => {
    const photos = await clock()
    photos.splice(0, 9, { url: 'arrival.jpg' })
    await flushPromises()
    await endApp()
  }
  await take()
  expect(await clock({ latitude: 30.2716 })).toEqual([{ url: 'arrival.jpg' }])
  await take()
  expect(await clock({ latitude: 30.4 })).toEqual([])
  await take()
  vi.setSystemTime('2026-12-17T10:00')
  expect(await clock()).toEqual([])
})
