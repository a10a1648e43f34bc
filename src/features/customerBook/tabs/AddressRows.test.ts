/*
 * Checks when a choice in the region picker is passed on to the parent, by emitting the picker's
 * event directly.
 */
import { expect, test, vi } from 'vitest'
import { h } from 'vue'
import RegionPicker from '@/kit/places/RegionPicker.vue'
import { mountPage } from '@/testing/page'
import AddressRows from './AddressRows.vue'

test('an address hears of another region, and not of a look at its own', async () => {
  const address = { province: 33, city: 3301, area: 330106, address: '文三路120号' } as never
  const onChooseRegion = vi.fn()
  const page = await mountPage({ render: () => h(AddressRows, { address, onChooseRegion }) })
  const choose = (code: string, name: string) =>
    page.getComponent(RegionPicker).vm.$emit('choose', [
      { code: '33', name: '浙江省' },
      { code: '3301', name: '杭州市' },
      { code, name },
    ])
  // The picker gives codes as text while the address holds numbers, so '330106' must count as the
  // same region as 330106.
  choose('330106', '西湖区')
  expect(onChooseRegion).not.toHaveBeenCalled()
  choose('330108', '滨江区')
  expect(onChooseRegion).toHaveBeenCalledOnce()
})
