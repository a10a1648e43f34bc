import { computed, reactive, shallowRef, watch } from 'vue'
import { fieldDictionaries, isOtherScene, type CodedField } from '@/api/customerBook'
import type { DictItem } from '@/api/dictionary'
import { useRecord } from '@/kit/page/useRecord'
import { loadDictionaries } from '@/services/dictionaries'
import { dictText } from '@/utils/dictionary'
import { isSame } from '@/utils/form'
import type { CustomerForm } from './customerForm'
import type { Market } from './market'

/** An entry of a picker. `dicValueInitial` is its text without the picker's explanations. */
export interface Entry extends DictItem {
  dicValueInitial: string
}

/** The names of fields in the server's rules, where they differ. */
const propertyOf: Partial<Record<string, string>> = {
  companyName: 'name',
  cusProperty: 'orgNature',
  source: 'customerSource',
  type: 'customerType',
  region: 'province-city-district',
}

/** Returns the server's rules for a form's fields: the entries of their pickers, and which are required. */
export function useFieldRules<Form extends CustomerForm>(market: Market<Form>, form: Form) {
  const dictionaries = shallowRef<Record<string, Entry[]>>({})
  /** After a change of category, fields without a rule in the new one keep their former rule. */
  const required = reactive<Record<string, boolean>>({})
  let requirements: Record<string, { property: string; required: boolean }[]> = {}

  const ruleTypes = market.categories.map(({ code }) => `customerConfig_${code}`)
  const types = [...market.dictionaries, ...ruleTypes]
  /** If the dictionaries can't be loaded, nothing is required. */
  const rules = useRecord(() => loadDictionaries(market.dictionarySource, types, ruleTypes), {
    loaded: takeDictionaries,
  })

  function takeDictionaries(answer: Record<string, DictItem[]>) {
    dictionaries.value = Object.fromEntries(
      market.dictionaries.map(type => [
        type,
        (answer[type] ?? []).map(entry => ({
          ...entry,
          dicValue: market.entryText({ ...entry, dicType: type }),
          dicValueInitial: entry.dicValue,
        })),
      ]),
    )
    const textOf = (code: string) => answer[`customerConfig_${code}`]?.[0]?.dicValue
    requirements = Object.fromEntries(
      market.categories.map(({ code, requiresLike = '' }) => [
        code,
        JSON.parse(textOf(code) || textOf(requiresLike) || '[]'),
      ]),
    )
    takeRequirements()
  }

  function takeRequirements() {
    const own = requirements[form.customerCate] ?? []
    for (const [field, categories] of Object.entries(market.requirable)) {
      const rule = own.findLast(({ property }) => property === (propertyOf[field] ?? field))
      if (rule && categories.includes(form.customerCate)) required[field] = rule.required
    }
  }
  watch(() => form.customerCate, takeRequirements, { flush: 'sync' })

  function pickerConfirm(field: CodedField, { dicCode, dicValueInitial }: Entry) {
    Object.assign(form, { [field]: dicCode, [`${field}Name`]: dicValueInitial })
    if (field === 'sceneType' && !isOtherScene(dicCode)) form.sceneName = ''
  }

  /** The text of a coded field, without the picker's explanations. Some servers tell only the code. */
  function textOf(field: CodedField, of: object = form): string {
    const values = of as Record<string, unknown>
    const isChosen = ({ dicCode }: Entry) => isSame(dicCode, values[field])
    const entry = dictionaries.value[fieldDictionaries[field]]?.find(isChosen)
    return (values[`${field}Name`] as string) || entry?.dicValueInitial || ''
  }

  const levelName = computed(() => {
    const level = market.levelOf(form)
    return dictText(level, dictionaries.value.level ?? [])
  })

  return { dictionaries, required, rules, pickerConfirm, textOf, levelName }
}
