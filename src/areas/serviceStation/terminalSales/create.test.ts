import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { endStored, storage } from '@/device/storage'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import { mountPage } from '@/testing/page'
import Create from './create.vue'
import { newDraft, storedCopy } from './form/opening'

test('a new sale is kept for the next visit once something is entered, and not before', async () => {
  await signInAs(cast.stationManager)
  const page = await mountPage(Create)
  expect(newDraft('partOnline').params.requirementTypeDesc).toBe('配件销售')
  await page.get('[placeholder=请输入联系人]').setValue('罗文')
  await flushPromises()
  expect(newDraft('partOnline').params).toMatchObject({
    requirementTypeDesc: '事故车配件',
    contactMan: '罗文',
  })
})

test('what is kept of a sale loses the customer’s identity card with the session', async () => {
  const { userId } = await signInAs(cast.stationManager)
  const draft = newDraft()
  Object.assign(draft.params.crmInfo, { personName: '罗文', personIdCard: '420102199003070012' })
  storedCopy().keep(draft)
  expect(newDraft().params.crmInfo).toMatchObject({ personIdCard: '420102199003070012' })
  endStored('signOut')
  expect(newDraft().params.crmInfo).toMatchObject({ personName: '罗文', personIdCard: '' })
  expect(JSON.stringify(storage.get(`partsParams${userId}`))).not.toContain('420102')
})
