// Fails a build that is too heavy, or that needs too many files.
import { gzipSync } from 'node:zlib'
import type { Plugin, Rolldown } from 'vite'
import { pagesOf, reach, readGraph, shortName, start } from './chunks.ts'

/** KiB after gzip. */
const firstScripts = 95
const firstStyles = 12
const signedInStart = 190
/** If a start needs one more file, look for an `await` outside of a function: see `start` in `main.ts`. */
const startFiles = 6
const pageFiles = 13
/** KiB before minifying. A larger library is imported on demand. */
const library = 200

/** Libraries without a limit: Vue, and Vant, of which only the used controls count. */
const unlimited = /^(vant|vue|@vue\/.*)$/

interface Figure {
  what: string
  value: number
  limit: number
}

function measure(bundle: Rolldown.OutputBundle, pages: string[], root: string): Figure[] {
  const chunks = Object.values(bundle).filter(file => file.type === 'chunk')
  const chunk = (file: string) => bundle[file] as Rolldown.OutputChunk
  /** The file to load for each module. That is the chunk made for the module, if there is one. */
  const fileOf = new Map([
    ...chunks.flatMap(one => one.moduleIds.map(id => [shortName(id, root), one.fileName] as const)),
    ...chunks.map(one => [shortName(one.facadeModuleId ?? '', root), one.fileName] as const),
  ])
  const filesOf = (...modules: string[]) => [
    ...reach(
      modules.map(module => fileOf.get(module)!),
      file => chunk(file).imports,
    ),
  ]
  function size(files: string[]) {
    const contents = files.map(name => bundle[name]).map(file => ('code' in file ? file.code : file.source))
    return contents.reduce((sum, content) => sum + gzipSync(content).length, 0) / 1024
  }

  const first = filesOf(...start.app)
  const styles = Object.keys(bundle).filter(file => file.endsWith('.css'))
  const signedIn = ['index.html', ...styles, ...filesOf(...start.app, ...start.home)]
  const openings = pages.map(page => ({
    what: `files to open ${page}`,
    value: filesOf(page).filter(file => !signedIn.includes(file)).length,
    limit: pageFiles,
  }))

  const libraries = new Map<string, number>()
  for (const file of filesOf(...start.app, ...pages))
    for (const [id, { renderedLength }] of Object.entries(chunk(file).modules)) {
      const name = /.*node_modules\/((?:@[^/]+\/)?[^/]+)/.exec(id)?.[1]
      if (name && !unlimited.test(name))
        libraries.set(name, (libraries.get(name) ?? 0) + renderedLength / 1024)
    }
  const weights = [...libraries].map(([name, value]) => ({
    what: `KiB of ${name}, which pages wait for unless it comes by import()`,
    value,
    limit: library,
  }))

  /** The largest figure, and all that exceed their limit. */
  const worst = (figures: Figure[]) =>
    figures.sort((a, b) => b.value - a.value).filter(({ value, limit }, place) => !place || value > limit)
  return [
    { what: 'KiB of JavaScript in the first load', value: size(first), limit: firstScripts },
    { what: 'KiB of CSS in the first load', value: size(styles), limit: firstStyles },
    { what: 'KiB until the workbench shows', value: size(signedIn), limit: signedInStart },
    { what: 'files until the workbench shows', value: signedIn.length, limit: startFiles },
    ...worst(openings),
    ...worst(weights),
  ]
}

const lines = (figures: Figure[]) =>
  figures.map(({ what, value, limit }) => `${Math.ceil(value)} of ${limit} ${what}`).join('\n')

export const limits = (): Plugin => ({
  name: 'limits',
  apply: 'build',
  writeBundle(_options, bundle) {
    const { root, build } = this.environment.config
    if (!build.minify) return // made for the stories, not for phones
    const figures = measure(bundle, pagesOf(readGraph(this, root)), root)
    const exceeded = figures.filter(({ value, limit }) => value > limit)
    console.log(lines(figures))
    if (exceeded.length) this.error(`Over the limit:\n${lines(exceeded)}`)
  },
})
