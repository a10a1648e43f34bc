import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { defineComponent, h, useTemplateRef } from 'vue'
import { blankVisit, freshRequirement } from '@/features/visits/visitRecord'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { intercept, signInAs } from '@server/testing'
import VoiceCheck from './VoiceCheck.vue'

test('a late verdict on a voice that was taken back does not let the next one pass', async () => {
  await signInAs(cast.salesperson)
  let isFit = true
  let judge = () => {}
  intercept(url => {
    if (url.includes('checkSoundQuality'))
      return new Promise(
        resolve => (judge = () => resolve(Response.json({ code: 200, data: { flag: true } }))),
      )
    if (url.includes('checkSound'))
      return Response.json({ code: 200, data: { flag: isFit, message: '太短' } })
  })
  const visit = { ...blankVisit(), ...freshRequirement(blankVisit()), isSave: false }
  let validate = async (): Promise<boolean> => false
  const page = await mountPage(
    defineComponent(() => {
      const check = useTemplateRef<InstanceType<typeof VoiceCheck>>('check')
      validate = () => check.value!.validate()
      return () => h(VoiceCheck, { ref: 'check', params: visit })
    }),
  )
  const first = validate()
  await page.shows('客户声音质量检查中')
  await page.tap('取消')
  expect(await first).toBe(false)

  isFit = false
  const second = validate()
  await page.shows('客户声音内容不符合要求')
  judge()
  await flushPromises()
  await page.tap('返回修改')
  expect(await second).toBe(false)
})
