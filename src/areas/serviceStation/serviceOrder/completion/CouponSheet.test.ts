/*
 * Tests that the chosen package and coupon outlast a restart of the app, and that a coupon is
 * dropped when another package is chosen. `open` mounts a fresh sheet each time, so whatever the
 * second one knows was kept outside the first.
 */
import { expect, test, vi } from 'vitest'
import { defineComponent, h, ref } from 'vue'
import { rescueDetail } from '@/api/serviceStation/serviceOrder'
import DictRow from '@/kit/form/DictRow.vue'
import { endApp, mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { demoOrderId } from '@server/serviceStation/serviceOrder/cast'
import { signInAs } from '@server/testing'
import CouponSheet from './CouponSheet.vue'

test('the chosen coupon is there again after the phone has ended the app, and goes with its package', async () => {
  await signInAs(cast.engineer)
  const order = await rescueDetail({ id: demoOrderId('maintenance') })
  async function open() {
    const sheet = ref<InstanceType<typeof CouponSheet>>()
    const page = await mountPage(defineComponent(() => () => h(CouponSheet, { ref: sheet, order })))
    // Not awaited, because the test goes on to choose while the sheet is open.
    void sheet.value!.confirm()
    return {
      chosen: () => sheet.value!.chosen().issueId,
      async choose(label: string, place: number) {
        // The entries load late, so a row is used only once it has some.
        const row = await vi.waitUntil(() =>
          page
            .findAllComponents(DictRow)
            .find(one => one.vm.$attrs.label === label && one.props('entries')?.length),
        )
        const entry = row.props('entries')!.at(place)!
        row.vm.$emit('update:modelValue', entry.dicCode)
        row.vm.$emit('choose', entry)
      },
    }
  }
  const first = await open()
  await first.choose('活动套餐', 0)
  await first.choose('优惠券', 0)
  const issueId = first.chosen()
  expect(issueId).toBeTruthy()
  await endApp()
  const again = await open()
  expect(again.chosen()).toBe(issueId)
  // -1 takes the last package, which must differ from the first for the coupon to go.
  await again.choose('活动套餐', -1)
  expect(again.chosen()).toBeUndefined()
})
