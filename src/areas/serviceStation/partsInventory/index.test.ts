import { expect, test } from 'vitest'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import index from './index.vue'

test('a quantity counts for its own part and store alone', async () => {
  await signInAs(cast.stationManager)
  const page = await mountPage(index)
  await page.shows('× 1 =')
  await page.get('article [aria-label=增加]').trigger('click')
  await page.shows('× 2 =')
  expect(page.text().match(/× 2 =/g)).toHaveLength(1)
})
