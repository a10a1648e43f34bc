import { expect, it, vi } from 'vitest'
import { allTruckType, predictionForecast, queryCondition } from '@/api/marketing/energyCalculation'
import { useSubmit } from '@/kit/form/useSubmit'
import { shownModals } from '@/runtime/feedback'
import { lookElsewhere, mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { results } from '@server/marketing/energyCalculation/records'
import { loseAnswer, signInAs } from '@server/testing'
import { useCalculation } from './useCalculation'

async function start(
  send: () => Promise<unknown>,
  meanwhile: (act: () => unknown) => unknown = act => act(),
) {
  let calculation!: ReturnType<typeof useCalculation>
  let submit!: ReturnType<typeof useSubmit>['submit']
  await mountPage({
    setup() {
      calculation = useCalculation(async () => undefined, 'predictionFail')
      submit = useSubmit().submit
      return () => null
    },
  })
  await meanwhile(() => submit(calculation.startedBy(send)))
  return calculation.isRunning.value
}

it.each([
  ['', (act: () => unknown) => act()],
  [' while its user looks at the truck', lookElsewhere],
])('goes on though the answer to its start got lost%s, and is started once', async (_, meanwhile) => {
  await signInAs(cast.salesperson)
  const [{ id }] = await queryCondition({ name: '恒远' })
  const [{ modelId }] = (await allTruckType({ country: '' }))!
  const tasks = new Set<unknown>()
  const send = async () => {
    const end = predictionForecast({ conditionId: id!, vehicleModel: modelId })
    await end.finally(() => results.all().forEach(one => tasks.add(one.prediction?.taskId)))
  }
  const before = new Set(results.all().map(one => one.prediction?.taskId))
  loseAnswer(/ecp\/forecast/)
  expect(await start(send, meanwhile)).toBe(true)
  expect(shownModals).toEqual([])
  expect([...tasks].filter(one => !before.has(one as string))).toHaveLength(1)
})

const lost = { cause: new TypeError('Failed to fetch') }
const refusal = { status: 400, message: '工况不存在' }

it.each([
  ['that nothing runs', [lost, lost], ['预测失败，请稍后再试']],
  ['why the server refuses the second try', [lost, refusal], [refusal.message]],
  ['why the server has refused, and sends nothing again', [refusal], [refusal.message]],
  ['nothing once its user has signed out', [lost, { askerHasLeft: true }], []],
])('tells %s', async (_, errors, told) => {
  const send = vi.fn<() => Promise<void>>()
  for (const error of errors) send.mockRejectedValueOnce(error)
  expect(await start(send)).toBe(false)
  expect(send).toHaveBeenCalledTimes(errors.length)
  expect(shownModals.map(({ content }) => content)).toEqual(told)
})
