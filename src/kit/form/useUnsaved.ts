import { isEqual } from 'es-toolkit'
import {
  computed,
  onScopeDispose,
  onUnmounted,
  provide,
  shallowRef,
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
import { nextPopup } from '@/runtime/popups'
import { isSending, useStackPage } from '@/runtime/stack'
import { hasTyped, noteTyped } from '@/runtime/typing'
import { presentMember } from '@/store/stored'
import { hearChoices } from './choices'
import { followTyping, type Typed } from './followTyping'
import { forgetInput, keepInput, keepOthers, typedAbout } from './keptInput'
import { guard } from './leaving'
import type { EntryRules } from './merging'
import { inputFor, nameOfEntry, type EarlierInput } from './sameEntry'

/** What the form around a control is about, while it is open. */
export const openForm: InjectionKey<Ref<string | undefined>> = Symbol('openForm')

/** Until it is sent, or closed. */
interface OpenForm {
  about: string
  /** Of its input. */
  name: string
  /** Who was signed in when it was loaded. */
  owner: string
  /** The opening of the sheet that has come with it, if any. */
  sheet?: string
}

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
    correctsSent,
    asks = true,
    isForLater = () => false,
    ...entries
  }: EntryRules & {
    isTyped?: (field: keyof Data, data: Data) => boolean
    /** For an entry that isn't stored yet, or only by a lost try: a save soon after takes that one's place. */
    isNew?: MaybeRefOrGetter<boolean>
    /**
     * What is written over a sent entry corrects it also once the app was started anew, since its user can't have seen it
     * stored, or there is one at most. Elsewhere, that is the next entry by then, and the first one stays.
     */
    correctsSent?: boolean
    /** Not where the page asks by itself before it is left, or stores what was typed. */
    asks?: boolean
    /** Whether its user goes on with it later, here or on a page that takes it by `typedAbout`: going back drops nothing. */
    isForLater?: () => boolean
  } = {},
) {
  const form = () => (typeof edited === 'function' ? edited() : edited.data)
  const isNew = () => toValue(isNewEntry)
  const page = useStackPage()
  const typing = followTyping(page, form, { isNew, isTyped, ...entries })
  const open = shallowRef<OpenForm>()
  provide(
    openForm,
    computed(() => open.value?.name),
  )

  const nameFor = (subject: string) => (isNew() && !isForLater() ? nameOfEntry(page, subject) : subject)
  const earlierInput = (name: string) => inputFor(page, name, { isNew: isNew(), correctsSent })

  function begin() {
    const subject = form() && toValue(about)
    if (open.value?.about !== subject) end()
    if (subject === undefined) return
    typing.begin()
    const owner = presentMember()
    if (open.value) {
      open.value.owner = owner
      return forgetInput(open.value.name)
    }
    const name = nameFor(subject)
    const input = earlierInput(name)
    open.value = { about: subject, name, owner }
    void findSheet(open.value, input)
    if (input) goOnWith(input, name)
    else forgetInput(name)
  }
  function end() {
    const { name, owner } = open.value ?? {}
    open.value = undefined
    if (name === undefined || owner !== presentMember()) return // somebody else has signed in, and his own input stays
    forgetInput(name)
    keepOthers(page)
  }

  function goOnWith(input: EarlierInput, name: string) {
    resumeTries(page, input.tries)
    Object.assign(page.answered, input.answered)
    page.openRecord ??= input.openRecord
    typing.goOnWith(input)
    if (!input.isUntyped) noteTyped(page)
    keepOthers(page, name)
  }
  /** From now on, the form's sheet corrects what was sent from it before a restart. */
  async function findSheet(entry: OpenForm, input?: EarlierInput) {
    entry.sheet = (await nextPopup())?.style.zIndex
    const tries = input?.tries.filter(one => one.input && one.input === input.sheet)
    if (entry.sheet && tries) resumeInSheet(page, tries, entry.sheet)
  }
  /** A try that was corrected since may have ended the record. One that wasn't may as well show what it has stored. */
  function recordBeforeTry() {
    const input = typeof about !== 'function' || form() ? earlierInput(nameFor(toValue(about))) : undefined
    return input?.isSame && !isEqual(input.typed, input.sent) ? input.openRecord : undefined
  }

  const store = ({ name, sheet }: OpenForm, typed: Typed, wasLeft?: boolean) =>
    keepInput(name, {
      ...typed,
      isUntyped: !hasTyped(page),
      openRecord: mayHaveStored(page) ? page.openRecord : undefined,
      tries: triesOn(page),
      sheet,
      answered: page.answered,
      position: page.position,
      wasLeft,
      time: Date.now(),
    })
  const state = computed(() => [...page.submissions].map(({ value }) => value).join())
  function keep(takenOver?: string) {
    const entry = open.value
    if (entry?.owner !== presentMember() || !form()) return
    if (state.value.includes('leaving')) return end()
    if (takenOver === entry.name) typing.passOn()
    const typed = typing.sinceLoad()
    if (typed) store(entry, typed)
    else forgetInput(entry.name)
  }
  function leave() {
    const entry = open.value
    const isHere = () => entry?.owner === presentMember() // and not in another organisation by now
    if (!entry || !isHere()) return
    const sent = sentBy(page)
    if (isForLater()) {
      if (!sent.length) return keep()
      forgetInput(entry.name) // until the answer it may be sent
      return void Promise.allSettled(sent).then(() => typedAbout(entry.name) || keep()) // unless its user has begun anew
    }
    const typed = typing.sinceLoad()
    end()
    if (!typed) return
    for (const sending of sent)
      sending.catch((error?: ServerError) => !error?.askerHasLeft && isHere() && store(entry, typed, true))
  }

  const kept = { keep, recordBeforeTry }
  page.forms.add(kept)
  onScopeDispose(() => page.forms.delete(kept))
  watch(form, begin, { immediate: true })
  onHide(keep)
  watch(state, () => keep()) // what is sent from the background may never be shown again
  onUnmounted(leave)

  hearChoices(page, open, () => typing.sinceLoad()?.typed)
  const loss = () =>
    open.value && hasTyped(page) && !isSending(page) && !isForLater() && typing.sinceLoad()
      ? t('record.unsaved')
      : undefined
  if (asks) onScopeDispose(guard(page, loss))

  return {
    /** The same form holds what the server does, after a save or another load: only what is corrected since can get lost. */
    saved() {
      if (!open.value) return
      typing.saved()
      begin()
    },
  }
}
