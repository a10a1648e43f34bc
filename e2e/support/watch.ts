import type { BrowserContext, Response } from '@playwright/test'
import type { Remote } from '@/testing/remote'
import type { Backend } from './backend'

declare const remote: Remote | undefined

const describe = async (answer: Response) =>
  `${answer.status()} ${new URL(answer.url()).pathname} ${(await answer.text().catch(() => '')).slice(0, 200)}`

/** Notes what must never happen: uncaught errors, Vue's warnings, a broken handler, a page wider than the screen. */
export class Watch {
  private faults: (string | Promise<string>)[] = []
  private refusals: Promise<string>[] = []
  private allowed: RegExp[] = []
  private phones: BrowserContext[] = []

  constructor(private backend: Backend) {}

  /** For a story that provokes a fault by other means than `backend.rule`. */
  allow = (fault: RegExp) => void this.allowed.push(fault)

  over(phone: BrowserContext) {
    this.phones.push(phone)
    phone.on('weberror', thrown => {
      const { stack, message } = thrown.error()
      this.faults.push(`Uncaught: ${(stack || message).split('\n', 2).join('')}`)
    })
    phone.on('console', message => {
      const text = message.text()
      if (/Expected Number with value \d{19}, got String/.test(text)) return // an id of 19 digits is a text
      if (/^\[(Vue warn|fault)]/.test(text)) this.faults.push(text.replace(/\s+/g, ' ').slice(0, 300))
    })
    phone.on('response', answer => {
      const status = answer.status()
      const isAskedFor = this.backend.rules.some(
        rule => rule.status === status && answer.url().includes(rule.path),
      )
      if (status < 400 || isAskedFor) return
      ;(status === 500 || status === 501 ? this.faults : this.refusals).push(describe(answer))
    })
  }

  /** The faults since the last call, and the refused requests, which are no faults but often explain one. */
  async take() {
    const pages = this.phones.flatMap(phone => phone.pages())
    await Promise.allSettled(pages.map(page => page.evaluate(() => remote?.checkWidth())))
    const unexpected = async (notes: typeof this.faults) =>
      [...new Set(await Promise.all(notes.splice(0)))].filter(
        note => !this.allowed.some(one => one.test(note)),
      )
    return { faults: await unexpected(this.faults), refusals: await unexpected(this.refusals) }
  }
}
