// The linter's rules about who may import what. They read the folders, so a new subject or feature changes nothing here.
import { existsSync, readFileSync } from 'node:fs'
import { posix, relative, sep } from 'node:path'
import { memoize } from 'es-toolkit'
import { filesIn } from './files.mjs'

/** From the top down: each folder of src/ uses only those beside and below it. */
const layers = [
  ['app', 'router'],
  ['areas'],
  ['gallery', 'spare'],
  ['features'],
  ['kit/presets'],
  ['kit'],
  ['services'],
  ['request'],
  ['store'],
  ['api'],
  ['utils', 'locale', 'config'],
  ['device'],
  ['runtime'],
]
const order = layers.map(folders => folders.join(', ')).join(' → ')

const isIn = (path, folder) => `${path}/`.startsWith(`${folder}/`)
const layerOf = path => layers.findIndex(folders => folders.some(folder => isIn(path, folder)))
/** The path itself, and all folders above it. */
const foldersOf = path => path.split('/').map((_, up, all) => all.slice(0, all.length - up).join('/'))
/** `main.ts` counts too, since it imports the remote control for stories. */
const isForTests = file => /\.test\.ts$|(^|\/)testing[./]|^main\.ts$/.test(file)
const isSubject = memoize(folder => existsSync(`src/${folder}/pages.ts`))

/** The subject that a file of areas/ belongs to, or the `components/` that subjects share. */
function ownerOf(file) {
  const [, inArea] = file.match(/^(areas\/[^/]+\/[^/]+)/) ?? []
  if (inArea?.endsWith('/components')) return inArea
  return foldersOf(posix.dirname(file)).find(isSubject) ?? file.match(/^.*?\/components(?=\/)/)?.[0] ?? inArea
}

/** An area's own `index.ts`, by which the home page shows the area. */
const isEntrance = path =>
  /^areas\/[^/]+\/index(\.ts)?$/.test(path) && existsSync(`src/${posix.dirname(path)}/index.ts`)

/** Whether a file of areas/ may import another one. */
function mayShare(file, target) {
  if (ownerOf(file) === ownerOf(target)) return true
  if (isEntrance(target)) return ownerOf(file) === 'areas/pages' // the home page
  if (isEntrance(file)) return isIn(target, posix.dirname(file))
  return foldersOf(file).some(folder => isIn(target, `${folder}/components`))
}

const featuresUsedBy = memoize(feature => {
  const sources = filesIn(`src/features/${feature}`).map(file => readFileSync(file, 'utf8'))
  return new Set(sources.join().match(/(?<='@\/features\/)[^/']+/g))
})

/** Whether a feature needs another one, directly or through others. */
function leadsTo(feature, goal) {
  const reached = new Set([feature])
  for (const one of reached) featuresUsedBy(one).forEach(next => reached.add(next))
  return reached.has(goal)
}

/** Why a file, by its path under src/, may not import this; nothing when it may. */
export function importError(file, specifier) {
  if (specifier.startsWith('..')) return 'Relative paths lead down only: write "@/".'
  if (/^@(server|e2e)\/|\/testing(\/|$)/.test(specifier) && !isForTests(file))
    return 'Only tests import the back-end and their helpers. What the app and the back-end share belongs in api/.'
  if (!/^(@\/|\.)/.test(specifier) || layerOf(file) < 0) return undefined
  const path = specifier.startsWith('@/') ? specifier.slice(2) : posix.join(posix.dirname(file), specifier)
  const target = existsSync(`src/${path}/index.ts`) ? `${path}/index` : path

  const isAbove = layerOf(target) >= 0 && layerOf(target) < layerOf(file)
  if (isAbove && !(isForTests(file) && isIn(target, 'gallery')))
    return `Imports go one way: ${order}. What both sides need belongs in the lower folder.`
  if (isIn(file, 'areas') && isIn(target, 'areas') && ownerOf(file) && !mayShare(file, target))
    return "A subject never imports another. What two subjects share belongs in their area's components/, what two areas share in features/."
  const [user, used] = [file, target].map(one => one.match(/^features\/([^/]+)\//)?.[1])
  if (user && used && user !== used && leadsTo(used, user))
    return `The features ${user} and ${used} would need each other. What both need belongs in a third, or lower.`
  return undefined
}

const direction = {
  create(context) {
    const file = relative('src', context.filename).replaceAll(sep, '/')
    function check({ source }) {
      const message = typeof source?.value === 'string' && importError(file, source.value)
      if (message) context.report({ node: source, message })
    }
    return {
      ImportDeclaration: check,
      ImportExpression: check,
      ExportNamedDeclaration: check,
      ExportAllDeclaration: check,
    }
  },
}

const noReExportFile = {
  create: context => ({
    Program({ body }) {
      if (body.length && body.every(({ type, source }) => type.startsWith('Export') && source))
        context.report({
          node: body[0],
          message: 'No file only re-exports: import from where the code lies.',
        })
    },
  }),
}

export default { meta: { name: 'folders' }, rules: { direction, 'no-re-export-file': noReExportFile } }
