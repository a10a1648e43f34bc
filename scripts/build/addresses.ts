// `pages.ts?addresses` lists a table's pages, so that the app knows them without loading the table. Their addresses
// begin with the table's folder, which the list leaves out.
import { readFileSync } from 'node:fs'
import { parseSync, Visitor, type ESTree, type Plugin } from 'vite'

/**
 * Accepts a literal alone. A variable, a template or a missing argument gives undefined, which the
 * callers turn into an error.
 */
const textOf = (node?: ESTree.Node) => (node?.type === 'Literal' ? String(node.value) : undefined)

/**
 * Reads both `list: …` and `'/list': …`. A spread or a computed key has no text to read and gives
 * undefined.
 */
const keyOf = (entry: ESTree.ObjectPropertyKind) =>
  entry.type !== 'Property' || entry.computed
    ? undefined
    : entry.key.type === 'Identifier'
      ? entry.key.name
      : textOf(entry.key)

function addressesIn(file: string, source: string) {
  const addresses: string[] = []
  const unreadable = () => new Error(`${file}: give definePages its folder and each path as plain text.`)
  new Visitor({
    CallExpression({ callee, arguments: [root, table] }) {
      if (callee.type !== 'Identifier' || callee.name !== 'definePages') return
      // The folder must agree with the file's place: `/areas/shop/tools/pages.ts` has to call
      // `definePages('/shop/tools', { … })`. Otherwise the build stops, as the list would lead to
      // wrong addresses.
      if (!file.endsWith(`/areas${textOf(root)}/pages.ts`) || table?.type !== 'ObjectExpression')
        throw unreadable()
      for (const entry of table.properties) {
        const key = keyOf(entry)
        if (!key) throw unreadable()
        addresses.push(key)
      }
    },
  }).visit(parseSync(file, source).program)
  return addresses
}

export const addressLists = (): Plugin => ({
  name: 'address-lists',
  enforce: 'pre',
  load: {
    filter: { id: /\/pages\.ts\?addresses/ },
    // The id carries the query, so it is cut off to read the file. The source is only parsed,
    // never run, so none of the pages' imports come along.
    handler(id) {
      const [file] = id.split('?')
      return `export default ${JSON.stringify(addressesIn(file, readFileSync(file, 'utf8')))}`
    },
  },
})
