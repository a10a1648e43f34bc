import { isEmptyObject, omit, pickBy } from 'es-toolkit'
import { onMounted, reactive, toRefs } from 'vue'
import type { ConditionRecord, Currency, Pair } from '@/api/marketing/energyCalculation'
import { isRefusal } from '@/api/operation'
import { useUnsaved } from '@/kit/form/useUnsaved'
import { announceLoad, type Load } from '@/runtime/loads'
import { useStackPage } from '@/runtime/stack'
import { usePage } from '@/runtime/usePage'
import { latest } from '@/utils/latest'
import { getPlaceHolderText, historyData, say } from './common'
import { currencyOf } from './component/currency'

/**
 * What the user has changed in a form since it was filled. Another try to fill it leaves that alone. A symbol goes with
 * its currency, since several share one.
 */
export const changedSince = <Form extends Record<string, any>>(filled: Form, form: Form) =>
  pickBy(form, (value, name) =>
    name === 'symbol' ? form.currenciesName !== filled.currenciesName : value !== filled[name],
  )

/** What the user has typed for one pair and holds for another, too: nothing `ofPair`. Prices stay in their currency. */
export function typedIn<Form extends Currency>(filled: Form, form: Form, ofPair: readonly (keyof Form)[]) {
  const typed = omit(changedSince(filled, form), ofPair)
  return (isEmptyObject(typed) ? {} : { ...typed, ...currencyOf(form) }) as Partial<Form>
}

/**
 * The condition and the truck that a page calculates for, chosen in `PairFields` or handed over by the history.
 * `load` runs whenever both are there anew. While it has failed, the page offers to run it `again`.
 */
export function usePair(load: (again: boolean) => Promise<unknown>) {
  const { loading } = usePage()
  const last = latest()
  const stored: Load = reactive({
    status: 'ready',
    retry: () => stored.status === 'failed' && run(true),
  })
  announceLoad(stored)
  async function run(again = false) {
    stored.status = pair.key ? 'loading' : 'ready'
    pair.isLoaded = false
    if (!pair.key) return
    const outcome = loading(say('inLoading'), () => load(again)).then(
      () => 'ready' as const,
      error => (isRefusal(error) ? 'ready' : 'failed'),
    )
    await last(outcome, status => {
      stored.status = status
      pair.isLoaded = status === 'ready'
    })
  }

  const chosen = reactive({
    /** As it stands in the field. */
    conditionName: '',
    /** Of a condition that came by its name and id alone, only those are known. */
    condition: undefined as Partial<ConditionRecord> | undefined,
    vehicleModel: '',
  })
  useUnsaved(`energyPair${useStackPage().route.fullPath}`, () => chosen, { asks: false })
  const { condition, truckType } = historyData.take() ?? {}
  if (condition)
    Object.assign(chosen, {
      conditionName: condition.name,
      condition,
      vehicleModel: truckType?.modelId ?? '',
    })

  const pair = reactive({
    ...toRefs(chosen),
    /** Nothing until both are chosen. */
    get key(): Pair | undefined {
      const { condition, vehicleModel } = chosen
      return condition?.id && vehicleModel
        ? { conditionId: condition.id, conditionName: condition.name, vehicleModel }
        : undefined
    },
    /** What is known of both is there. */
    isLoaded: false,
    take({ conditionId, conditionName = '' }: { conditionId?: number | string; conditionName?: string }) {
      pair.conditionName = conditionName
      pair.condition = conditionId ? { id: Number(conditionId), name: conditionName } : undefined
    },
    load: () => void run(),
    notOwned: (): string | undefined =>
      pair.condition?.isOwner === false ? say('no_calculate_permission') : undefined,
    missing(): string | undefined {
      if (!pair.conditionName) return getPlaceHolderText('condName', 'change')
      if (!pair.vehicleModel) return say('chooseVehicleType')
    },
    /** A name that is merely typed must not go out with another condition's id. */
    unconfirmed(): string | undefined {
      if (!pair.condition) return say('pleaseChooseConditions')
      if (pair.condition.name !== pair.conditionName) return say('confirmConditionsInfoOk')
    },
  })
  const isGiven = Boolean(pair.key)
  onMounted(() => isGiven && pair.load())
  return pair
}

export type ChosenPair = ReturnType<typeof usePair>
