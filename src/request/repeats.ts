import { pick } from 'es-toolkit'
import { newId } from '@/device/ids'
import { hasGone, topPage, type StackPage } from '@/runtime/stack'

/**
 * When an answer gets lost, the server may have stored what it was sent. So each write travels with a key, and to a key
 * that it knows the server answers what it has answered before. Here is decided which writes keep their key when the
 * user taps again: those that his last taps on the page have sent in vain.
 */
export interface Write {
  address: string
  body: unknown
  key: string
  /** The first key of the tap that has sent it first, and its place there. */
  tap: string
  place: number
  /** The keys of the tries that this one corrects: any may have reached the server. */
  replaced: string[]
  /** The keys of what followed those in their taps. */
  followed: string[]
  input?: string
  /** "lost": no answer came. "idle": the server has changed nothing for it, such as for the choices of a sheet. */
  outcome?: 'lost' | 'idle' | 'answered'
}

/** What one tap sends, one write after another. */
interface Tap {
  page: StackPage
  /** Where the user has typed what it sends: in a sheet, by its opening, or "" for the page itself. */
  input?: string
  /** Which of several things there it is about. */
  about?: number | string
  writes: Write[]
}

const taps = new Set<Tap>()
const runningTap = () => [...taps].findLast(({ page }) => !hasGone(page))

/** By page, what has been sent in vain. An equal entry on a new page is a new one. */
const inVain = new WeakMap<object, Write[]>()
const noPage = {}
const inVainOn = (page: object) => inVain.get(page) ?? []
const remember = (page: object, writes: Write[]) => inVain.set(page, [...writes, ...inVainOn(page)])
const forget = (page: object, writes: Write[]) =>
  inVain.set(
    page,
    inVainOn(page).filter(write => !writes.includes(write)),
  )

/**
 * Sends all that belongs to one tap. When a part of it fails, the next tap sends the whole again, and nothing is stored
 * twice. Once a tap has changed something, the same means something new.
 */
export async function sendTogether<Answer>(
  page: StackPage,
  send: () => Promise<Answer>,
  {
    form = '',
    about,
    sendsInput = false,
  }: { form?: string; about?: Tap['about']; sendsInput?: boolean } = {},
) {
  const tap: Tap = { page, input: sendsInput ? form : undefined, about, writes: [] }
  const earlier = inVainOn(page)
  taps.add(tap)
  try {
    const answer = await send()
    if (tap.writes.some(({ outcome }) => outcome !== 'idle')) forget(page, earlier)
    const lost = tap.writes.filter(({ outcome }) => outcome === 'lost') // `send` may make light of them
    remember(page, lost)
    return answer
  } catch (error) {
    remember(page, tap.writes)
    throw error
  } finally {
    taps.delete(tap)
  }
}

/**
 * What the running tap has been answered so far stands, and whoever calls this leaves it out of the next tap: no
 * correction there takes it back.
 */
export function keepAnswered() {
  const tap = runningTap()
  if (tap) tap.writes = tap.writes.filter(({ outcome }) => outcome !== 'answered')
}

/** What the page has sent without an answer so far. Whoever keeps its input keeps these too: the app may end. */
export const triesOn = (page: StackPage) => [
  ...[...taps].flatMap(tap => (tap.page === page ? tap.writes : [])),
  ...inVainOn(page),
]

/** An older version of the app has kept no more of a try. */
const alone: Pick<Write, 'place' | 'followed'> = { place: 0, followed: [] }

/** The page is there again with that input, but no sheet, and only what `isNew` may still be corrected. */
export const resumeTries = (page: StackPage, tries: Write[], isNew: boolean) =>
  remember(
    page,
    tries.map(one => ({ ...alone, ...one, input: isNew && one.input === '' ? '' : undefined })),
  )

/** The page shows what the server holds by now. Whoever sees a lost try there types something new. */
export function showAnew(page: StackPage) {
  for (const write of inVainOn(page)) write.input ||= undefined
}

/** What a correction replaces, and what has followed that in its tap. */
function correctionOf({ key, tap, place, replaced, followed }: Write, all: Write[]) {
  const later = all.filter(one => one.tap === tap && one.place > place).map(one => one.key)
  return { replaced: [key, ...replaced], followed: [...later.toReversed(), ...followed] }
}

/** Gives a write its key, and wants to know how it `ended`. */
export function keyed(to: string, body?: unknown, byItself = false) {
  const tap = byItself ? undefined : runningTap()
  const address = tap?.about === undefined ? to : `${to} ${tap.about}`
  const page = tap?.page ?? topPage.value ?? noPage
  const all = inVainOn(page)
  const tries = all.filter(write => write.address === address)
  const same = tries.find(write => write.body === body)
  const corrected = tries.find(({ input }) => input !== undefined && input === tap?.input)
  const former = same ?? corrected
  // Without one, this is something else, and what was sent there before would be new if it came again.
  forget(page, former ? [former] : tries)

  const key = same?.key ?? newId()
  const write: Write = {
    address,
    body,
    key,
    tap: tap?.writes.at(0)?.key ?? key,
    place: tap?.writes.length ?? 0,
    replaced: [],
    followed: [],
    ...(same
      ? pick(same, ['tap', 'place', 'replaced', 'followed'])
      : corrected && correctionOf(corrected, all)),
    input: tap?.input,
  }
  tap?.writes.push(write)
  function ended(outcome: Write['outcome']) {
    write.outcome = outcome
    if (!tap && outcome === 'lost') remember(page, [write])
  }
  return { ...write, ended }
}
