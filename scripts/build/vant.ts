// Takes of Vant only what is used.
import { existsSync, readFileSync, readdirSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import { kebabCase } from 'es-toolkit'
import type { ComponentResolverFunction } from 'unplugin-vue-components'
import type { Plugin } from 'vite'
import { reach } from './chunks.ts'

const vant = `${dirname(createRequire(import.meta.url).resolve('vant/es/index.mjs'))}/`
const read = (file: string) => readFileSync(vant + file, 'utf8')

/** Imports `<van-button>` from the control's own folder. */
export const vantControl: ComponentResolverFunction = tag => {
  if (!tag.startsWith('Van')) return
  const name = tag.slice(3)
  const folder = `vant/es/${kebabCase(name)}`
  const sideEffects = process.env.VITEST ? undefined : `${folder}/style/index.mjs`
  return { name, from: `${folder}/index.mjs`, sideEffects }
}

const glyphRule = /\.van-icon-([\w-]+):before\{content:"\\(\w+)"\}/g

const filesUnder = (folder: string, pattern: RegExp) =>
  (readdirSync(folder, { recursive: true }) as string[])
    .filter(file => pattern.test(file))
    .map(file => readFileSync(join(folder, file), 'utf8'))

/** The icons that the sources and the controls in them need. */
export function glyphsFor(sources: string[]) {
  const all = sources.join()
  const used = new Set(all.match(/(?<=<van-|vant\/es\/)[a-z-]+/g))
  const code = (control: string) => filesUnder(vant + control, /^\w+(-\w+)*\.mjs$/).join()
  const controls = reach(
    [...used].filter(control => existsSync(vant + control)),
    control => code(control).match(/(?<=from "\.\.\/)[a-z-]+(?=\/)/g) ?? [],
  )
  const named = [...controls].flatMap(control => code(control).match(/(?<=")[\w-]+(?=")/g) ?? [])
  const composed = ['arrow-up', 'arrow-down', 'arrow-left'] // Vant's Cell puts these names together
  const wanted = new Set([...named, ...composed, ...iconSettings(all).flatMap(({ names }) => names)])
  return new Map(
    [...read('icon/index.css').matchAll(glyphRule)]
      .filter(([, name]) => wanted.has(name))
      .map(([, name, code]) => [name, String.fromCodePoint(parseInt(code, 16))]),
  )
}

/** The attributes in a template that set an icon, with the names of the icons. */
export function iconSettings(template: string) {
  const tags = [...template.matchAll(/<van-([\w-]+)((?:"[^"]*"|[^">])*)>/g)]
  return tags.flatMap(([, tag, settings]) =>
    [...settings.matchAll(/(?<=\s)(:?)([\w-]+)="([^"]+)"/g)]
      .filter(([, , key]) => /(^|-)icon$/.test(key) || (tag === 'icon' && key === 'name'))
      .filter(([, , , value]) => !['true', 'false'].includes(value))
      .map(([setting, bound, , value]) => ({
        setting,
        names: bound ? [...value.matchAll(/'([^']*)'/g)].map(([, name]) => name) : [value],
      })),
  )
}

/** The icons' styles with only these glyphs, and without the foreign server that they name as a fallback. */
async function iconStyles(glyphs: Map<string, string>) {
  const { default: subsetFont } = await import('subset-font')
  const css = read('icon/index.css')
  const whole = Buffer.from(/base64,([^)]+)/.exec(css)![1], 'base64')
  const font = await subsetFont(whole, [...glyphs.values()].join(''), { targetFormat: 'woff2' })
  // With the empty alternative text, screen readers skip the icon when they read the name of its control.
  const mute = (rule: string, code: string) => rule.replace('}', `;content:"\\${code}"/""}`)
  return css
    .replace(glyphRule, (rule, name, code) => (glyphs.has(name) ? mute(rule, code) : ''))
    .replace(
      /src:url\(data:[^}]+/,
      `src:url(data:font/woff2;base64,${font.toString('base64')}) format("woff2")`,
    )
}

export const leanVant = (): Plugin => ({
  name: 'lean-vant',
  enforce: 'pre',
  apply: () => !process.env.VITEST,
  // The development server can't see the controls in templates, and would reload the app for each that it meets.
  config: () => ({ optimizeDeps: { include: ['vant/es/*/index.mjs', 'vant/es/*/style/index.mjs'] } }),
  resolveId: {
    filter: { id: /^vant(\/(es|lib)(\/index(\.m?js)?)?)?$/ },
    handler(_id, importer) {
      this.error(`${importer} imports all of Vant. Import a control from "vant/es/<control>", or only types.`)
    },
  },
  load: {
    filter: { id: /vant\/es\/icon\/index\.css$/ },
    handler() {
      const { command, root } = this.environment.config
      if (command === 'build') return iconStyles(glyphsFor(filesUnder(join(root, 'src'), /\.(vue|ts)$/)))
    },
  },
  transform: {
    filter: { id: /\.vue$/, code: /<van-/ },
    handler(source) {
      const hidden = iconSettings(source).find(({ names }) => !names.length)
      if (hidden)
        this.error(`The build can't tell the glyph of ${hidden.setting}: put a Lucide icon into the slot.`)
    },
  },
})
