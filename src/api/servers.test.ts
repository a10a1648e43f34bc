import { readFileSync } from 'node:fs'
import { resolve } from 'node:path'
import { groupBy, uniq } from 'es-toolkit'
import ts from 'typescript'
import { expect, test } from 'vitest'
import { isMissing } from '@server/core/plain'
import type { Operation } from './operation'

type AnyOperation = Operation<unknown, unknown>

/** The operations in a module's exports with their names, also those in an object, such as a market's. */
const operationsIn = (exported: object): { name: string; operation: AnyOperation }[] =>
  Object.entries(exported).flatMap(([name, value]) => {
    if (typeof value === 'function') return 'declaration' in value ? [{ name, operation: value }] : []
    return value && typeof value === 'object' ? operationsIn(value) : []
  })

const modules = import.meta.glob<object>(['./**/*.ts', '!**/*.test.ts', '!**/unused.ts'], { eager: true })
const files = Object.entries(modules).map(([path, module]) => ({
  file: path.replace(/^\.\/|\.ts$/g, ''),
  operations: operationsIn(module),
}))

const addressOf = ({ method, path }: AnyOperation) => `${method.toUpperCase()} ${path.replace(/^\//, '')}`

/** Compares a document's tables, one for each server. What stands above them is written by hand. */
async function expectTables(
  name: string,
  columns: string[],
  rows: { operation: AnyOperation; cells: string[] }[],
) {
  const document = resolve('docs', name)
  const [written] = readFileSync(document, 'utf8').split('\n### ')
  const line = (cells: string[]) => `| ${cells.join(' | ')} |\n`
  const servers = groupBy(rows, ({ operation }) => operation.path.match(/\w+\/[\w-]+/)![0])
  const tables = Object.entries(servers).map(([server, own]) => {
    const lines = uniq(own.map(({ cells }) => line(cells))).toSorted()
    return `${server}\n\n${line(columns)}|${'---|'.repeat(columns.length)}\n${lines.join('')}`
  })
  await expect([written, ...tables.toSorted()].join('\n### ')).toMatchFileSnapshot(document)
}

/** What `@open` says in the comments of operations and of groups of them, with the name and the end of the address. */
function marksIn(node: ts.Node, above: string[] = []): { name: string; end: string; text: string }[] {
  const tags = ts.isVariableStatement(node) || ts.isPropertyAssignment(node) ? ts.getJSDocTags(node) : []
  const own = tags.filter(({ tagName }) => tagName.text === 'open')
  const texts = [...above, ...own.map(({ comment }) => String(comment).replace(/\s+/g, ' '))]
  const { name, initializer } = node as ts.VariableDeclaration
  if (!initializer || !ts.isCallExpression(initializer))
    return node.getChildren().flatMap(inner => marksIn(inner, texts))
  const [, end = ''] = initializer.arguments[0]?.getText().match(/^['`](?:\$\{\w+\})?(.*)['`]$/) ?? []
  return texts.map(text => ({ name: name.getText(), end, text }))
}

test('docs/servers.md tells what is still open', async () => {
  const all = files.flatMap(({ operations }) => operations)
  const rows = files.flatMap(({ file }) => {
    const source = readFileSync(resolve('src/api', `${file}.ts`), 'utf8')
    const marks = marksIn(ts.createSourceFile(file, source, ts.ScriptTarget.Latest, true))
    return marks.flatMap(({ name, end, text }) => {
      const [, servers = '', open] = text.match(/^(?:in (.+?): )?(.+)/)!
      const meant = all.filter(
        ({ name: its, operation: { path } }) =>
          its === name && path.endsWith(end) && servers.split(', ').some(server => path.startsWith(server)),
      )
      expect(meant, `${file}: @open ${text}`).not.toEqual([])
      return meant
        .filter(({ operation }) => !isMissing(operation))
        .map(({ operation }) => ({ operation, cells: [file, `\`${name}\``, addressOf(operation), open] }))
    })
  })
  await expectTables('servers.md', ['in `src/api/`', 'operation', 'address', 'still open'], rows)
})

/**
 * Whether an address is our own proposal, which ends in the name of its operation. Only on the leads' server, addresses of
 * this form are agreed on.
 */
const isOurs = ({ path }: AnyOperation) => /^api\/(?!dmcrm)\w+\/app\/v1\/\w+$/.test(path)

test('docs/addresses.md lists the addresses that are still to be agreed on', async () => {
  const rows = files.flatMap(({ file, operations }) =>
    operations
      .map(({ operation }) => operation)
      .filter(isOurs)
      .map(operation => ({
        operation,
        cells: [file, addressOf(operation) + (isMissing(operation) ? ' (optional)' : '')],
      })),
  )
  await expectTables('addresses.md', ['in `src/api/`', 'address'], rows)
})
