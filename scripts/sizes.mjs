// Holds the build to its size limits, in KiB after gzip.
import { readFileSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { gzipSync } from 'node:zlib'

const assets = 'dist/assets'
const sizeOf = file => gzipSync(readFileSync(join(assets, file))).length / 1024
const sum = files => files.reduce((total, file) => total + sizeOf(file), 0)

/** Loaded apart, when a page uses them. */
const heavyParts = /^(echarts|charts|map|scanner|chatService|jsencrypt|regions|zh-Hans|en|markdown)/

/** What the sign-in page makes a browser load before it shows. */
function firstLoad() {
  const html = readFileSync('dist/index.html', 'utf8')
  const files = new Set([...html.matchAll(/assets\/([\w.-]+\.(?:js|css))/g)].map(match => match[1]))
  for (const file of files) {
    if (!file.endsWith('.js')) continue
    const imports = readFileSync(join(assets, file), 'utf8').matchAll(
      /(?:from|import)\s*["']\.\/([\w.-]+\.js)["']/g,
    )
    for (const [, imported] of imports) files.add(imported)
  }
  return [...files]
}

export function measure() {
  const first = firstLoad()
  const pages = readdirSync(assets).filter(
    file => file.endsWith('.js') && !first.includes(file) && !heavyParts.test(file),
  )
  const largest = pages.toSorted((a, b) => sizeOf(b) - sizeOf(a))[0]
  return [
    { what: 'first load, JavaScript', size: sum(first.filter(file => file.endsWith('.js'))), limit: 140 },
    { what: 'first load, CSS', size: sum(first.filter(file => file.endsWith('.css'))), limit: 40 },
    { what: `largest chunk of a page (${largest})`, size: sizeOf(largest), limit: 30 },
  ]
}

if (import.meta.url === pathToFileURL(process.argv[1]).href) {
  const rows = measure()
  for (const { what, size, limit } of rows)
    console.log(`${size.toFixed(1).padStart(7)} of ${limit} KiB  ${what}`)
  process.exit(rows.some(({ size, limit }) => size > limit) ? 1 : 0)
}
