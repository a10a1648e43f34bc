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

const sourceOf = (file: string) => readFileSync(resolve('src/api', `${file}.ts`), 'utf8')
const textOf = ({ comment }: Pick<ts.JSDoc, 'comment'> = {}) =>
  (ts.getTextOfJSDocComment(comment) ?? '').replace(/\s+/g, ' ')

/** The operations that a declaration makes: some are the same on several servers. */
function madeBy({ name, initializer }: ts.VariableDeclaration) {
  const address = (initializer as ts.CallExpression).arguments[0]?.getText()
  const [, end = ''] = address?.match(/^['`](?:\$\{\w+\})?(.*)['`]$/) ?? []
  return files
    .flatMap(({ operations }) => operations)
    .filter(({ name: its, operation }) => its === name.getText() && operation.path.endsWith(end))
}

/**
 * The marks of this name in a file, such as "@open in api/customer: the answer", each with its text and the operations that it
 * is about. One above a group is about each in it, and one above the imports about the whole file.
 */
function marksIn(file: string, name: 'open' | 'agreed') {
  const source = ts.createSourceFile(file, sourceOf(file), ts.ScriptTarget.Latest, true)
  const tagsOf = (node: ts.Node) => ts.getJSDocTags(node).filter(({ tagName }) => tagName.text === name)
  function marksBelow(node: ts.Node, above: ts.JSDocTag[]): [ts.JSDocTag, ts.VariableDeclaration][] {
    const canHaveOne = ts.isVariableStatement(node) || ts.isPropertyAssignment(node)
    const tags = canHaveOne ? [...above, ...tagsOf(node)] : above
    const declared = node as ts.VariableDeclaration
    return declared.initializer && ts.isCallExpression(declared.initializer)
      ? tags.map(tag => [tag, declared])
      : node.getChildren().flatMap(inner => marksBelow(inner, tags))
  }
  const marks = marksBelow(source, source.statements.filter(ts.isImportDeclaration).flatMap(tagsOf))
    .map(([tag, declared]) => {
      const [, servers = '', text] = textOf(tag).match(/^(?:in ([^:]+)(?:: |$))?(.*)/)!
      const meant = madeBy(declared).filter(({ operation }) =>
        servers.split(', ').some(server => operation.path.startsWith(server)),
      )
      return { tag, text, meant, about: textOf(ts.getJSDocCommentsAndTags(declared)[0]) }
    })
    .filter(({ meant }) => meant.length)
  expect(uniq(marks.map(({ tag }) => tag)), `${file}: an @${name} about no operation`).toHaveLength(
    sourceOf(file).split(`@${name}`).length - 1,
  )
  return marks
}

test('docs/servers.md tells what is still open', async () => {
  const rows = files.flatMap(({ file }) =>
    marksIn(file, 'open').flatMap(({ text, meant, about }) =>
      meant
        .filter(({ operation }) => !isMissing(operation))
        .map(({ name, operation }) => ({
          operation,
          cells: [file, `\`${name}\``, addressOf(operation), text, about],
        })),
    ),
  )
  const open = rows.map(({ cells }) => cells[1])
  const tables = writtenIn('servers.md').match(/^\|.*/gm)!.join()
  const first = tables.match(/`\w+`/g) ?? []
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
  const agreed = files
    .flatMap(({ file }) => marksIn(file, 'agreed'))
    .flatMap(({ meant }) => meant.map(({ operation }) => operation))
  const rows = files.flatMap(({ file, operations }) =>
    difference(operations.map(({ operation }) => operation).filter(isOurs), agreed).map(operation => ({
      operation,
      cells: [file, addressOf(operation) + (isMissing(operation) ? ' (optional)' : '')],
    })),
  )
  await expectTables('addresses.md', ['in `src/api/`', 'address'], rows)
})
