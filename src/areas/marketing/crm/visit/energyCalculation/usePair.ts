import { isEmptyObject, omit, pickBy } from 'es-toolkit'
import { onMounted, reactive, toRefs } from 'vue'
import type { ConditionRecord, Currency, Pair } from '@/api/marketing/energyCalculation'
import { isRefusal } from '@/api/operation'
import { useUnsaved } from '@/kit/form/useUnsaved'
import { announceLoad, type Load } from '@/runtime/loads'
import { useStackPage } from '@/runtime/stack'
import { usePage } from '@/runtime/usePage'
import { latest } from '@/utils/latest'
import { exactNumber } from '@/utils/number'
import { getPlaceHolderText, historyData, say } from './common'
import { currencyOf } from './component/currency'

/** The fields that the user has changed since the form was filled. The symbol counts as changed if its currency is. */
export const changedSince = <Form extends Record<string, any>>(filled: Form, form: Form) =>
  pickBy(form, (value, name) =>
    name === 'symbol' ? form.currenciesName !== filled.currenciesName : value !== filled[name],
  )

/** The changed fields that also hold for another pair, which are all but those `ofPair`. Prices keep their currency. */
export function typedIn<Form extends Currency>(filled: Form, form: Form, ofPair: readonly (keyof Form)[]) {
  const typed = omit(changedSince(filled, form), ofPair)
  return (isEmptyObject(typed) ? {} : { ...typed, ...currencyOf(form) }) as Partial<Form>
}

/**
 * The condition and the truck that a page calculates for, chosen in `PairFields` or handed over by the history. Each new
 * pair is loaded with `load`. After a failure, the page can load it `again`.
 */
export function usePair(load: (again: boolean) => Promise<unknown>) {
  const { loading } = usePage()
  const takeLatest = latest()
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
    await takeLatest(outcome, status => {
      stored.status = status
      pair.isLoaded = status === 'ready'
    })
  }

  const chosen = reactive({
    /** The name in the field, which can be another than the condition's. */
    conditionName: '',
    /** The chosen condition. Some pages only hand over its name and id. */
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
    /** The pair as requests name it. Undefined until both are chosen. */
    get key(): Pair | undefined {
      const { condition, vehicleModel } = chosen
      return condition?.id && vehicleModel
        ? { conditionId: condition.id, conditionName: condition.name, vehicleModel }
        : undefined
    },
    /** Whether `load` has succeeded for the pair. */
    isLoaded: false,
    take({ conditionId, conditionName = '' }: { conditionId?: number | string; conditionName?: string }) {
      pair.conditionName = conditionName
      pair.condition = conditionId ? { id: exactNumber(conditionId), name: conditionName } : undefined
    },
    load: () => void run(),
    notOwned: (): string | undefined =>
      pair.condition?.isOwner === false ? say('no_calculate_permission') : undefined,
    missing(): string | undefined {
      if (!pair.conditionName) return getPlaceHolderText('condName', 'change')
      if (!pair.vehicleModel) return say('chooseVehicleType')
    },
    /** The complaint if the typed name isn't that of a chosen condition. */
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
