import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { h, ref } from 'vue'
import type { CustomerListItem } from '@/api/customerBook'
import { endApp, mountPage } from '@/testing/page'
import { signInAs } from '@server/testing'
import { cast } from '@server/core/cast'
import RenameDialog from './RenameDialog.vue'

test('the new name of a customer is there again after the phone has ended the app, but for no other one', async () => {
  await signInAs(cast.salesperson)
  async function open(id: number) {
    const dialog = ref<InstanceType<typeof RenameDialog>>()
    const page = await mountPage(() => h(RenameDialog, { ref: dialog }))
    dialog.value!.open({ id, name: '原名公司' } as CustomerListItem)
    await flushPromises()
    return page.get('input')
  }
  await (await open(1)).setValue('恒远物流')
  await endApp()
  expect((await open(2)).element.value).toBe('')
  expect((await open(1)).element.value).toBe('恒远物流')
})
