// Prints the design's limits with today's figures beside them. Needs a free machine: it measures times.
import { execFile } from 'node:child_process'
import { readFileSync, rmSync } from 'node:fs'
import { promisify } from 'node:util'
import { chromium } from '@playwright/test'
import { build, preview } from 'vite'
import { findChromium } from './chromium.mjs'
import { measure } from './sizes.mjs'

process.env.KORVEL_TEST = '1'
process.env.KORVEL_DATA = ':memory:'
process.env.CHROME_PATH = findChromium()

await build({ mode: 'demo', logLevel: 'warn' })
const server = await preview({ mode: 'demo' })
const address = server.resolvedUrls.local[0]
const rows = measure().map(({ what, size, limit }) => [what, `${size.toFixed(0)} KiB`, `${limit} KiB`])

async function lighthouse() {
  const report = 'test-results-lighthouse.json'
  const flags = ['--quiet', '--only-categories=performance', '--output=json', `--output-path=${report}`]
  await promisify(execFile)('npx', [
    '--yes',
    'lighthouse@12',
    address,
    ...flags,
    '--chrome-flags=--headless --no-sandbox --lang=zh-CN --accept-lang=zh-CN',
  ])
  const { audits } = JSON.parse(readFileSync(report, 'utf8'))
  rmSync(report)
  const seconds = id => `${(audits[id].numericValue / 1000).toFixed(1)} s`
  rows.push(['sign-in page on a slow phone: largest paint', seconds('largest-contentful-paint'), '2.3 s'])
  rows.push(['… interactive', seconds('interactive'), '2.3 s'])
  rows.push(['… blocked', `${audits['total-blocking-time'].numericValue.toFixed(0)} ms`, '100 ms'])
}

/** At a quarter of the processor's speed, once everything that will be needed is loaded. */
async function slowly(load, measureOn) {
  const browser = await chromium.launch({ executablePath: process.env.CHROME_PATH })
  const page = await browser.newPage({ viewport: { width: 375, height: 812 }, locale: 'zh-CN' })
  await load(page)
  const session = await page.context().newCDPSession(page)
  await session.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  await measureOn(page)
  await browser.close()
}

/** The time from a tap until the page that it opens has drawn something. */
const timeUntil = (button, drawn) =>
  button.evaluate(
    (element, drawn) =>
      new Promise(resolve => {
        const started = performance.now()
        const observer = new MutationObserver(() => {
          if (!document.querySelector(drawn)) return
          observer.disconnect()
          requestAnimationFrame(() => setTimeout(() => resolve(performance.now() - started)))
        })
        observer.observe(document.querySelector('#app'), { childList: true, subtree: true })
        element.click()
      }),
    drawn,
  )

const pageToPage = () =>
  slowly(
    async page => {
      await page.goto(address)
      await page.getByRole('button', { name: '密码登录' }).click()
      await page.getByRole('button', { name: '返回' }).click()
    },
    async page => {
      const time = await timeUntil(page.getByRole('button', { name: '密码登录' }), '.page + .page')
      rows.push(['page to page at a quarter of the speed', `${time.toFixed(0)} ms`, '60 ms'])
    },
  )

const longList = () =>
  slowly(
    async page => {
      await page.goto(`${address}#/gallery/index?component=PagedList`)
      await page.getByRole('button', { name: 'one page' }).click()
      await page.getByRole('article').first().waitFor()
      await page.goBack()
    },
    async page => {
      const time = await timeUntil(page.getByRole('button', { name: '2,000' }), '.page + .page article')
      rows.push(['2,000 rows at a quarter of the speed', `${time.toFixed(0)} ms`, '400 ms'])
      const longest = await page.locator('.page + .page .page-scroll').evaluate(async scroller => {
        let [longest, last] = [0, performance.now()]
        for (let frame = 0; frame < 200; frame++) {
          scroller.scrollTop += 100
          const now = await new Promise(requestAnimationFrame)
          if (frame > 1) longest = Math.max(longest, now - last)
          last = now
        }
        return longest
      })
      rows.push(['… longest frame while scrolling', `${longest.toFixed(0)} ms`, '50 ms'])
    },
  )

try {
  await pageToPage()
  await longList()
  await lighthouse()
} finally {
  await server.close()
}
console.table(rows.map(([what, today, limit]) => ({ what, today, limit })))
process.exit()
