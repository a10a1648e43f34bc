import { appendFileSync } from 'node:fs'
import type { Page } from '@playwright/test'
import axe from 'axe-core'
import type { Stop } from './stops'

/** Where `npm run tour` collects what its contact sheets and its list of findings are made of. */
export const album = process.env.ALBUM

const [phoneHeight, tallest] = [720, 1000]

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
    const height = await page.evaluate(
      () => document.querySelector('.page:not(.covered) .page-scroll')?.scrollHeight,
    )
    await page.setViewportSize({ width, height: Math.min(height ?? phoneHeight, tallest) })
    await look()
    const path = `${album}/pages/${server}-${width}${address.replaceAll('/', '+')}.png`
    await page.screenshot({ path })
    appendFileSync(
      `${album}/pictures.jsonl`,
      `${JSON.stringify({ sheet: `${server}-${width}`, address, title, path })}\n`,
    )
  }
  await page.setViewportSize(usual)
}

export async function noteFindings(page: Page, { address }: Stop) {
  if (!(await page.evaluate(() => 'axe' in window))) await page.evaluate(axe.source)
  const { violations } = await page.evaluate(() =>
    (window as unknown as { axe: typeof axe }).axe.run('#app', {
      runOnly: ['wcag2a', 'wcag2aa'],
      resultTypes: ['violations'],
      iframes: false,
    }),
  )
  for (const { id, nodes } of violations) {
    const finding = {
      rule: id,
      address,
      count: nodes.length,
      example: nodes[0].html.replace(/ data-v-\w+=""/g, ''),
    }
    appendFileSync(`${album}/findings.jsonl`, `${JSON.stringify(finding)}\n`)
  }
}
