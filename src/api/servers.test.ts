import { readFileSync } from 'node:fs'
import { resolve } from 'node:path'
import { difference, groupBy, uniq } from 'es-toolkit'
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

/** What stands above a document's generated tables, which have a heading for each server. */
const writtenIn = (name: string) => readFileSync(resolve('docs', name), 'utf8').split('\n### ')[0]

/** Compares a document's tables, one for each server. */
async function expectTables(
  name: string,
  columns: string[],
  rows: { operation: AnyOperation; cells: string[] }[],
) {
  const line = (cells: string[]) => `| ${cells.join(' | ')} |\n`
  const servers = groupBy(rows, ({ operation }) => operation.path.match(/\w+\/[\w-]+/)![0])
  const tables = Object.entries(servers).map(([server, own]) => {
    const lines = uniq(own.map(({ cells }) => line(cells))).toSorted()
    return `${server}\n\n${line(columns)}|${'---|'.repeat(columns.length)}\n${lines.join('')}`
  })
  const document = [writtenIn(name), ...tables.toSorted()].join('\n### ')
  await expect(document).toMatchFileSnapshot(resolve('docs', name))
}

const textOf = ({ comment }: Pick<ts.JSDoc, 'comment'> = {}) =>
  (ts.getTextOfJSDocComment(comment) ?? '').replace(/\s+/g, ' ')

/** The marks `@open`, each with the declaration of the operation that it is about. One above a group is about each in it. */
function marksIn(node: ts.Node, above: ts.JSDocTag[] = []): [ts.JSDocTag, ts.VariableDeclaration][] {
  const own = ts.isVariableStatement(node) || ts.isPropertyAssignment(node) ? ts.getJSDocTags(node) : []
  const tags = [...above, ...own.filter(({ tagName }) => tagName.text === 'open')]
  const declared = node as ts.VariableDeclaration
  return declared.initializer && ts.isCallExpression(declared.initializer)
    ? tags.map(tag => [tag, declared])
    : node.getChildren().flatMap(inner => marksIn(inner, tags))
}

/** The operations that a declaration makes: some are the same on several servers. */
function madeBy({ name, initializer }: ts.VariableDeclaration) {
  const address = (initializer as ts.CallExpression).arguments[0]?.getText()
  const [, end = ''] = address?.match(/^['`](?:\$\{\w+\})?(.*)['`]$/) ?? []
  return files
    .flatMap(({ operations }) => operations)
    .filter(({ name: its, operation }) => its === name.getText() && operation.path.endsWith(end))
}

test('docs/servers.md tells what is still open', async () => {
  const rows = files.flatMap(({ file }) => {
    const source = readFileSync(resolve('src/api', `${file}.ts`), 'utf8')
    const marks = marksIn(ts.createSourceFile(file, source, ts.ScriptTarget.Latest, true))
    const written = source.split('@open').length - 1
    expect(uniq(marks.map(([tag]) => tag)), `${file}: an @open above no operation`).toHaveLength(written)
    return marks.flatMap(([tag, declared]) => {
      const [, servers = '', open] = textOf(tag).match(/^(?:in (.+?): )?(.+)/)!
      const meant = madeBy(declared).filter(({ operation }) =>
        servers.split(', ').some(server => operation.path.startsWith(server)),
      )
      expect(meant, `${file}: @open ${textOf(tag)}`).not.toEqual([])
      const about = textOf(ts.getJSDocCommentsAndTags(declared)[0])
      return meant
        .filter(({ operation }) => !isMissing(operation))
        .map(({ name, operation }) => ({
          operation,
          cells: [file, `\`${name}\``, addressOf(operation), open, about],
        }))
    })
  })
  const open = rows.map(({ cells }) => cells[1])
  const first = writtenIn('servers.md').match(/`\w+`/g) ?? []
  expect(difference(first, open), 'settled, but still among the first').toEqual([])
  await expectTables(
    'servers.md',
    ['in `src/api/`', 'operation', 'address', 'still open', 'about the operation'],
    rows,
  )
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
