import { expect, test } from 'vitest'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import addressList from './addressList.vue'

test('the chosen address stays chosen while another is deleted', async () => {
  await signInAs(cast.stationManager)
  const page = await mountPage(addressList)
  const choices = () => page.findAll('.choice')
  const second = choices()[1].text()
  await choices()[1].trigger('click')
  await page.tap('删除')
  await page.tap('确定')
  await expect.poll(() => choices().length).toBe(2)
  expect(page.get('.choice[aria-pressed=true]').text()).toBe(second)
})
