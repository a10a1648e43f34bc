import { unionBy } from 'es-toolkit'
import { computed, watch } from 'vue'
import { valuesOf, type ClueRecord } from '@/api/digitalMarketing/leads'
import { getCarList, getConditionToCarData, truckCategory } from '@/api/digitalMarketing/options'
import { setChosen } from '@/areas/digitalMarketing/clue/myClues/pickers'
import { useRecord } from '@/kit/page/useRecord'

/** The models for a lead's working conditions. While `narrows`, new conditions drop chosen models that don't suit. */
export function useModels(lead: ClueRecord, narrows: () => boolean) {
  const scenes = () => lead.workingConditionId ?? ''
  const chosenIds = () => valuesOf(lead.intentionCarType)

  let dropsOthers = false
  watch(scenes, ids => (dropsOthers = Boolean(ids) && narrows()))

  const models = useRecord(
    async () =>
      scenes()
        ? getConditionToCarData({ ids: scenes() })
        : (await getCarList()).filter(model => model.carType === truckCategory),
    {
      failed: false,
      watch: scenes,
      loaded() {
        if (dropsOthers)
          setChosen(
            lead,
            'select_car',
            suited.value.filter(({ id }) => chosenIds().includes(id)),
          )
        dropsOthers = false
      },
    },
  )
  const all = computed(() => models.data ?? [])
  const suited = computed(() => all.value.map(({ id, carModel }) => ({ id, name: carModel })))
  /** The suitable models, and the chosen ones that don't suit. */
  const options = computed(() => {
    const names = valuesOf(lead.intentionCarTypeName)
    const chosen = chosenIds().map((id, place) => ({ id, name: names[place] }))
    return models.data ? unionBy(suited.value, chosen, ({ id }) => id) : []
  })

  /** The chosen models in the order of their choice, or else all. */
  const trucks = computed(() =>
    chosenIds().length ? chosenIds().flatMap(id => all.value.filter(model => model.id === id)) : all.value,
  )

  return { options, trucks, record: models }
}
