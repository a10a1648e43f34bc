import { randomUUID } from 'node:crypto'
import { appendFileSync } from 'node:fs'
import type { Page } from '@playwright/test'
import axe from 'axe-core'
import type { Stop } from './stops'

/** Where `npm run tour` collects what its contact sheets and its list of findings are made of. */
export const album = process.env.ALBUM

export const note = (list: 'pictures' | 'findings' | 'dead', entry: object) =>
  appendFileSync(`${album}/${list}.jsonl`, `${JSON.stringify(entry)}\n`)

const [phoneHeight, tallest] = [720, 1000]
/** Less than a screen, since the bars at its top and bottom cover the page. */
const stride = 800
const scrolling = '.page:not(.covered) .page-scroll'

/** The page on a usual and on a narrow phone. A long page gets a longer screen. */
export async function takePictures(
  page: Page,
  { address, title }: Stop,
  server: string,
  look: () => Promise<void>,
) {
  const usual = page.viewportSize()!
  for (const width of [375, 320]) {
    await page.setViewportSize({ width, height: phoneHeight })
    const height = await page.evaluate(part => document.querySelector(part)?.scrollHeight, scrolling)
    await page.setViewportSize({ width, height: Math.min(height ?? phoneHeight, tallest) })
    await look()
    const path = `${album}/pages/${server}-${width}${address.replaceAll('/', '+')}.png`
    await page.screenshot({ path })
    note('pictures', { sheet: `${server}-${width}`, address, title, path })
  }
  await page.setViewportSize(usual)
}

/** Takes pictures of what the longest screen cuts off on a narrow phone, but not of further list rows. */
export async function takeRest(page: Page, { address, title }: Stop, look: () => Promise<void>) {
  const [usual, frame] = [page.viewportSize()!, page.locator(scrolling)]
  if (!(await frame.count())) return
  await page.setViewportSize({ width: 320, height: tallest })
  const hidden = await frame.evaluate(part => {
    const list = [...part.querySelectorAll('.paged-list')].find(one => one.checkVisibility())
    return (list ? part.scrollTop + list.getBoundingClientRect().top : part.scrollHeight) - part.clientHeight
  })
  const screens = Math.ceil((hidden - 40) / stride) // the last pixels are margin
  for (let screen = 1; screen <= screens; screen++) {
    await frame.evaluate((part, top) => part.scrollTo({ top }), screen * stride)
    await look()
    const path = `${album}/pages/below-${screen}${address.replaceAll('/', '+')}.png`
    await page.screenshot({ path })
    note('pictures', { sheet: 'below-320', address, title: `${title} ${screen}/${screens}`, path })
  }
  await page.setViewportSize(usual)
}

/** What a tap has opened. Of the pictures of one `kind`, the sheets show the first. */
export async function takeOpened(page: Page, { address }: Stop, title: string, kind: string) {
  const path = `${album}/opened/${randomUUID()}.png`
  await page.screenshot({ path })
  note('pictures', { sheet: 'opened-375', address, title, path, kind })
}

export async function noteFindings(page: Page, address: string, within = '#app') {
  if (!(await page.evaluate(() => 'axe' in window))) await page.evaluate(axe.source)
  const { violations } = await page.evaluate(
    part =>
      (window as unknown as { axe: typeof axe }).axe.run(part, {
        runOnly: ['wcag2a', 'wcag2aa'],
        resultTypes: ['violations'],
        iframes: false,
      }),
    within,
  )
  for (const { id, nodes } of violations) {
    const finding = {
      rule: id,
      address,
      count: nodes.length,
      example: nodes[0].html.replace(/ data-v-\w+=""/g, ''),
    }
    note('findings', finding)
  }
}
