// Measures what users wait for on a phone that has a quarter of this processor's speed and the app's files. The server
// answers over slow 4G.
import { execFile } from 'node:child_process'
import { setTimeout as wait } from 'node:timers/promises'
import { promisify } from 'node:util'
import { chromium, request } from '@playwright/test'
import { median } from 'es-toolkit'
import { build, preview, runnerImport } from 'vite'
import { findChromium } from './chromium.mjs'
import { readOptions } from './options.mjs'

const usage = `npm run bench [-- <rounds>]  Measures what users wait for, against its limits. Needs a quiet machine.
  <rounds>  5 unless given; the first openings of a single one also wait for the back-end to make its demo data`

const [rounds = 5] = readOptions(usage, { allowPositionals: true }).positionals.map(Number)
/**
 * Each key must be the name of a figure that `inTheApp` or `lighthouse` returns, as the medians
 * are looked up by it. The values are the label, the highest median allowed and the unit.
 */
const limits = {
  signIn: ['sign-in page, largest paint (Lighthouse, mobile)', 2200, 'ms'],
  start: ['signed-in start until the workbench shows', 1300, 'ms'],
  requests: ['… its requests', 30, ''],
  list: ['customer list, first time', 700, 'ms'],
  listAgain: ['… again', 400, 'ms'],
  detail: ['customer detail, first time', 700, 'ms'],
  detailAgain: ['… again', 400, 'ms'],
  frame: ['longest frame while paging the customer list', 100, 'ms'],
  heap: ['heap after opening and closing 15 pages', 10, 'MB'],
}
/**
 * Milliseconds and bytes per millisecond: an answer of 20,000 bytes on a free line takes 150 + 100
 * = 250 ms.
 */
const slow4G = { roundTrip: 150, bytesPerMs: 200 }
/** The time at which the simulated line has carried all answers so far, one after another and uncompressed. */
let lineFreeAt = 0

/**
 * Delays the answers to a phone that asks for it. Playwright's `route` would add a delay of its own: it sees a
 * request only once the page has finished drawing.
 */
function answerSlowly(request, response, next) {
  // Only phones from `signedInPhone` send this header. Lighthouse and the preparing requests get
  // their answers undelayed.
  if (!request.headers['x-slow']) return next()
  const [chunks, end] = [[], response.end.bind(response)]
  // Keeps the chunks back until the answer is complete. The result is true, which tells the writer
  // that it need not wait for a drain.
  response.write = chunk => Boolean(chunks.push(Buffer.from(chunk)))
  response.end = last => {
    const body = Buffer.concat([...chunks, Buffer.from(last ?? '')])
    // Answers queue for the line. If two of 20,000 bytes are ready at 0, the first arrives at 150
    // + 100 = 250 and the second at 250 + 100 = 350, since its round trip has passed meanwhile.
    lineFreeAt = Math.max(lineFreeAt, performance.now() + slow4G.roundTrip) + body.length / slow4G.bytesPerMs
    setTimeout(() => end(body), lineFreeAt - performance.now())
  }
  next()
}

// Must come before the build, which writes the `VITE_` values into the app.
Object.assign(process.env, {
  KORVEL_TEST: '1',
  KORVEL_DATA: ':memory:',
  CHROME_PATH: findChromium(),
  VITE_TIM_SDK_APPID: '1', // with the messaging service
  VITE_STORIES: '1', // `remote` signs in and opens pages
})
const settings = { mode: 'demo', logLevel: 'warn', build: { outDir: '.cache/bench' } }
await build(settings)
const server = await preview({
  ...settings,
  plugins: [
    {
      name: 'slow-4G',
      enforce: 'pre',
      // `void` matters: Vite calls a function returned from this hook later on, and `use` returns
      // the middleware app, which is a function. With `enforce: 'pre'` the delay is installed
      // ahead of normal plugins' handlers, before an answer can be written.
      configurePreviewServer: ({ middlewares }) => void middlewares.use('/shopApiPrefix', answerSlowly),
    },
  ],
})
const address = server.resolvedUrls.local[0]
const browser = await chromium.launch({ executablePath: process.env.CHROME_PATH })
/**
 * Runs a TypeScript module through Vite with the server's aliases, so that its imports resolve as
 * they do in the app.
 */
const load = async file =>
  (await runnerImport(file, { resolve: { alias: server.config.resolve.alias } })).module
const { cast } = await load('./server/core/cast.ts')
const { heavyPages } = await load('./e2e/heavyPages.ts')
await fetch(`${address}shopApiPrefix/time`) // answers once the back-end has loaded
const heavy = await heavyPages(await request.newContext({ baseURL: address }))

/**
 * Pages below the top one stay in the document, marked as covered, so a plain `.page` would find
 * those too.
 */
const top = '.page:not(.covered)'
const customers = '/marketing/crm/client/index'
/** With the customer list and a customer, these make 15 pages. */
const others = [
  '/pages/menu',
  '/pages/my/index',
  '/pages/task/index',
  '/pages/work-summary/my-summary',
  '/marketing/crm/client/createCustom',
  '/marketing/crm/visit/index',
  '/marketing/crm/visit/monthPlan/list/index',
  '/marketing/crm/visitToDo/list',
  '/marketing/crm/xiansuo/myList',
  '/marketing/crm/salesContract/list',
  '/marketing/crm/shippingReceipt/index',
  '/office/myTodo/index',
  '/office/trip/index',
]

/**
 * Runs in the page. `until(holds)` resolves with the time at which a condition holds, and `drawn(selector)` with that at
 * which an element has been painted. They replace Playwright's locators and waits, whose scripts would count in the heap.
 */
function addStopwatch() {
  window.until = (holds, what = holds) =>
    new Promise((resolve, reject) => {
      setTimeout(() => reject(new Error(`${location.hash} never came to "${what}"`)), 30_000)
      // An animation frame's callback runs before the browser paints. The timeout resolves after
      // it, so that the time takes in the drawing.
      const look = () =>
        holds() ? setTimeout(() => resolve(performance.now())) : requestAnimationFrame(look)
      requestAnimationFrame(look)
    })
  window.drawn = selector => window.until(() => document.querySelector(selector), selector)
  // The script runs anew with each load, so after a reload this promise tells when the workbench
  // showed, counted from the start of that load.
  window.workbench = window.drawn('.menu-tile')
}

/**
 * Gets a session from the back-end's test address and hands it to the app, which then opens the
 * home page. This also switches users in a running app.
 */
async function signIn(page, who) {
  const session = await page.request.post(`${address}shopApiPrefix/test/session`, { data: who })
  await page.evaluate(answer => window.remote.signIn(answer, '/pages/index'), await session.json())
}

/**
 * A new page has a context of its own, so each round begins without stored data. This first visit
 * fills the browser's cache, and waiting for a quiet network lets that finish before anything is
 * measured.
 */
async function signedInPhone() {
  const page = await browser.newPage({
    viewport: { width: 375, height: 812 },
    locale: 'zh-CN',
    hasTouch: true,
    extraHTTPHeaders: { 'x-slow': '1' },
  })
  await page.addInitScript(addStopwatch)
  await page.goto(address)
  await page.evaluate(() => window.until(() => window.remote?.address()))
  await signIn(page, cast.serviceAdvisor) // a salesperson's home page begins with the to-dos
  await page.waitForLoadState('networkidle')
  return page
}

/**
 * Collects one round's figures on a single phone. The order matters: a first opening must precede
 * its repetition, and the heap is read before the heavy pages are opened.
 */
async function inTheApp() {
  const page = await signedInPhone()
  const tools = await page.context().newCDPSession(page)
  await tools.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  const settle = () => wait(1500)
  const back = () => page.goBack().then(settle)
  /** Opens the path, or else taps the first row. Returns the milliseconds until `shown` is drawn. */
  async function timeUntil(shown, path) {
    const time = await page.evaluate(
      async ([shown, path, top]) => {
        // Counts the pages already open, so that just the new one can match. With one page open
        // the selector becomes `.page + .page article`, which an article in the covered page does
        // not fulfil.
        const [started, depth] = [performance.now(), document.querySelectorAll('.page').length]
        if (path) window.remote.open(path)
        else document.querySelector(`${top} article`).click()
        return (await window.drawn(`${'.page + '.repeat(depth)}.page ${shown}`)) - started
      },
      [shown, path, top],
    )
    await settle()
    return time
  }

  // Starts the app again with its files cached and the user signed in, which is the start that
  // gets measured.
  await page.reload()
  const figures = await page.evaluate(async () => {
    const start = await window.workbench
    await new Promise(resolve => setTimeout(resolve, 3000)) // a request is listed once it has ended
    // Counts what was requested before the workbench showed. The 1 is the document itself, which
    // is not among the resource entries; files named `/remote-` serve the measuring and are left
    // out.
    const asked = performance.getEntriesByType('resource').filter(one => one.startTime < start)
    return { start, requests: 1 + asked.filter(one => !one.name.includes('/remote-')).length }
  })

  await signIn(page, cast.salesperson)
  await settle()
  figures.list = await timeUntil('article', customers)
  figures.detail = await timeUntil('[role=tabpanel]')
  await back()
  figures.detailAgain = await timeUntil('[role=tabpanel]')
  await back()
  // The second step back closes the list as well, so that it is opened anew and not merely
  // uncovered.
  await back()
  figures.listAgain = await timeUntil('article', customers)

  // Scrolls 200 frames by 60 pixels, up to 12,000 in all, and keeps the longest gap between two
  // frames. Ending above the first page's height would mean that no second page was loaded and
  // drawn, so it throws.
  figures.frame = await page.evaluate(async top => {
    const scroller = document.querySelector(`${top} .page-scroll`)
    const firstPage = scroller.scrollHeight
    let [longest, last] = [0, await new Promise(requestAnimationFrame)]
    for (let frame = 0; frame < 200; frame++) {
      scroller.scrollTop += 60
      const now = await new Promise(requestAnimationFrame)
      longest = Math.max(longest, now - last)
      last = now
    }
    if (scroller.scrollTop < firstPage) throw new Error('The customer list never came to its second page.')
    return longest
  }, top)
  await back()

  // Full speed again, as only memory counts here. Each page must be gone from the document before
  // the next opens, or it would still be held when the heap is read.
  await tools.send('Emulation.setCPUThrottlingRate', { rate: 1 })
  for (const path of others) {
    await timeUntil('h1', path)
    await page.goBack()
    await page.evaluate(() => window.until(() => document.querySelectorAll('.page').length === 1))
  }
  // Collects garbage first, so that the figure shows what is still held. It is in millions of
  // bytes, as the limit is.
  await tools.send('HeapProfiler.collectGarbage')
  figures.heap = (await tools.send('Runtime.getHeapUsage')).usedSize / 1e6

  await tools.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  // Here `address` is a page's path and hides the server's address of the same name. The figures
  // are stored under `what`, and the second table reads them by the same two keys.
  for (const { what, as, address, shown } of heavy) {
    await signIn(page, as)
    await settle()
    figures[what] = await timeUntil(shown, address)
    await back()
    figures[`${what}, again`] = await timeUntil(shown, address)
  }
  await page.close()
  return figures
}

async function lighthouse() {
  const flags = ['--quiet', '--only-audits=largest-contentful-paint', '--output=json']
  const chrome = '--chrome-flags=--headless --no-sandbox --lang=zh-CN --accept-lang=zh-CN'
  // The arguments go to `npx` without a shell, so the Chrome flags stay one argument despite their
  // spaces. Lighthouse opens the address without a session and thus measures the sign-in page.
  const command = ['--yes', 'lighthouse@12', address, ...flags, chrome]
  const { stdout } = await promisify(execFile)('npx', command, { maxBuffer: Infinity })
  return { signIn: JSON.parse(stdout).audits['largest-contentful-paint'].numericValue }
}

const results = []
try {
  for (let round = 0; round < rounds; round++)
    results.push({ ...(await inTheApp()), ...(await lighthouse()) })
} finally {
  await browser.close()
  await server.close()
}

const medianOf = name => median(results.map(figures => figures[name]))
const rows = Object.entries(limits).map(([name, [what, limit, unit]]) => {
  const value = medianOf(name)
  // The unrounded median decides: 1300.4 is shown as 1300 but exceeds a limit of 1300.
  return { what, median: Number(value.toFixed(unit === 'MB' ? 1 : 0)), limit, unit, holds: value <= limit }
})
console.table(rows)
console.table(
  heavy.map(({ what }) => ({
    what,
    'first time, ms': Math.round(medianOf(what)),
    again: Math.round(medianOf(`${what}, again`)),
  })),
)
// Only the limits decide the exit code; the heavy pages are shown for information.
process.exit(rows.every(row => row.holds) ? 0 : 1)
