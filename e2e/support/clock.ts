import type { BrowserContext } from '@playwright/test'
import type { Backend } from './backend'

/** When every story begins: on a Wednesday in the middle of a month, unless `--on` names another time. */
export const start = process.env.ON ?? '2026-12-16 10:00'
export const today = start.slice(0, 10)

/** The time of the back-end and of all the story's phones. It runs by itself. */
export class Clock {
  private offset = 0
  private phones: BrowserContext[] = []

  constructor(private backend: Backend) {}

  now = () => Date.now() + this.offset

  /** Jumps to a time, such as `${today} 23:58`. No timer fires. */
  async set(time: string | number) {
    await this.tellBackend(new Date(time).getTime())
    await Promise.all(this.phones.map(phone => phone.clock.setSystemTime(this.now())))
  }

  /** Lets time pass at once: countdowns run down, polls ask. For hours and days there is `set`. */
  async pass(milliseconds: number) {
    await this.tellBackend(this.now() + milliseconds)
    await Promise.all(this.phones.map(phone => phone.clock.runFor(milliseconds)))
  }

  async drive(phone: BrowserContext) {
    this.phones.push(phone)
    await phone.clock.install({ time: this.now() })
  }

  private async tellBackend(time: number) {
    this.offset = time - Date.now()
    await this.backend.control('clock', { time: new Date(time).toISOString() })
  }
}
