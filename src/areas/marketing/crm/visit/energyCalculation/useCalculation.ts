import { ref, watch, type Ref } from 'vue'
import { taskResults, type Task } from '@/api/marketing/energyCalculation'
import { isRefusal } from '@/api/operation'
import { usePolling } from '@/runtime/lifecycle'
import { latest } from '@/utils/latest'
import { useErrorTip, type EnergyText } from './common'

/** What the server calculates. It is asked again while `isRunning`, and `failure` is told if none comes. */
export function useCalculation<Result extends Task>(
  ask: () => Promise<Result[] | undefined>,
  failure: EnergyText,
  {
    fill = () => {},
    needsTask = false,
  }: {
    /** Gets each answer before its result shows. */
    fill?: (answer: Result) => void
    /** An unfinished answer without a task has failed. Otherwise it shows as it is, unless it is awaited. */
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
  const last = latest()
  const load = () => last(ask(), answers => take(answers?.[0]))

  const polling = usePolling(async () => {
    const refusal = await load().catch(error => {
      if (!isRefusal(error)) return // while the line is down, the server still calculates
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
    /** The steps of the submission that starts it. */
    startedBy: (send: () => Promise<unknown>) => ({
      send,
      failed: tellFailure(failure),
      next: () => (isRunning.value = true),
    }),
  }
}
