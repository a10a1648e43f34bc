import { expect, test } from 'vitest'
import { h } from 'vue'
import type { CustomerVoice } from '@/api/visits'
import type { CardProps } from '@/features/visits/visitRecord'
import { mountPage } from '@/testing/page'
import { firstWrong } from '@/utils/checks'
import VisitVoice from './VisitVoice.vue'
import { changeCustomerSound, voiceChecks } from './voice'

const now = { filled: 1, productBigType: 1, voiceType: 4, askHelp: 0, content: '续航短' } as const

test.each<[CustomerVoice, string | undefined]>([
  [{}, '请选择是否补录'],
  [{ filled: 0 }, undefined],
  [{ filled: 1 }, '请选择产品大类'],
  [{ ...now, voiceType: undefined }, '请选择声音类别'],
  [{ ...now, askHelp: undefined }, '请选择是否求助'],
  [{ ...now, content: '  ' }, '请输入声音原文'],
  [now, undefined],
])('the voice %j: %s', (voice, complaint) => expect(firstWrong(voiceChecks(voice))).toBe(complaint))

test.each([
  [1, ['交谈', ''], ['交谈', '交谈']],
  [1, ['交谈', '原话'], ['交谈', '原话']],
  [0, ['', '原话'], ['原话', '原话']],
  [0, ['交谈', '原话'], ['交谈', '原话']],
])('choosing %i copies only into an empty text: %j', (filled, [visitContent, content], after) => {
  const [visit, voice] = [{ visitType: 1, visitContent, visitedRemark: '' }, { content }]
  changeCustomerSound(visit, voice, filled)
  expect([visit.visitContent, voice.content]).toEqual(after)
})

test('the row is marked where nobody has said when the voice is recorded', async () => {
  const params = { status: 2, customerVoiceList: [{}] } as CardProps['params']
  let card: any
  const page = await mountPage(() => h(VisitVoice, { params, isOverTime: false, ref: one => (card = one) }))
  expect(card.validate()).toBe(false)
  await expect.poll(() => page.find('[data-wrong] .label').text()).toBe('先结束行程后补录内容')
})
