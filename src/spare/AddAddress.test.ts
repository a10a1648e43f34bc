/*
 * Mounts the address form on a page that supplies the region when asked, and goes through it by
 * taps. The first 确认 comes with details but no region, the second with both.
 */
import { DOMWrapper, flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { h, ref } from 'vue'
import { mountPage } from '@/testing/page'
import AddAddress from './AddAddress.vue'

test('an address is answered only with its region and its details', async () => {
  const commonAddr = ref('')
  const onSubmit = vi.fn()
  const onInputtap = () => (commonAddr.value = '浙江省杭州市西湖区')
  await mountPage(() =>
    h(AddAddress, { show: true, title: '地址', commonAddr: commonAddr.value, onInputtap, onSubmit }),
  )
  const screen = new DOMWrapper(document.body)
  async function tap(text: string) {
    await screen
      .findAll('button, .row')
      .find(one => one.text().includes(text))!
      .trigger('click')
    await flushPromises()
  }

  await screen.get('textarea').setValue('西园路18号')
  await tap('确认')
  await tap('所在地区')
  await tap('确认')
  // Exactly one call is expected, so the tap on 确认 without a region must not have submitted
  // anything.
  expect(onSubmit.mock.calls).toEqual([[{ commonAddr: '浙江省杭州市西湖区', detailAddr: '西园路18号' }]])
})
