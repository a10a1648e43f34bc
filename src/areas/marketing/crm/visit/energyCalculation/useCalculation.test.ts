/*
 * Submits with a `send` that fails, once without a network and once with a refusal by the server.
 * Each time the request goes out once, the calculation isn't running afterwards, and one modal
 * tells the text for that kind of failure.
 */
import { expect, it, vi } from 'vitest'
import { useSubmit } from '@/kit/form/useSubmit'
import { shownModals } from '@/runtime/feedback'
import { mountPage } from '@/testing/page'
import { useCalculation } from './useCalculation'

const refusal = { status: 400, message: '工况不存在' }

it.each([
  ['that nothing runs', { cause: new TypeError('Failed to fetch') }, ['预测失败，请稍后再试']],
  ['why the server has refused', refusal, [refusal.message]],
])('tells %s, and sends nothing again by itself', async (_, error, told) => {
  let calculation!: ReturnType<typeof useCalculation>
  let submit!: ReturnType<typeof useSubmit>['submit']
  await mountPage({
    setup() {
      calculation = useCalculation(async () => undefined, 'predictionFail')
      submit = useSubmit().submit
      return () => null
    },
  })
  const send = vi.fn<() => Promise<void>>().mockRejectedValue(error)
  // `submit` has to handle the rejection itself, or this await would fail the test.
  await submit(calculation.startedBy(send))
  expect(calculation.isRunning.value).toBe(false)
  expect(send).toHaveBeenCalledOnce()
  expect(shownModals.map(({ content }) => content)).toEqual(told)
})
