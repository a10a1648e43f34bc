import { existsSync, mkdirSync, readFileSync, rmSync } from 'node:fs'
import { chromium } from '@playwright/test'
import { chunk, groupBy, sumBy, uniqBy } from 'es-toolkit'
import { findChromium } from './chromium.mjs'
import { readOptions } from './options.mjs'
import { finish, inBrowser, patternOf, step } from './steps.mjs'

const album = '.cache/tour'
const [columns, rows] = [4, 2]

function notes(name) {
  const file = `${album}/${name}.jsonl`
  const lines = existsSync(file) ? readFileSync(file, 'utf8').trim().split('\n') : []
  return lines.map(line => JSON.parse(line)).sort((a, b) => a.address.localeCompare(b.address))
}

const figure = ({ address, title, path }) => `
  <figure style="margin: 0; width: min-content">
    <figcaption style="height: 54px; overflow-wrap: anywhere">${address} <b>${title}</b></figcaption>
    <img src="data:image/png;base64,${readFileSync(path, 'base64')}" />
  </figure>`

const sheetOf = pictures => `
  <main style="display: inline-grid; grid-template-columns: repeat(${columns}, auto); gap: 16px; padding: 16px;
    font: 14px sans-serif; color: white; background: #333">${pictures.map(figure).join('')}</main>`

async function writeSheets() {
  const browser = await chromium.launch({ executablePath: findChromium() })
  const page = await browser.newPage({ viewport: { width: 1700, height: 800 } })
  const different = uniqBy(notes('pictures'), ({ kind, path }) => kind ?? path)
  for (const [name, pictures] of Object.entries(groupBy(different, ({ sheet }) => sheet))) {
    const paths = []
    for (const some of chunk(pictures, columns * rows)) {
      paths.push(`${album}/${name}-${paths.length + 1}.png`)
      await page.setContent(sheetOf(some))
      await page.locator('main').screenshot({ path: paths.at(-1) })
    }
    console.log(paths.join(' '))
  }
  await browser.close()
}

function listFindings() {
  for (const [rule, found] of Object.entries(groupBy(notes('findings'), ({ rule }) => rule))) {
    console.log(`axe ${rule}: ${sumBy(found, ({ count }) => count)} on ${found.length} pages`)
    for (const { address, example } of found.slice(0, 5)) console.log(`  ${address} ${example.slice(0, 120)}`)
  }
  for (const { address, caption } of notes('dead')) console.log(`dead tap: ${address} ${caption}`)
}

const usage = `npm run tour -- <subject>… [<options>]  Opens the subjects' pages, and writes contact sheets for people to look at.
  --opened   taps through each page, for its tabs, sheets and dialogs, in place of opening it in bad ways
  --english  gives the phone that language`

const { values, positionals } = readOptions(usage, {
  options: { opened: { type: 'boolean' }, english: { type: 'boolean' } },
  allowPositionals: true,
})
rmSync(album, { recursive: true, force: true })
mkdirSync(album, { recursive: true })
const settings = {
  QUICK: '1',
  ALBUM: album,
  TOUR: patternOf(positionals),
  OPENED: values.opened && '1',
  ENGLISH: values.english && '1',
}
await step('tour', () => inBrowser(['e2e/tour/', '--max-failures=0'], settings))
await writeSheets()
listFindings()
finish()
