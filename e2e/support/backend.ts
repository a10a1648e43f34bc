import type { APIRequestContext } from '@playwright/test'
import type { Audience } from '@/api/audience'
import type { TokenAnswer } from '@/api/login'
import { setTransport } from '@/api/operation'
import type { Actor } from '@server/core/cast'
import type { Rule } from '@server/core/control'

const root = '/shopApiPrefix'

export type Somebody = Pick<Actor, 'memberId'>

/** Calls an operation of `src/api` in somebody's name. */
export type Ask = <Call extends (...all: any[]) => Promise<any>>(
  operation: Call,
  ...parameters: Parameters<Call>
) => ReturnType<Call>

/** The local back-end, with this story's own data. It answers a story wholly even where the app gets no `@extra`. */
export class Backend {
  readonly rules: Rule[] = []

  constructor(private request: APIRequestContext) {
    setTransport(async (method, path, given: any, { headers, form }) => {
      const fields = Object.entries<any>(given ?? {}).filter(([, value]) => value != null)
      const inQuery = method === 'get' || (method === 'delete' && !Array.isArray(given))
      const plain = form
        ? { form: Object.fromEntries(fields) }
        : inQuery && { params: Object.fromEntries(fields) }
      const sent = { method, headers: { ...headers, 'x-whole': 'true' }, ...(plain || { data: given ?? {} }) }
      const answer = await request.fetch(`${root}/${path.replace(/^\//, '')}`, sent)
      const text = await answer.text()
      if (!answer.ok()) throw new Error(`${path} answers ${answer.status()}: ${text}`)
      return text ? JSON.parse(text) : undefined
    })
  }

  /** To prepare records, or to see what the server holds: `await backend.as(cast.salesperson)(getOrder, { id })`. */
  as(who: Somebody): Ask {
    return (async (operation: Function, params: unknown) => {
      const { access_token } = await this.session(who)
      return operation(params, { headers: { Authorization: `Bearer ${access_token}` } })
    }) as Ask
  }

  /** Lets operations fail or answer late. */
  async rule(rule: Rule) {
    this.rules.push(rule)
    await this.control('rules', rule)
  }

  /** Ends all sessions, as an administrator would. */
  revoke = () => this.control('revoke')

  /** Decides the latest waiting request with this in its title, as one of the people who are asked now. */
  async decide(title: string, operation: 'completion' | 'reject' = 'completion') {
    const waiting = await this.read<{ id: number; title: string; accounts: string[] }[]>('approvals.json')
    const request = waiting.find(one => one.title.includes(title))
    if (!request) throw new Error(`No "${title}" waits, only: ${waiting.map(one => one.title).join('; ')}`)
    const form = { id: request.id, account: request.accounts[0], operation }
    await this.request.post(`${root}/development/approvals`, { form, failOnStatusCode: true })
  }

  /** The PIN in the latest text message to a number. */
  async pinFor(number: string) {
    const messages = await this.read<{ to: string; text: string }[]>('outbox.json')
    return messages.find(({ to }) => to.endsWith(number))!.text.match(/\d{4,}/)![0]
  }

  /** Where the piece of a number's slide puzzle belongs. */
  puzzleFor = async (number: string) => (await this.read<{ left: number }>(`puzzle?phone=${number}`)).left

  /** Opens one of its pages for developers. */
  open = (page: string) => this.request.get(`${root}/development/${page}`)

  session = async ({ memberId }: Somebody): Promise<TokenAnswer> =>
    (await this.control('session', { memberId })).json()

  /** The member ids of an audience. */
  admitted = async (audience: Audience): Promise<number[]> =>
    (await this.control('audience', { audience })).json()

  control = (what: string, data = {}) =>
    this.request.post(`${root}/test/${what}`, { data, failOnStatusCode: true })

  dropData = () => this.request.delete(`${root}/test`)

  private read = async <Answer>(page: string): Promise<Answer> => (await this.open(page)).json()
}
