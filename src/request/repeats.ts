import { hasGone, topPage, type StackPage } from '@/runtime/stack'

/** A request that writes. To a key that it knows, the server answers what it has answered before. */
interface Write {
  address: string
  body: unknown
  key: string
  /** The keys of the tries that this one takes the place of: any of them may have reached the server. */
  replaced: string
  form: string
  isLost?: boolean
  /** The server has changed nothing for it. */
  isRead?: boolean
}

/** What one tap sends. The user may look at another page meanwhile. */
interface Task {
  page: StackPage
  writes: Write[]
  /** Where the user tapped: the opening of a sheet, or nothing for the page itself. */
  form: string
  /** It sends what was entered there, which is the same thing as in the last try, whatever the user has corrected. */
  sendsInput: boolean
  /** Another one on its page has failed meanwhile, such as one that a sheet waits for. */
  hidesFailure?: true
}

const tasks = new Set<Task>()

/** What a page sends again with the same key. An equal entry in a new form is a new one. */
const repeatable = new WeakMap<object, Write[]>()
const repeatableOn = (page: object) => repeatable.get(page) ?? []
const noPage = {}

/**
 * Sends all that belongs to one tap. When a part of it fails, the next tap sends the whole again, and nothing is
 * stored twice. Once something has gone well, the same means something new. A look at the server doesn't count, such as
 * for the choices of a sheet that opens at each try.
 */
export async function sendTogether<Answer>(
  page: StackPage,
  send: () => Promise<Answer>,
  { form = '', sendsInput = false }: Partial<Pick<Task, 'form' | 'sendsInput'>> = {},
) {
  const task: Task = { page, writes: [], form, sendsInput }
  tasks.add(task)
  try {
    const answer = await send()
    const lost = task.writes.filter(({ isLost }) => isLost) // `send` may make light of them
    const isNews = !task.hidesFailure && task.writes.some(({ isRead }) => !isRead)
    repeatable.set(page, isNews ? lost : [...lost, ...repeatableOn(page)])
    return answer
  } catch (error) {
    repeatable.set(page, [...task.writes, ...repeatableOn(page)])
    for (const other of tasks) if (other.page === page) other.hidesFailure = true
    throw error
  } finally {
    tasks.delete(task)
  }
}

/** The page shows what the server holds by now. Whoever sees a lost try there goes on with something new. */
export function showAnew(page: StackPage) {
  for (const write of repeatableOn(page)) write.form ||= 'before'
}

/** Gives a write its key: a new one, unless the same has failed on this page. */
export function keyed(address: string, body?: unknown) {
  const task = [...tasks].findLast(({ page }) => !hasGone(page))
  const page = task?.page ?? topPage.value ?? noPage
  const before = repeatableOn(page)
  const atAddress = before.filter(one => one.address === address)
  const same = atAddress.find(one => one.body === body)
  const corrected = task?.sendsInput ? atAddress.find(one => one.form === task.form) : undefined
  const former = same ?? corrected
  // Something else at the same address replaces what was sent there: that would be new if it came again.
  repeatable.set(
    page,
    before.filter(one => (former ? one !== former : one.address !== address)),
  )
  const key = same?.key ?? crypto.getRandomValues(new Uint32Array(4)).join('-')
  const replaced = same?.replaced ?? (corrected ? `${corrected.key} ${corrected.replaced}`.trim() : '')
  const write: Write = { address, body, key, replaced, form: task?.form ?? '' }
  task?.writes.push(write)
  return {
    key,
    replaced,
    end: (changedNothing: boolean) => void (write.isRead = changedNothing),
    lose() {
      write.isLost = true
      if (!task) repeatable.set(page, [write, ...repeatableOn(page)])
    },
  }
}
