import { keyBy, uniq, without } from 'es-toolkit'
import { newId } from '@/device/ids'
import { noteLateChange } from '@/runtime/lifecycle'
import { hasGone, topPage, type StackPage } from '@/runtime/stack'
import { kept } from '@/store/stored'

/**
 * When an answer gets lost, the server may have stored what it was sent. So each write travels with a key, and the next
 * tap sends all again:
 *
 * - What is the same has the same key, and the server answers what it has answered before.
 * - What the user has corrected names the keys that it replaces: of its former tries, and of what had followed them in
 *   their tap. The server takes those back first (`server/core/repeats.ts`), and the tap goes on to send them again.
 * - All else is new. Only where the server would refuse it because of a former try does it take that one's place: the
 *   user has opened the same sheet again, say, and chosen somebody else, or refuses now what he had passed.
 */
export interface Write {
  address: string
  /** Which of several things on the page. */
  about?: number | string
  body: unknown
  key: string
  /** How often it was sent by now. Whatever the phone repeats of one tap counts as one. */
  count?: number
  /** What a tap and its repetitions send has the same. */
  tap: string
  /** Its place in the tap: how many answers that had waited for before. */
  place: number
  /** Any of these may have reached the server, or may do so only later. */
  replaced: string[]
  /** So may what had followed them in their tap, and that is sent again. */
  followed: string[]
  /** So may these. They give way if they are what it would be refused for. */
  rivals: string[]
  /** It counts, whatever a later one says. */
  stands?: boolean
  /** Somebody has changed since what it has stored: the same again isn't there already. */
  isOvertaken?: boolean
  /** The last tap of which the page has shown what has become. If that was refused since, the same again is another submission. */
  seenTap?: number
  /** Where the user has typed it: in a sheet, by its opening, or "" for the page itself. Only that can be corrected. */
  input?: string
  /** "lost": no answer came. "idle": the server has changed nothing for it, such as for the choices of a sheet. */
  outcome?: 'lost' | 'idle' | 'answered'
  /** No answer has come yet to it, or to a former one in its place: that may still be stored after a refused correction. */
  isUnheard?: boolean
}

/** What one tap sends, one write after another, and what holds for each of them. */
interface Tap extends Pick<Write, 'about' | 'input'> {
  page: StackPage
  writes: Write[]
  end?: Promise<unknown>
}

/** What is being sent now. */
export const taps = new Set<Tap>()
let turns = 0
/** How often pages have begun or ended to send something. */
export const sentSoFar = () => turns
/** What the page is sending now. */
export const sentBy = (page: StackPage) => [...taps].flatMap(tap => (tap.page === page && tap.end) || [])
/** Resolves once all that pages are sending now has ended, well or not. */
export const allSent = () => Promise.allSettled([...taps].map(tap => tap.end))
/** What belongs to a tap is sent while that runs. */
export const runningTap = () => [...taps].findLast(({ page }) => !hasGone(page))
const presentPage = () => runningTap()?.page ?? topPage.value ?? noPage

/** By page, what has been sent in vain. An equal entry on a new page is a new one. */
const inVain = new WeakMap<StackPage, Write[]>()
const noPage = {} as StackPage
const inVainOn = (page: StackPage) => inVain.get(page) ?? []
const remember = (page: StackPage, writes: Write[]) => inVain.set(page, [...writes, ...inVainOn(page)])
const forget = (page: StackPage, writes: Write[]) =>
  inVain.set(
    page,
    inVainOn(page).filter(write => !writes.includes(write)),
  )

/** By page, the record in its form at the end of the last tap. With another one since, it shows what has become of its tries. */
const heldAfter = new WeakMap<StackPage, StackPage['openRecord']>()

/**
 * Sends all that belongs to one tap. When a part of it fails, the next tap sends the whole again, and nothing is stored
 * twice. Once a tap has changed something, the same about it means something new, but for the form below a sheet: that
 * still waits to be sent.
 */
export function sendTogether<Answer>(
  page: StackPage,
  send: () => Promise<Answer>,
  { form = '', about, sendsInput }: { form?: string; about?: Write['about']; sendsInput?: boolean } = {},
) {
  const tap: Tap = { page, input: sendsInput ? form : undefined, about, writes: [] }
  if (page.openRecord !== heldAfter.get(page)) noteSeen(page)
  const earlier = inVainOn(page).filter(write => write.about === about)
  const session = kept.token.get()
  async function answered() {
    try {
      const answer = await send()
      if (tap.writes.some(({ outcome }) => outcome !== 'idle'))
        forget(
          page,
          earlier.filter(({ input }) => !form || input !== ''),
        )
      const lost = tap.writes.filter(({ outcome }) => outcome === 'lost') // `send` may make light of them
      remember(page, lost)
      return answer
    } catch (error) {
      remember(page, tap.writes)
      throw error
    } finally {
      taps.delete(tap)
      turns++
      heldAfter.set(page, page.openRecord)
      // What shows after signing in has just been asked for.
      if (topPage.value !== page && session === kept.token.get()) noteLateChange()
    }
  }
  taps.add(tap)
  turns++
  return (tap.end = answered())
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

/** Whether a server may hold something that the page has no answer to. */
export const mayHaveStored = (page: StackPage, { path } = { path: '' }) =>
  triesOn(page).some(({ isUnheard, address }) => isUnheard && address.endsWith(path))

/** By page, the keys of what has come back there. */
const resumed = new WeakMap<StackPage, string[]>()
/** Those that are still as a form has kept them: neither sent again since, nor seen by the user. */
const asKept = new WeakSet<Write>()

/**
 * The page is there again, and shows what has become of them, but no sheet. Several of its forms may have kept the same tries,
 * and a sheet brings them only once it opens: they may be over by then.
 */
export function resumeTries(page: StackPage, tries: Write[]) {
  const writes = tries.map(one => ({ ...one, seenTap: one.count, input: one.input ? undefined : one.input }))
  const held = inVainOn(page)
  const again = keyBy(writes, ({ key }) => key)
  for (const one of held) if (asKept.has(one) && !again[one.key]?.stands) Object.assign(one, again[one.key])
  for (const one of writes) asKept.add(one)
  const known = [...held.map(({ key }) => key), ...(resumed.get(page) ?? [])]
  resumed.set(page, [...known, ...writes.map(({ key }) => key)])
  remember(
    page,
    writes.filter(({ key }) => !known.includes(key)),
  )
}

/** The sheet in which these were typed is there again, too: what is sent from it now corrects them. */
export function resumeInSheet(page: StackPage, tries: Write[], input: string) {
  const keys = tries.map(({ key }) => key)
  for (const write of inVainOn(page)) if (keys.includes(write.key)) write.input = input
}

/** The page has loaded again: its user sees what has become of his tries. */
function noteSeen(page: StackPage) {
  for (const write of inVainOn(page)) write.seenTap = write.count
}

/** What is typed from now on corrects no former try: its user sees by now what they have stored, or means something else. */
export function letTriesStand(page: StackPage) {
  noteSeen(page)
  for (const write of inVainOn(page)) {
    Object.assign(write, { input: write.input || undefined, stands: true, rivals: [] })
    asKept.delete(write)
  }
}

/** The page has found something else in place of what it had sent: whoever sends the same again wants it stored again. */
export function noteOvertaken() {
  for (const write of inVainOn(presentPage())) write.isOvertaken = true
}

/** What a correction of it takes back. Each once: they travel in headers, which mustn't grow long. */
function takenBack(former: Write | undefined, all: Write[]): Pick<Write, 'replaced' | 'followed'> {
  if (!former) return { replaced: [], followed: [] }
  const followers = all.filter(({ tap, place }) => tap === former.tap && place > former.place)
  return {
    replaced: uniq([former.key, ...[former, ...followers].flatMap(({ replaced }) => replaced)]),
    followed: followers.map(({ key }) => key),
  }
}

/** What a write has sent, as it may lie on the phone: it can still be told from another, but not sent. */
export const hidingNumbers = (body: unknown) =>
  typeof body === 'string' ? body.replace(/\b(\w*idCard\w*|idNo)(":"|=)[^"&]+/gi, '$1$2*') : body

/** Gives a write its key, and wants to know how it `ended`. */
export function keyed(address: string, body?: unknown, byItself = false) {
  const running = runningTap()
  const isTapped = running !== undefined // else it may be a question, or where the phone is
  const stands = byItself || !running
  const tap: Tap = stands ? { page: presentPage(), writes: [] } : running
  const { page, about, input } = tap
  const all = inVainOn(page).filter(write => write.about === about)
  const tries = all.filter(write => write.address === address)
  const same = tries.find(write => write.body === body && !write.isOvertaken)
  /** The same since before a restart, maybe with another number. */
  const isAlike = (write: Write) => write.body !== body && write.body === hidingNumbers(body)
  const former =
    same ?? tries.find(write => (write.input !== undefined && write.input === input) || isAlike(write))
  // What has changed nothing may be a question. Put in another way, it takes back nothing that had followed it.
  const corrected = same ?? (former?.outcome === 'idle' ? undefined : former)
  // Without a former try, this is another entry, and those before it are over: sent again, they would be new ones.
  forget(page, former ? [former] : tries)
  const others = stands ? [] : all.filter(write => !write.stands && write.tap !== corrected?.tap)
  const rivals = others.flatMap(write => [write.key, ...write.replaced, ...write.rivals])

  const key = same?.key ?? newId()
  const { replaced, followed } = same ?? takenBack(corrected, all)
  const last = tap.writes.at(-1)
  const write: Write = {
    address,
    about,
    body,
    key,
    count: (same?.count ?? 0) + 1,
    seenTap: same?.seenTap,
    tap: former?.tap ?? last?.tap ?? key,
    place: former?.place ?? (last ? last.place + (last.outcome ? 1 : 0) : 0),
    replaced,
    followed,
    rivals: without(uniq([...(former?.rivals ?? []), ...rivals]), key),
    input,
    stands,
    isUnheard: isTapped,
  }
  tap.writes.push(write)
  function ended(outcome: Write['outcome']) {
    write.outcome = outcome
    write.isUnheard = isTapped && (outcome === 'lost' || (write.replaced.length > 0 && former?.isUnheard))
    if (stands && outcome === 'lost') remember(page, [write])
  }
  return { ...write, ended }
}
