import type { Page, Request } from '@playwright/test'

/** Returns a function that waits until the page has got all answers, and has drawn them. */
export function settling(page: Page) {
  const open = new Set<Request>()
  let asked = 0
  page.on('request', request => {
    if (request.resourceType() === 'media') return // streams for as long as it plays
    asked++
    open.add(request)
  })
  page.on('requestfinished', request => open.delete(request))
  page.on('requestfailed', request => open.delete(request))
  page.on('load', () => open.clear())

  const drawn = () => new Promise(resolve => requestAnimationFrame(() => setTimeout(resolve, 40)))
  return async () => {
    const limit = Date.now() + 30_000
    for (let before = -1; (before !== asked || open.size) && Date.now() < limit;) {
      before = open.size ? -1 : asked
      await page.evaluate(drawn).catch(() => {}) // the page may leave the app meanwhile
    }
  }
}

export type Sight = 'content' | 'loading' | 'blank' | 'failed' | 'missing'

/** What the page on top shows. Runs in the browser. */
export function sight(): Sight {
  const top = document.querySelector('.page:not(.covered)') ?? document.body
  const shown = (selector: string, within: ParentNode = top) =>
    [...within.querySelectorAll(selector)].filter(part => part.checkVisibility({ visibilityProperty: true }))
  if (shown('.empty-failed').length) return 'failed'
  if (shown('.record-missing').length) return 'missing'
  if (shown('.record-loading, .feedback-mask', document).length) return 'loading'

  const isContent = (part: Element) =>
    part.matches('img, canvas, iframe, video, input, textarea') ||
    [...part.childNodes].some(node => node.nodeType === Node.TEXT_NODE && node.textContent!.trim())
  const hasContent = shown('*').some(
    part => isContent(part) && !part.closest('.pavik-nav > :is(.left, .title, .right)'),
  )
  return hasContent || shown('.van-dialog, iframe', document).length ? 'content' : 'blank'
}
