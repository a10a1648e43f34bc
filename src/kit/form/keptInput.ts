import { isPlainObject, omit, omitBy, partition } from 'es-toolkit'
import { longestAbsence, stored } from '@/device/storage'
import type { Write } from '@/request/repeats'
import { isOfThisHistory, stackPages, type StackPage } from '@/runtime/stack'
import { asKeptNow } from './earlierInput'

// What was typed into forms and not sent yet, as it lies on the phone.

export type Fields = Record<string, unknown>

export interface Input {
  /** The changed fields as they were loaded. */
  loaded: Fields
  typed: Fields
  /** The same fields as they were last sent, where no answer has told whether they are stored. */
  sent?: Fields
  /** The page has filled it in: nobody is asked before it is dropped, also after a restart. */
  isUntyped?: boolean
  /** The record as it could last be edited, where a try without an answer may have ended it. */
  openRecord?: Fields
  /** What has sent it without an answer. An earlier version of the app has kept none. */
  tries?: Write[]
  /** The opening of the sheet in which it was typed, by which `tries` tell what was sent from there. */
  sheet?: string
  /** What was asked before it was sent. */
  answered?: StackPage['answered']
  /** Where its page lies in the history. An earlier version of the app has kept none. */
  position?: number
  time: number
}

const kept = stored<Partial<Record<string, Input>>>('unsavedInput', { of: 'tab' })
/** By what its form is about, since the user may go on with another one first. */
export const inputs = { ...kept, get: () => asKeptNow(kept.get()) }
/** What was typed there, and has never been sent. */
export const typedAbout = (name: string): Fields | undefined => inputs.get()?.[name]?.typed
/** Whether this was typed into a form that hasn't been sent or left since. */
export const isUnsent = (text?: string) =>
  Boolean(text) && Object.values(inputs.get() ?? {}).some(one => Object.values(one!.typed).includes(text))

/** Identity numbers must not lie on the phone, nor what has sent one. */
const holdsNumber = (name: string, value: unknown) =>
  name === 'body' ? /\b(\w*idCard\w*|idNo)(":"|=)\w/i.test(String(value)) : /idCard|^idNo$/i.test(name)
const withoutNumbers = (input: Input): Input =>
  JSON.parse(JSON.stringify(input, (name, value) => (holdsNumber(name, value) ? undefined : value)))
/** With those that the server holds. */
export function withNumbers(kept: Fields, held: Fields): Fields {
  for (const [name, value] of Object.entries(held)) {
    if (holdsNumber(name, value)) kept[name] ??= value
    else if (isPlainObject(value) && isPlainObject(kept[name])) withNumbers(kept[name], value)
  }
  return kept
}

/** All but this one, and those that are too old. */
const others = (name: string) =>
  omitBy(inputs.get() ?? {}, (one, key) => key === name || one!.time < Date.now() - longestAbsence)

export const keepInput = (name: string, input: Input) =>
  inputs.set({ ...others(name), [name]: withoutNumbers(input) })
export function forgetInput(name: string) {
  if (inputs.get()?.[name]) inputs.set(others(name))
}

/**
 * By which name a page keeps its new entry. The same form may lie below, such as where a notice has led to the list: what was
 * typed there stays there, also after a restart. Only what no page holds any more comes back here.
 */
export function nameOfEntry(name: string, page: StackPage) {
  const all = (inputs.get() ?? {}) as Record<string, Input>
  function isOfAnother({ position = Infinity, time }: Input) {
    const isThere =
      position < page.position || stackPages.some(one => one !== page && one.position === position)
    return isThere && isOfThisHistory(time)
  }
  const [others, left] = partition(
    Object.keys(all).filter(key => key.split('@')[0] === name),
    key => isOfAnother(all[key]),
  )
  const own = others.length ? `${name}@${page.position}` : name
  if (left.length && !left.includes(own))
    inputs.set({ ...omit(all, left.slice(-1)), [own]: all[left.at(-1)!] })
  return own
}
