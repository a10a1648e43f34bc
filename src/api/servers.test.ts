import { readFileSync } from 'node:fs'
import { resolve } from 'node:path'
import { expect, test } from 'vitest'
import type { Operation } from './operation'

/** The operations in a module's exports, also those in an object, such as a market's. */
function operationsIn(value: unknown): Operation<unknown, unknown>[] {
  if (typeof value === 'function') return 'declaration' in value ? [value as Operation<unknown, unknown>] : []
  return value && typeof value === 'object' ? Object.values(value).flatMap(operationsIn) : []
}

/**
 * Whether an address is our own proposal, which ends in the name of its operation. Only on the leads' server, addresses of
 * this form are agreed on.
 */
const isOurs = ({ path }: Operation<unknown, unknown>) => /^api\/(?!dmcrm)\w+\/app\/v1\/\w+$/.test(path)

test('docs/servers.md lists all addresses that are still to be agreed on', async () => {
  const document = resolve('docs/servers.md')
  const [written] = readFileSync(document, 'utf8').split('\n### ')
  const modules = import.meta.glob<object>(['./**/*.ts', '!**/*.test.ts', '!**/unused.ts'], { eager: true })
  const lists = Object.entries(modules).flatMap(([file, module]) => {
    const addresses = operationsIn(module)
      .filter(isOurs)
      .map(({ method, path }) => `- ${method.toUpperCase()} ${path}\n`)
    const area = file.replace(/^\.\/|\.ts$/g, '')
    return addresses.length ? `${area}\n\n${[...new Set(addresses)].sort().join('')}` : []
  })
  await expect([written, ...lists].join('\n### ')).toMatchFileSnapshot(document)
})
