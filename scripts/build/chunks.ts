// Decides in which file each module travels, from the folders and the imports alone.
import { sumBy } from 'es-toolkit'
import type { Plugin, Rolldown } from 'vite'

/** What each module imports, at once and on demand. Modules are named by their paths from the project's root. */
export type Graph = Map<string, { imports: readonly string[]; lazyImports: readonly string[]; size: number }>

/** The steps of a start. Each is one file, with all that its modules need and the steps before it lack. */
export const start = {
  app: ['index.html'],
  signIn: ['src/areas/pages/login/index.vue'],
  home: ['src/areas/pages/index.vue', 'src/router/subjects.ts'],
}

const isTable = (module: string) => /^src\/areas\/.*\/pages\.ts$/.test(module)

export const pagesOf = (graph: Graph) =>
  [...graph].flatMap(([module, { lazyImports }]) => (isTable(module) ? lazyImports : []))

/** The roots and all that `next` leads to from them. Each name comes after those that it leads to. */
export function reach(roots: Iterable<string>, next: (name: string) => Iterable<string> | undefined) {
  const [seen, found] = [new Set<string>(), new Set<string>()]
  function visit(name: string) {
    if (seen.has(name)) return
    seen.add(name)
    for (const other of next(name) ?? []) visit(other)
    found.add(name)
  }
  for (const root of roots) visit(root)
  return found
}

/** Folders below the features that few pages need. Each is a chunk of its own. */
const rarelyNeeded = /^src\/(api\/[^/]+(?=\/)|kit\/(media|places|presets|display\/(Markdown|Rich)Text))/

/** The chunk of a module by its folder: a feature, an area's components, or a subject; "kit" for most of what lies below. */
function placeOf(module: string, subjects: string[]) {
  const rare = rarelyNeeded.exec(module)?.[1]
  if (rare) return rare.replaceAll('/', '-')
  const shared = /^src\/(features\/[^/]+|areas\/[^/]+\/components)\//.exec(module)?.[0]
  const area = /^src\/areas\/[^/]+\//.exec(module)?.[0]
  const folder = shared ?? subjects.find(subject => module.startsWith(subject)) ?? area
  return folder?.split('/').slice(2, -1).join('-') ?? 'kit'
}

/**
 * The chunk of each module that a page needs in order to show. After the start, a page lies in the chunk of its
 * subject; any other module goes with its users if they are in one chunk, else to the place of its folder.
 * What is only ever imported on demand (charts, maps, the messaging service) gets none, and so loads apart.
 */
export function planChunks(graph: Graph) {
  const imports = (module: string) => graph.get(module)?.imports
  const tables = [...graph.keys()].filter(isTable)
  const chunks = new Map<string, string>()
  for (const [name, roots] of Object.entries(start))
    for (const module of reach(roots, imports)) if (!chunks.has(module)) chunks.set(module, name)

  const users = new Map<string, string[]>([...graph.keys()].map(module => [module, []]))
  for (const [user, { imports }] of graph) for (const module of imports) users.get(module)?.push(user)

  const subjects = tables.map(table => table.replace(/pages\.ts$/, '')).sort((a, b) => b.length - a.length)
  const onDemand = new Set([...graph.values()].flatMap(({ lazyImports }) => lazyImports))
  for (const module of [...reach([...tables, ...pagesOf(graph)], imports)].toReversed()) {
    if (chunks.has(module)) continue
    const [first, ...others] = new Set(users.get(module)?.map(user => chunks.get(user)))
    const goesAlong = first && !others.length && !onDemand.has(module)
    chunks.set(module, goesAlong ? first : placeOf(module, subjects))
  }
  return limitChunks(joinSmall(joinCircles(chunks, graph), graph), graph)
}

/** For each chunk, all that have to be loaded with it, itself last. */
function chunksBelow(chunks: Map<string, string>, graph: Graph) {
  const needs = new Map([...chunks.values()].map(name => [name, new Set<string>()]))
  for (const [module, name] of chunks)
    for (const imported of graph.get(module)?.imports ?? []) needs.get(name)!.add(chunks.get(imported)!)
  return new Map([...needs.keys()].map(name => [name, reach([name], one => needs.get(one))]))
}

/** The most chunks that a subject may need besides those of the start and the kit. */
const mostChunks = 12

/** Joins the lowest chunk of a subject that needs too many to the kit, until none does. */
function limitChunks(chunks: Map<string, string>, graph: Graph): Map<string, string> {
  const excess = [...chunksBelow(chunks, graph).values()]
    .map(names => [...names].filter(name => name !== 'kit' && !(name in start)))
    .find(names => names.length > mostChunks)
  if (!excess) return chunks
  return limitChunks(
    new Map([...chunks].map(([module, name]) => [module, name === excess[0] ? 'kit' : name])),
    graph,
  )
}

/** The fewest characters of source that are worth a file of their own. */
const leastSize = 6000

/** Moves small chunks into the kit if others need them, and they need nothing but the kit and the start. */
function joinSmall(chunks: Map<string, string>, graph: Graph) {
  const below = chunksBelow(chunks, graph)
  const isBase = (name: string) => name === 'kit' || name in start
  const sizeOf = (name: string) =>
    sumBy([...chunks], ([module, place]) => (place === name ? graph.get(module)!.size : 0))
  const small = [...below.keys()].filter(
    name =>
      !isBase(name) &&
      sizeOf(name) < leastSize &&
      [...below.get(name)!].every(one => one === name || isBase(one)) &&
      [...below].some(([other, needed]) => other !== name && needed.has(name)),
  )
  return new Map([...chunks].map(([module, name]) => [module, small.includes(name) ? 'kit' : name]))
}

/** Makes one chunk of those that import each other, since one of them would run before what it needs. */
function joinCircles(chunks: Map<string, string>, graph: Graph) {
  const below = chunksBelow(chunks, graph)
  const joined = new Map(
    [...below].map(([name, others]) => {
      const circle = [...others].filter(one => below.get(one)!.has(name))
      return [name, circle.includes('kit') ? 'kit' : circle.sort()[0]]
    }),
  )
  return new Map([...chunks].map(([module, name]) => [module, joined.get(name)!]))
}

export const shortName = (id: string, root: string) => id.replace(`${root}/`, '')

export function readGraph(build: Rolldown.PluginContext, root: string): Graph {
  const short = (id: string) => shortName(id, root)
  return new Map(
    [...build.getModuleIds()].map(id => {
      const { importedIds, dynamicallyImportedIds, code } = build.getModuleInfo(id)!
      const lazyImports = dynamicallyImportedIds.map(short)
      return [short(id), { imports: importedIds.map(short), lazyImports, size: code?.length ?? 0 }]
    }),
  )
}

export function groupedChunks(): Plugin {
  let root: string
  let chunks: Map<string, string>
  const groups = [
    {
      debugName: 'by folder',
      name: (id: string) => chunks.get(shortName(id, root)),
      includeDependenciesRecursively: false,
    },
  ]
  return {
    name: 'grouped-chunks',
    apply: 'build',
    enforce: 'post',
    config: () => ({
      build: { rolldownOptions: { preserveEntrySignatures: false, output: { codeSplitting: { groups } } } },
    }),
    configResolved: config => void (root = config.root),
    buildEnd(error) {
      if (!error) chunks = planChunks(readGraph(this, root))
    },

    /**
     * After the first load, styles travel inside their chunk. That halves the files, and they apply in the order
     * of the imports, as on the development server.
     */
    generateBundle(_options, bundle) {
      const page = bundle['index.html'] as Rolldown.OutputAsset
      const html = String(page.source)
      for (const chunk of Object.values(bundle)) {
        if (chunk.type !== 'chunk') continue
        for (const file of chunk.viteMetadata?.importedCss ?? []) {
          if (html.includes(file)) continue
          const css = JSON.stringify(String((bundle[file] as Rolldown.OutputAsset).source))
          chunk.code += `\ndocument.head.appendChild(document.createElement("style")).textContent=${css};`
          chunk.viteMetadata!.importedCss.delete(file)
        }
      }
      for (const file of Object.keys(bundle))
        if (file.endsWith('.css') && !html.includes(file)) delete bundle[file]

      // Each start needs it next, and would otherwise ask for it only once the app runs.
      const next = Object.values(bundle).find(file => file.type === 'chunk' && file.name === 'signIn')!
      const preload = `<link rel="modulepreload" crossorigin href="./${next.fileName}">`
      page.source = html.replace('</head>', `  ${preload}\n  </head>`)
    },
  }
}
