import { defineStore } from 'pinia'
import { computed, markRaw, reactive, shallowReactive, toValue, watch, type MaybeRefOrGetter } from 'vue'
import type { Dictionaries, DictionarySource, DictItem } from '@/api/dictionary'
import { messageOf } from '@/api/operation'
import { currentLanguage } from '@/locale'
import { askable } from '@/request/askable'
import { toastFailedLoad } from '@/runtime/feedback'
import { announceLoad, type Load } from '@/runtime/loads'
import { useStackPage } from '@/runtime/stack'
import { useUserStore } from '@/store/modules/user'
import { latest } from '@/utils/latest'

/** After this time a dictionary is loaded again. Until then the old entries are used. */
const freshFor = 30 * 60_000

/** The entries by type, and the last request for each type. */
const newCache = () => ({
  entries: shallowReactive(new Map<string, DictItem[]>()),
  requests: new Map<string, { at: number; answer: Promise<void>; again: () => void }>(),
})
type Cache = ReturnType<typeof newCache>

const useCaches = defineStore('dictionaries', () => ({
  bySource: markRaw(new Map<DictionarySource, Record<string, Cache>>()),
}))

/** Each organisation and language has dictionaries of its own. */
function cacheOf(source: DictionarySource) {
  const { bySource } = useCaches()
  if (!bySource.has(source)) bySource.set(source, {})
  return (bySource.get(source)![`${useUserStore().userData?.orgId} ${currentLanguage()}`] ??= newCache())
}

const cachedEntries = <Type extends string>({ entries }: Cache, types: readonly Type[]) =>
  Object.fromEntries(types.map(type => [type, entries.get(type) ?? []])) as Dictionaries<Type>

/**
 * Returns the dictionaries by type, and loads those that are missing or old, or in `current`. Don't change the entries,
 * since they are shared.
 */
export async function loadDictionaries<Type extends string>(
  source: DictionarySource,
  types: readonly Type[],
  current: readonly Type[] = [],
) {
  const cache = cacheOf(source)
  const { entries, requests } = cache
  const ageOf = (type: Type) => Date.now() - (requests.get(type)?.at ?? -Infinity)
  const missing = types.filter(type => ageOf(type) > (current.includes(type) ? 0 : freshFor))
  if (missing.length) {
    const request = askable(() => source(missing))
    const answer = request.answer.then(
      found => missing.forEach(type => entries.set(type, found?.[type] ?? [])),
      error => {
        missing.forEach(type => requests.delete(type))
        if (!missing.every(type => entries.has(type))) throw error
      },
    )
    for (const type of missing) requests.set(type, { at: Date.now(), answer, again: request.again })
  }
  for (const type of types) requests.get(type)!.again()
  await Promise.all(types.map(type => requests.get(type)!.answer))
  return cachedEntries(cache, types)
}

/**
 * Returns the dictionaries for a page, empty until they have loaded. After a failure they load again like the page's other
 * loads: when the user returns, pulls the page down, or opens a sheet.
 *
 *     const dictionaries = useDictionaries(salesDictionaries, ['level', 'visit_type'])
 *     <DictRow v-model="form.level" :entries="dictionaries.level" label="等级" />
 */
export function useDictionaries<Type extends string>(
  source: DictionarySource,
  types: MaybeRefOrGetter<readonly Type[]>,
  failure = '网络超时',
) {
  const page = useStackPage()
  const cache = cacheOf(source)
  const takeLatest = latest()
  let running: Promise<void>
  const state = reactive<Load>({
    status: 'loading',
    isDictionary: true,
    retry: (): Promise<void> => (state.status === 'ready' ? running : load()),
  })
  announceLoad(state)

  function load(): Promise<void> {
    state.status = 'loading'
    const loading = takeLatest(loadDictionaries(source, toValue(types)), () => (state.status = 'ready'))
    return (running = loading.catch(error => {
      state.status = 'failed'
      void toastFailedLoad(messageOf(error, failure), page)
    }))
  }
  watch(() => toValue(types).join(), load, { immediate: true })
  return computed(() => cachedEntries(cache, toValue(types)))
}

/** Returns the entries of one dictionary, or none without a type. */
export function useDictionary(source: DictionarySource, type: MaybeRefOrGetter<string>, failure?: string) {
  const dictionaries = useDictionaries(source, () => [toValue(type)].filter(Boolean), failure)
  return computed(() => dictionaries.value[toValue(type)] ?? [])
}
