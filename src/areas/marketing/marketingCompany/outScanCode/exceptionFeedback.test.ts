/*
 * Sends two reports from the gate, each with its answer lost and the app started anew afterwards,
 * and counts what has reached the server for this reporter.
 */
import { expect, test } from 'vitest'
import PicturesToSend from '@/areas/marketing/marketingCompany/components/PicturesToSend.vue'
import DictRow from '@/kit/form/DictRow.vue'
import { mountPage, startAnew } from '@/testing/page'
import { cast } from '@server/core/cast'
import { demoPhoto } from '@server/core/files'
import { workOrders } from '@server/svcdesk/workOrders'
import { allAnswered, loseAnswer, signInAs } from '@server/testing'
import ExceptionFeedback from './exceptionFeedback.vue'

test('a report from the gate whose answer got lost stays when the app is started anew, and the next one written over it', async () => {
  const { id: reporterId } = await signInAs(cast.factoryClerk)
  const reports = () => workOrders.where('reporterId', reporterId)
  const before = reports().length
  // Without its first letter the pattern fits both spellings, Exception and exception.
  loseAnswer(/xception/)
  for (const type of [1, 2]) {
    const page = await mountPage(ExceptionFeedback)
    page.getComponent(DictRow).vm.$emit('update:modelValue', type)
    const photos = page.getComponent(PicturesToSend).props('photos')
    photos.splice(0, photos.length, { url: demoPhoto(`铭牌${type}`) })
    await page.tap('立即提交')
    await allAnswered()
    await startAnew()
  }
  // One more report for each round: a first one written over would give one, a repeated one three.
  expect(reports()).toHaveLength(before + 2)
})
