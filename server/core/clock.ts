import { AsyncLocalStorage } from 'node:async_hooks'
import dayjs from 'dayjs'

export interface Story {
  name: string
  clockOffset: number
}

/** The story that a request belongs to, when tests run: it may have a clock of its own. */
export const currentStory = new AsyncLocalStorage<Story>()

/** Stories run side by side with the same demo people: what is kept for a phone number is kept for a story. */
export const storyName = () => currentStory.getStore()?.name ?? ''

/** The time now, in milliseconds. Everything that depends on the date asks here. */
export const now = () => Date.now() + (currentStory.getStore()?.clockOffset ?? 0)

/** The time now as records and lists show it. */
export const nowText = () => dayjs(now()).format('YYYY-MM-DD HH:mm:ss')
