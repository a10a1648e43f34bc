// Imports each function of es-toolkit from its own file. Imported by the package's name, all would load with the start.
import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import type { Plugin } from 'vite'

const index = createRequire(import.meta.url)
  .resolve('es-toolkit')
  .replace(/js$/, 'mjs')
const lines = readFileSync(index, 'utf8').matchAll(/import \{ (\w+) \} from "\.(.+)\.mjs"/g)
const places = new Map([...lines].map(([, name, path]) => [name, `es-toolkit${path}`]))

export const splitToolkit = (): Plugin => ({
  name: 'split-toolkit',
  apply: 'build',
  transform: {
    filter: { code: /from ['"]es-toolkit['"]/ },
    handler: source => ({
      code: source.replace(/import \{([^{}]+)\} from ['"]es-toolkit['"]/g, (_, names: string) =>
        names
          .split(',')
          .map(name => `import {${name}} from '${places.get(name.trim()) ?? 'es-toolkit'}'`)
          .join(';'),
      ),
      map: null,
    }),
  },
})
