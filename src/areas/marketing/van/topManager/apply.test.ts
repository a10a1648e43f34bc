import { expect, it, vi } from 'vitest'
import * as api from '@/api/marketing/van/apply'
import { shownToast } from '@/runtime/feedback'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { bodies } from '@server/marketing/truckBodies/records'
import { person, signInAs } from '@server/testing'
import Apply from './apply.vue'

it('offers no step that has been taken elsewhere meanwhile', async () => {
  await signInAs(cast.headquarters)
  const { id } = bodies.only({ flowOneStatus: 5 })
  const page = await mountPage(Apply, { id: String(id) })
  const buttons = () => page.findAll('.action-bar button')
  await vi.waitFor(() => expect(buttons().length).toBeGreaterThan(1))

  const { flowTwoId } = await api.getApplyDetails({ id })
  await person(cast.headquarters)(api.auditReject, { id: flowTwoId!, remark: '' })
  await buttons()
    .find(one => one.text() === '驳回')!
    .trigger('click')
  await vi.waitFor(() => expect(buttons()).toHaveLength(0))
  expect(shownToast.value?.message).toBeTruthy()
})
