import { expect, it } from 'vitest'
import { taskResults, type Task } from '@/api/marketing/energyCalculation'
import { shownModals } from '@/runtime/feedback'
import { mountPage } from '@/testing/page'
import { useCalculation } from './useCalculation'

const running = { result: taskResults.running, taskId: '1' }
const lost = { cause: new TypeError('Failed to fetch') }
const refusal = { status: 400, message: '工况不存在' }

it.each<[string, object, Task[], string[]]>([
  ['waits for the server where only the answer got lost', lost, [running], []],
  ['tells that nothing runs', lost, [{ result: taskResults.done }], ['预测失败，请稍后再试']],
  ['tells why the server has refused', refusal, [running], ['工况不存在']],
])('after a failed start it %s', async (_, error, known, told) => {
  let calculation!: ReturnType<typeof useCalculation>
  await mountPage({
    setup() {
      calculation = useCalculation(async () => known, 'predictionFail')
      return () => null
    },
  })
  await calculation.failed(error)
  expect(calculation.isRunning.value).toBe(!told.length)
  expect(shownModals.map(({ content }) => content)).toEqual(told)
})
