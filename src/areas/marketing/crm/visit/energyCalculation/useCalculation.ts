import { ref, watch, type Ref } from 'vue'
import { taskResults, type Task } from '@/api/marketing/energyCalculation'
import { isRefusal } from '@/api/operation'
import { usePolling } from '@/runtime/lifecycle'
import { latest } from '@/utils/latest'
import { useErrorTip, type EnergyText } from './common'

/**
 * A calculation on the server. Its result is asked for every five seconds while `isRunning`. `failure` is the message if
 * there is none.
 */
export function useCalculation<Result extends Task>(
  ask: () => Promise<Result[] | undefined>,
  failure: EnergyText,
  {
    fill = () => {},
    needsTask = false,
  }: {
    /** Gets each answer before its result shows. */
    fill?: (answer: Result) => void
    /** An unfinished result without a task counts as failed. */
    needsTask?: boolean
  } = {},
) {
  const { tellFailure } = useErrorTip()
  const result = ref() as Ref<Result | undefined>
  const isRunning = ref(false)

  function take(answer?: Result) {
    if (answer) fill(answer)
    const isUnfinished = answer?.result === taskResults.running
    result.value = answer?.result === taskResults.done || (isUnfinished && !needsTask) ? answer : undefined
    isRunning.value = isUnfinished && (!!answer.taskId || (isRunning.value && !needsTask))
  }
  const takeLatest = latest()
  const load = () => takeLatest(ask(), answers => take(answers?.[0]))

  const polling = usePolling(async () => {
    const refusal = await load().catch(error => {
      if (!isRefusal(error)) return // without a network, the server still calculates
      take()
      return error
    })
    if (!isRunning.value && !result.value) tellFailure(failure)(refusal)
  }, 5000)
  watch(isRunning, runs => (runs ? polling.start() : polling.stop()), { flush: 'sync' })

  return {
    result,
    isRunning,
    load,
    /** The steps of the submission that starts the calculation. */
    startedBy: (send: () => Promise<unknown>) => ({
      send,
      failed: tellFailure(failure),
      next: () => (isRunning.value = true),
    }),
  }
}
