/*
 * Tests three helpers of the build: the plan that sorts modules into chunks, the search for the
 * icon glyphs to keep, and the rewriting of styles for older phones. The chunk tests describe a
 * small module graph by paths, since folders and sizes decide where a module goes. The others pass
 * in short pieces of source and compare what comes out.
 */
import { preprocessCSS, resolveConfig } from 'vite'
import { expect, test } from 'vitest'
import { planChunks, type Graph } from './chunks.ts'
import { olderPhones } from './olderPhones.ts'
import { glyphsFor, iconSettings } from './vant.ts'

/** Returns the chunk of each module. Imports with a question mark are on demand. Modules are large unless `small` has them. */
function plan(modules: Record<string, string[]>, small: string[] = []) {
  const graph: Graph = new Map(
    Object.entries(modules).map(([module, all]) => [
      module,
      {
        imports: all.filter(one => !one.startsWith('?')),
        lazyImports: all.filter(one => one.startsWith('?')).map(one => one.slice(1)),
        size: small.includes(module) ? 100 : 10_000,
      },
    ]),
  )
  // Modules that are named only as an import, such as `vue`, get an entry too, so that the graph
  // has no loose ends. They count as large and import nothing.
  for (const module of Object.values(modules).flat())
    if (!graph.has(module)) graph.set(module, { imports: [], lazyImports: [], size: 10_000 })
  return Object.fromEntries(planChunks(graph))
}

test('a module travels with the start, with its only users, or at the place of its folder', () => {
  const chunks = plan({
    'index.html': ['vue'],
    'src/areas/pages/index.vue': ['vue', 'src/kit/Card.vue'],
    'src/areas/shop/tools/pages.ts': ['?src/areas/shop/tools/list.vue'],
    'src/areas/shop/parts/pages.ts': ['?src/areas/shop/parts/list.vue'],
    'src/areas/shop/tools/list.vue': ['src/api/tools.ts', 'src/features/stock/Row.vue', 'src/kit/Chart.vue'],
    'src/areas/shop/parts/list.vue': ['src/kit/Card.vue', 'src/features/stock/Row.vue', 'src/kit/Chart.vue'],
    'src/features/stock/Row.vue': ['src/api/stock.ts'],
    'src/kit/Chart.vue': ['?src/kit/charts.ts'],
    'src/kit/charts.ts': ['echarts'],
  })
  // `vue` is needed by the entry and `Card.vue` by the home page. `tools.ts` has one subject as
  // its user and goes with it, while `stock.ts` and `Chart.vue` serve two subjects and go by
  // folder.
  expect(chunks).toMatchObject({
    vue: 'app',
    'src/kit/Card.vue': 'home',
    'src/api/tools.ts': 'shop-tools',
    'src/api/stock.ts': 'stock',
    'src/kit/Chart.vue': 'kit',
  })
  // Only the lazily loaded `charts.ts` needs it, so the plan leaves it without a chunk.
  expect(chunks).not.toHaveProperty('echarts')
})

test('chunks that would import each other become one', () => {
  const both = ['src/features/a/one.ts', 'src/features/b/one.ts', 'src/features/a/two.ts']
  const chunks = plan({
    'src/areas/x/pages.ts': ['?src/areas/x/page.vue'],
    'src/areas/x/page.vue': both,
    'src/areas/y/pages.ts': ['?src/areas/y/page.vue'],
    'src/areas/y/page.vue': both,
    'src/features/a/one.ts': ['src/features/b/one.ts'],
    'src/features/b/one.ts': ['src/features/a/two.ts'],
  })
  // By folder, `a/one` would need chunk b and `b/one` would need chunk a for `a/two`. Merging both
  // under one name breaks that circle.
  expect(both.map(module => chunks[module])).toEqual(['a', 'a', 'a'])
})

test('what subjects share and is not worth a file travels with the kit, unless it needs more', () => {
  const shared = ['src/api/shop/names.ts', 'src/features/a/one.ts', 'src/features/b/one.ts']
  const chunks = plan(
    {
      'src/areas/x/pages.ts': ['?src/areas/x/page.vue'],
      'src/areas/x/page.vue': shared,
      'src/areas/y/pages.ts': ['?src/areas/y/page.vue'],
      'src/areas/y/page.vue': shared,
      'src/api/shop/names.ts': [],
      'src/features/b/one.ts': ['src/features/a/one.ts'],
    },
    ['src/areas/x/page.vue', 'src/api/shop/names.ts', 'src/features/b/one.ts'],
  )
  // `names.ts` is small and needs nothing, so it joins the kit. `b/one.ts` is just as small but
  // imports feature a, and in the kit it would make the kit depend on a feature.
  expect(shared.map(module => chunks[module])).toEqual(['kit', 'a', 'b'])
  expect(chunks['src/areas/x/page.vue']).toBe('x')
})

test('a subject that needs too many features gets the lowest of them with the kit', () => {
  const features = Array.from({ length: 20 }, (_, number) => `src/features/f${number}/index.ts`)
  const chunks = plan({
    'src/areas/x/pages.ts': ['?src/areas/x/page.vue'],
    'src/areas/x/page.vue': features,
    'src/areas/y/pages.ts': ['?src/areas/y/page.vue'],
    'src/areas/y/page.vue': features,
    [features[0]]: [features[19]],
  })
  // Of the 20 features 11 keep a chunk of their own and 9 join the kit, which makes 12 files.
  expect(new Set(features.map(module => chunks[module])).size).toBe(12)
  // The first feature imports the last, which therefore lies lowest and must be among those that
  // move. Were it left out, the kit could come to depend on a feature.
  expect(chunks[features[19]]).toBe('kit')
})

test.each([
  ['<van-search />', ['search', 'clear', 'arrow', 'arrow-down']],
  ['<van-rate /><van-steps />', ['star', 'star-o', 'checked']],
  ["import { Popup } from 'vant/es/popup'", ['cross']],
  [`<van-button v-if="a > b" :icon="open ? 'gift' : 'plus'" />`, ['gift', 'plus']],
])('for %s the font keeps %j', (source, drawn) => {
  // The glyphs include those that a component draws by itself: `<van-search />` names no icon, yet
  // needs them. The unused `wechat` proves that the font is really cut down.
  const kept = [...glyphsFor([source]).keys()]
  expect(kept).toEqual(expect.arrayContaining(drawn))
  expect(kept).not.toContain('wechat')
})

test('a glyph that is chosen at run time has no name', () => {
  // Only the first setting is reported, with no names. The empty `left-icon` asks for no glyph,
  // and `Row` is not one of the library's components.
  expect(iconSettings('<van-field :right-icon="chosen" left-icon="" /><Row :icon="any" />')).toEqual([
    { setting: ':right-icon="chosen"', names: [] },
  ])
})

test('styles are written as older phones know them', async () => {
  // The settings hold this one plugin and no configuration file is read, so the results depend on
  // `olderPhones` alone.
  const css = { postcss: { plugins: [olderPhones] } }
  const config = await resolveConfig({ configFile: false, logLevel: 'silent', css }, 'build')
  const written = async (rule: string) => (await preprocessCSS(`a{${rule}}`, 'a.css', config)).code
  const motion = 'translate: calc(1px * var(--x)) -8px; transition: translate 0.2s'
  // The space inside `calc()` must not split the value: two parts come out, joined by the comma
  // that `translate()` needs. The transition has to name `transform` as well, or the motion would
  // jump.
  expect(await written(motion)).toBe(
    'a{transform: translate(calc(1px * var(--x)), -8px); transition: transform 0.2s}',
  )
  expect(await written('rotate: none')).toBe('a{transform: none}')
  // The `vh` line comes first: a browser that does not know `dvh` drops the second declaration and
  // keeps the first, while others let the second win.
  expect(await written('height: calc(100dvh - 1px)')).toBe(
    'a{height: calc(100vh - 1px);height: calc(100dvh - 1px)}',
  )
  // Both would turn into `transform`, and the second declaration would silently replace the first,
  // so the plugin refuses the rule.
  await expect(written('rotate: 1deg; scale: 2')).rejects.toThrow('One rule takes one motion')
})
