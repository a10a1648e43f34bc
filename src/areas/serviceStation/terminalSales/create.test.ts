import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import { mountPage } from '@/testing/page'
import Create from './create.vue'
import { newDraft } from './form/opening'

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
