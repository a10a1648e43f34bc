import { isPlainObject } from 'es-toolkit'
import { longestAbsence, stored } from '@/device/storage'
import { hidingNumbers, type Write } from '@/request/repeats'
import { stackPages, type StackPage } from '@/runtime/stack'
import { asKeptNow } from './earlierInput'
import type { Fields } from './merging'

// What was typed into forms and not sent yet, as it lies on the phone.

export interface Input {
  /** The changed fields as they were loaded. */
  loaded: Fields
  typed: Fields
  /** The same fields as they were sent, where no answer has told whether they are stored. */
  sent?: Fields
  /** It isn't as it was last sent. What was refused counts as never sent. */
  isCorrected?: boolean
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
  /** Its user had gone back before its save failed: he may see it stored, and mean another. */
  wasLeft?: boolean
  time: number
}

const kept = stored<Record<string, Input>>('unsavedInput', { of: 'tab' })
/** By what its form is about, since the user may go on with another one first. */
export const inputs = { ...kept, get: () => asKeptNow(kept.get()) }
/** What was typed there, and has never been sent. */
export const typedAbout = (name: string): Fields | undefined => inputs.get()[name]?.typed
/** Whether this was typed into a form that hasn't been sent or left since. */
export const isUnsent = (text?: string) =>
  Boolean(text) && Object.values(inputs.get()).some(one => Object.values(one.typed).includes(text))

const holdsNumber = (name: string) => /idCard|^idNo$/i.test(name)
/** Identity numbers must not lie on the phone, nor in what has sent one. */
function withoutNumbers(input: Input): Input {
  const keptOf = (name: string, value: unknown) => (name === 'body' ? hidingNumbers(value) : value)
  return JSON.parse(
    JSON.stringify(input, (name, value) => (holdsNumber(name) ? undefined : keptOf(name, value))),
  )
}
/** With those that the server holds. */
export function withNumbers(kept: Fields, held: Fields): Fields {
  for (const [name, value] of Object.entries(held)) {
    if (holdsNumber(name)) kept[name] ??= value
    else if (isPlainObject(value) && isPlainObject(kept[name])) withNumbers(kept[name], value)
  }
  return kept
}

/** All but this one, and those that are too old. */
const others = (name: string) =>
  Object.fromEntries(
    Object.entries(inputs.get()).filter(
      ([key, { time }]) => key !== name && time >= Date.now() - longestAbsence,
    ),
  )

export const keepInput = (name: string, input: Input) =>
  inputs.set({ ...others(name), [name]: withoutNumbers(input) })
export function forgetInput(name: string) {
  if (inputs.get()[name]) inputs.set(others(name))
}

/**
 * The same form may lie below, such as where a notice has led to it, and its input must not be this page's, nor go with it.
 * A record's is `takenOver`: what its user makes of that here is newer.
 */
export function keepOthers(page: StackPage, takenOver?: string) {
  for (const one of stackPages) if (one !== page) one.forms.forEach(form => form.keep(takenOver))
}
