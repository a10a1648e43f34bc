import { cloneDeep, isEmptyObject, isEqual, pick, pickBy } from 'es-toolkit'
import {
  computed,
  nextTick,
  onScopeDispose,
  onUnmounted,
  provide,
  shallowRef,
  toRaw,
  toValue,
  watch,
  type InjectionKey,
  type MaybeRefOrGetter,
  type Ref,
} from 'vue'
import type { ServerError } from '@/api/operation'
import type { LoadedRecord } from '@/kit/page/useRecord'
import { t } from '@/locale'
import { mayHaveStored, resumeInSheet, resumeTries, sentBy, triesOn } from '@/request/repeats'
import { onHide } from '@/runtime/lifecycle'
import { topPopup } from '@/runtime/popups'
import { isOfThisHistory, isSending, stackPages, useStackPage } from '@/runtime/stack'
import { hasTyped, noteTyped } from '@/runtime/typing'
import { presentMember } from '@/store/stored'
import { hearChoices } from './choices'
import { forgetInput, inputs, keepInput, nameOfEntry, typedAbout, type Fields, type Input } from './keptInput'
import { guard } from './leaving'
import { assign, isSame, merging, type EntryRules } from './merging'
import { merges } from './useMerge'

/** Input that comes back so soon is surely the same entry. Later, its user may have seen it stored, and mean another. */
const fresh = 3_600_000

/** What the form around a control is about, while it is open. */
export const openForm: InjectionKey<Ref<string | undefined>> = Symbol('openForm')

const kindOf = (value: unknown) => (Array.isArray(value) ? 'list' : typeof value === 'object')
/** An earlier version of the app may have held a list where this one has a text. */
const isAlike = (one: unknown, other: unknown) => kindOf(one ?? other) === kindOf(other ?? one)

/**
 * A phone may end the app at any time: during a call, or while the camera is open. What was typed into a record by then is
 * there again when that is opened next. Where the same has been stored otherwise since, that shows, or with `useMerge` the
 * next save asks to check it. Going back drops what was typed, after a question, unless a save is on its way that then
 * fails. A `submit` after which the page leaves ends it too.
 *
 * `isTyped` leaves out what isn't the user's, such as states and positions. Where the form has an `untouched`, that comes
 * first, or it would take what comes back for its own. A sheet's form is there while the sheet is open: closing drops it.
 * How entries are found again is said only where `useMerge` doesn't know it.
 *
 *     useUnsaved(`note/${id}`, record, { isTyped: field => field !== 'state' })
 *     useUnsaved('note/new', () => form, { isNew: true })
 *     useUnsaved(() => `refusal/${chosen.id}`, () => (show.value ? form : undefined))
 */
export function useUnsaved<Data extends object>(
  /**
   * What the form is about. It counts as it is when the form comes, or another takes its place. A function is asked only while
   * there is one.
   */
  about: MaybeRefOrGetter<string>,
  /** A record, or a form: nothing before it has loaded, and while it can't be edited. */
  edited: LoadedRecord<Data> | (() => Data | undefined),
  {
    isTyped = () => true,
    isNew: isNewEntry = false,
    isListed = false,
    asks = true,
    isForLater = () => false,
    ...entries
  }: EntryRules & {
    isTyped?: (field: keyof Data, data: Data) => boolean
    /** For an entry that isn't stored yet, or only by a lost try: a save soon after takes that one's place. */
    isNew?: MaybeRefOrGetter<boolean>
    /** Whether a new entry is begun from a list, in which what is stored can be corrected. */
    isListed?: boolean
    /** Not where the page asks by itself before it is left, or stores what was typed. */
    asks?: boolean
    /** Whether its user goes on with it later, here or on a page that takes it by `typedAbout`: going back drops nothing. */
    isForLater?: () => boolean
  } = {},
) {
  const form = () => (typeof edited === 'function' ? edited() : edited.data)
  const isNew = () => toValue(isNewEntry)
  const page = useStackPage()
  const submissions = () => [...page.submissions].map(({ value }) => value)
  /** What the form is about, the name of its input, and how and for whom it was loaded. Nothing once it was sent, or is closed. */
  const open = shallowRef<{ about: string; name: string; loaded: Fields; owner: string }>()
  /** The form as it was when no answer first came. Later tries may not have arrived. */
  let unheard: Fields | undefined
  /** The opening of the sheet that has come with the form, if any. */
  let sheet: string | undefined
  provide(
    openForm,
    computed(() => open.value?.name),
  )
  function end() {
    const { name, owner } = open.value ?? {}
    open.value = undefined
    if (name === undefined || owner !== presentMember()) return // somebody else has signed in, and his own input stays
    forgetInput(name)
    keepOthers()
  }
  /**
   * The same form may lie below, such as where a notice has led to it, and its input must not be this one's, nor go with it.
   * A record's is `takenOver`: what its user makes of that here is newer.
   */
  function keepOthers(takenOver?: string) {
    for (const one of stackPages) if (one !== page) one.formKeepers.forEach(keepOther => keepOther(takenOver))
  }
  function nameFor(subject: string) {
    if (!isNew() || isForLater()) return subject
    keepOthers()
    return nameOfEntry(subject, page)
  }

  /** Whoever opens a new form over it, such as from the list that shows what he has sent, means another entry. */
  const isSameEntry = ({ openRecord, position = Infinity, time }: Input) =>
    isNew() ? page.position <= position && time > Date.now() - fresh : openRecord !== undefined

  /** Once the app was started anew, its user has seen in the list what is stored, and writes the next entry over it. */
  function triesIn({ tries = [], time, typed, sent }: Input) {
    const isNext = isListed && !isOfThisHistory(time) && isEqual(typed, sent)
    return isNext ? tries.map(one => ({ ...one, input: undefined })) : tries
  }

  function begin() {
    const data = form()
    const subject = data && toValue(about)
    if (open.value?.about !== subject) end()
    if (!data || subject === undefined) return
    const name = open.value?.name ?? nameFor(subject)
    const input = open.value ? undefined : inputs.get()?.[name]
    if (!open.value) void findSheet(input)
    open.value = { about: subject, name, loaded: cloneDeep(toRaw(data)) as Fields, owner: presentMember() }
    unheard = undefined
    const goesOn = Boolean(input && isSameEntry(input))
    // A copy that was sent as it had come has nothing else to bring back.
    const isCopy = input && [input.loaded, input.sent ?? input.loaded].every(one => isEqual(one, input.typed))
    if (!input || (!goesOn && isCopy)) return forgetInput(name)
    resumeTries(page, triesIn(input), goesOn)
    if (goesOn) Object.assign(page.answered, input.answered)
    page.openRecord ??= input.openRecord
    bringBack(input, data, isNew() && goesOn && Boolean(input.tries?.length))
    if (!input.isUntyped) noteTyped(page)
    keepOthers(name)
  }

  /** A sheet shows only after its form is there. From now on it corrects what was sent from it before a restart. */
  async function findSheet(input?: Input) {
    const below = topPopup()
    sheet = undefined
    await nextTick()
    await nextTick()
    const top = topPopup()
    if (!top || top === below) return
    sheet = top.style.zIndex
    if (!input?.sheet || !isSameEntry(input)) return
    const sentFromIt = triesIn(input).filter(one => one.input === input.sheet)
    resumeInSheet(page, sentFromIt, sheet)
  }

  /** Into the form as it has just loaded: a new one whole, where a try may have stored it. */
  function bringBack(input: Input, data: Data, isWhole: boolean) {
    const now = open.value!.loaded
    // What was cleared is among the loaded ones alone, and what was empty among the typed ones.
    const fields = Object.keys({ ...input.loaded, ...input.typed }).filter(field =>
      isAlike(now[field], input.typed[field]),
    )
    const [loaded, typed, sent] = [input.loaded, input.typed, input.sent ?? input.typed].map(values =>
      Object.fromEntries(fields.map(field => [field, values[field]])),
    )
    unheard = { ...now, ...sent }
    const merge = merges.get(toRaw(data))
    const merged = merging(merge?.entries ?? entries, (newer, mine, _, sent) => {
      const isDefault = isNew() && isAlike(newer, mine)
      const isCorrected = sent !== undefined && !isSame(mine, sent) // since a try, which may be what is newer
      return isDefault || isCorrected ? mine : newer
    })
    assign(data, isWhole ? typed : merged(loaded, typed, pick(now, fields), sent))
    merge?.goOnFrom(loaded, typed, sent)
  }

  /** A try that was corrected since may have ended the record. One that wasn't may as well show what it has stored. */
  function beforeTry() {
    const name = typeof about !== 'function' || form() ? nameFor(toValue(about)) : ''
    const input = inputs.get()?.[name]
    return input && isSameEntry(input) && !isEqual(input.typed, input.sent) ? input.openRecord : undefined
  }
  page.reopeners.add(beforeTry)
  onScopeDispose(() => page.reopeners.delete(beforeTry))
  watch(form, begin, { immediate: true })

  /** What was typed into the form so far, if anything. */
  function inputNow(): Input | undefined {
    const data = form()
    if (!open.value || !data) return
    const merge = merges.get(toRaw(data))
    const loaded = merge?.stored() ?? open.value.loaded
    // After a try, all of a new entry counts: what the page fills in, such as the stock, may differ by then.
    const isTried = isNew() && triesOn(page).length > 0
    const sent = mayHaveStored(page) ? (merge?.sent() ?? unheard) : undefined
    const typed = pickBy(
      toRaw(data) as Fields,
      // An emptied number is null, and one that was never given is missing.
      (value, field) =>
        isTyped(field as keyof Data, data) &&
        (isTried ||
          [loaded, sent ?? loaded].some(one => !isEqual(value ?? undefined, one[field] ?? undefined))),
    )
    if (isEmptyObject(typed) && !isTried) return
    return {
      loaded: pick(loaded, Object.keys(typed)),
      typed: cloneDeep(typed),
      sent: sent && pick(sent, Object.keys(typed)),
      isUntyped: !hasTyped(page),
      time: Date.now(),
    }
  }
  const store = (name: string, input: Input) =>
    keepInput(name, {
      ...input,
      openRecord: mayHaveStored(page) ? page.openRecord : undefined,
      tries: triesOn(page),
      sheet,
      answered: page.answered,
      position: page.position,
    })
  function keep() {
    if (open.value?.owner !== presentMember() || !form()) return
    if (submissions().includes('leaving')) return end()
    unheard = mayHaveStored(page) ? (unheard ?? (cloneDeep(toRaw(form())) as Fields)) : undefined
    const input = inputNow()
    if (input) store(open.value.name, input)
    else forgetInput(open.value.name)
  }
  /** For another page, on which its user may go on with the input of that name. */
  function keepFor(takenOver?: string) {
    if (takenOver && takenOver === open.value?.name) merges.get(toRaw(form()!))?.passOn()
    keep()
  }
  page.formKeepers.add(keepFor)
  onScopeDispose(() => page.formKeepers.delete(keepFor))
  onHide(keep)
  watch(() => submissions().join(), keep) // what is sent from the background may never be shown again
  onUnmounted(() => {
    const sent = sentBy(page)
    if (isForLater()) {
      if (!sent.length) return keep()
      const name = toValue(about)
      forgetInput(name) // until the answer it may be sent
      return void Promise.allSettled(sent).then(() => typedAbout(name) || keep()) // unless its user has begun anew
    }
    const input = sent.length ? inputNow() : undefined
    const name = open.value?.name
    end()
    if (!input || !name) return
    // If it fails after the user has gone back, his input is kept, but as old: he may see it stored, and mean another.
    const keepForLater = () => store(name, { ...input, time: Date.now() - fresh })
    for (const sending of sent) sending.catch((error?: ServerError) => error?.askerHasLeft || keepForLater())
  })

  hearChoices(page, open, () => inputNow()?.typed)

  const loss = () =>
    hasTyped(page) && !isSending(page) && !isForLater() && inputNow() ? t('record.unsaved') : undefined
  if (asks) onScopeDispose(guard(page, loss))

  return {
    /** The same form holds what the server does, after a save or another load: only what is corrected since can get lost. */
    saved() {
      if (!open.value) return
      merges.get(toRaw(form()!))?.begin()
      begin()
    },
  }
}
