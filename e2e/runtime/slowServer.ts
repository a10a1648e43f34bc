import type { Page, Route } from '@playwright/test'
import { expect, spare, type Phone } from '@e2e/support'

/** Keeps the requests to a path waiting for as long as the story likes, however busy the machine is. */
export async function hold(page: Page, path: string) {
  spare('slow', 'the server is slow already')
  const requests: Route[] = []
  await page.route(`**/*${path}*`, route => void requests.push(route))
  const first = async () => {
    await expect.poll(() => requests.length).toBeGreaterThan(0)
    return requests[0]
  }
  return {
    requests,
    arrived: first,
    /** Lets the first one through to the server, or answers it. */
    async release(answer?: { status: number; json: object }) {
      const route = await first()
      const finished = page.waitForEvent('requestfinished', request => request === route.request())
      await (answer ? route.fulfill(answer) : route.continue())
      await finished
    },
  }
}

/** From the list of feedbacks to a form that is ready to be sent. */
export async function writeFeedback(phone: Phone) {
  await phone.tap('+新增反馈')
  await phone.fill({ 请描述您遇到的问题或建议: '待办打不开' })
  await phone.pick('工单类型')
}
