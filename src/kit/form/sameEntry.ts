import { isEqual, pickBy } from 'es-toolkit'
import { newId } from '@/device/ids'
import { isOfThisHistory, stackPages, type StackPage } from '@/runtime/stack'
import { inputs, keepOthers, type Input } from './keptInput'

// Whose the input is that lies on the phone: of the entry that a page shows now, of the next one, or of another page.

/** Input that comes back so soon is surely the same entry. Later, its user may have seen it stored, and mean another. */
const fresh = 3_600_000

/**
 * What was typed under that name, whether what is typed on the page now is still the same entry, and what has sent it: that is
 * corrected then.
 */
export function inputFor(
  page: StackPage,
  name: string,
  { isNew, correctsSent }: { isNew: boolean; correctsSent?: boolean },
) {
  const input = inputs.get()[name]
  if (!input) return
  const { loaded, typed, sent, openRecord, tries = [], position = Infinity, time, wasLeft } = input
  // Whoever opens a new form over it, such as from the list that shows what he has sent, means another entry.
  const isSameNew = !wasLeft && page.position <= position && time > Date.now() - fresh
  const isSame = isNew ? isSameNew : openRecord !== undefined
  // A copy that was sent as it had come has nothing else to bring back.
  if (!isSame && [loaded, sent ?? loaded].every(one => isEqual(one, typed))) return
  // Once the app was started anew, its user has seen what is stored, and writes the next entry over it.
  const isNext = isNew && !correctsSent && !isOfThisHistory(time) && !input.isCorrected
  const triesNow = tries.map(one => ({
    ...one,
    stands: one.stands || !isSame,
    input: isSame && !isNext ? one.input : undefined,
  }))
  // Asked about a name alone, it says nothing of the next entry with that name.
  const answered = pickBy(input.answered ?? {}, (_, question) => isSame && (!isNext || question === 'check'))
  return { ...input, isSame, tries: triesNow, answered }
}

export type EarlierInput = NonNullable<ReturnType<typeof inputFor>>

/**
 * By which name a page keeps its new entry. The same form may lie below, such as where a notice has led to the list: what was
 * typed there stays there, also after a restart. Only what no page holds any more comes back here.
 */
export function nameOfEntry(page: StackPage, name: string) {
  keepOthers(page) // what was typed there since may not lie on the phone yet
  function isOfAnother({ position = Infinity, time, wasLeft }: Input) {
    const isThere =
      position < page.position || stackPages.some(one => one !== page && one.position === position)
    return isThere && !wasLeft && isOfThisHistory(time)
  }
  const all = inputs.get()
  const names = Object.keys(all).filter(one => one.split('@')[0] === name)
  const left = names.filter(one => !isOfAnother(all[one]))
  const own = left.find(one => all[one].position === page.position) ?? left.at(-1)
  return own ?? (names.length ? `${name}@${newId()}` : name)
}
