import { cloneDeep, isEmptyObject, isEqual, pick, pickBy } from 'es-toolkit'
import { toRaw } from 'vue'
import { mayHaveStored, triesOn, type Write } from '@/request/repeats'
import type { StackPage } from '@/runtime/stack'
import type { Input } from './keptInput'
import { assign, isSame, merging, type EntryRules, type Fields } from './merging'
import type { EarlierInput } from './sameEntry'
import { merges } from './useMerge'

const kindOf = (value: unknown) => (Array.isArray(value) ? 'list' : typeof value === 'object')
/** An earlier version of the app may have held a list where this one has a text. */
const isAlike = (one: unknown, other: unknown) => kindOf(one ?? other) === kindOf(other ?? one)

/** The changed fields alone: as they were loaded, as they are, and as a try without an answer may have stored them. */
export type Typed = Pick<Input, 'loaded' | 'typed' | 'sent' | 'isCorrected'>

/** What is typed into a form, and how it gets back there after a restart. */
export function followTyping<Data extends object>(
  page: StackPage,
  form: () => Data | undefined,
  {
    isNew,
    isTyped,
    ...entries
  }: EntryRules & { isNew: () => boolean; isTyped: (field: keyof Data, data: Data) => boolean },
) {
  const merge = () => merges.get(toRaw(form()!))
  const copy = () => cloneDeep(toRaw(form())) as Fields
  let loaded: Fields
  let unheard: Fields | undefined
  /** What has sent the form last, unless it was refused, and the form as it was then. */
  let lastTry: Write | undefined
  let lastSent: Fields = {}
  const newestTry = () =>
    triesOn(page).find(({ input, outcome = 'lost' }) => input !== undefined && outcome === 'lost')

  /** Without a merge, that is the form as it was when no answer first came: later tries may not have arrived. */
  function maybeStored() {
    unheard = mayHaveStored(page) ? (unheard ?? copy()) : undefined
    return unheard && (merge()?.sent() ?? unheard)
  }
  function isCorrected(typed: Fields) {
    const newest = newestTry()
    if (newest !== lastTry) [lastTry, lastSent] = [newest, newest ? copy() : {}]
    return !isSame(typed, pick(lastSent, Object.keys(typed)))
  }

  return {
    begin() {
      loaded = copy()
      unheard = undefined
    },
    /** Into the form as it has just loaded: a new one whole, where a try may have stored it. */
    goOnWith(input: EarlierInput) {
      // What was cleared is among the loaded ones alone, and what was empty among the typed ones.
      const fields = Object.keys({ ...input.loaded, ...input.typed }).filter(field =>
        isAlike(loaded[field], input.typed[field]),
      )
      const [before, typed, sent] = [input.loaded, input.typed, input.sent ?? input.typed].map(values =>
        Object.fromEntries(fields.map(field => [field, values[field]])),
      )
      const merged = merging(merge()?.entries ?? entries, (newer, mine, _, sent) => {
        const isDefault = isNew() && isAlike(newer, mine)
        const isTypedSince = sent !== undefined && !isSame(mine, sent) // a try, which may be what is newer
        return isDefault || isTypedSince ? mine : newer
      })
      const isWhole = isNew() && input.isSame && input.tries.length > 0
      assign(form()!, isWhole ? typed : merged(before, typed, pick(loaded, fields), sent))
      // What wasn't corrected is as it was sent, also with what the server has added.
      unheard = isEqual(typed, sent) ? copy() : { ...loaded, ...sent }
      lastTry = newestTry()
      lastSent = input.isCorrected ? {} : copy()
      if (isWhole) merge()?.goOnAsLeft(before, sent)
      else merge()?.goOnFrom(before, typed, sent)
    },
    sinceLoad(): Typed | undefined {
      const data = form()
      if (!data) return
      const before = merge()?.stored() ?? loaded
      const sent = maybeStored()
      // After a try, all of a new entry counts: what the page fills in, such as the stock, may differ by then.
      const isTried = isNew() && triesOn(page).length > 0
      const typed = pickBy(
        toRaw(data) as Fields,
        // An emptied number is null, and one that was never given is missing.
        (value, field) =>
          isTyped(field as keyof Data, data) &&
          (isTried ||
            [before, sent ?? before].some(one => !isEqual(value ?? undefined, one[field] ?? undefined))),
      )
      if (isEmptyObject(typed) && !isTried) return
      const fields = Object.keys(typed)
      return {
        loaded: pick(before, fields),
        typed: cloneDeep(typed),
        sent: sent && pick(sent, fields),
        isCorrected: isCorrected(typed),
      }
    },
    /** Its user goes on with it on another page. */
    passOn: () => merge()?.passOn(),
    /** The server holds it as it is. */
    saved: () => merge()?.begin(),
  }
}
