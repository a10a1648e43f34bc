import { readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'

function withoutParentheses(text: string): string {
  const rest = text.replace(/\([^()]*\)/g, '')
  return rest === text ? text : withoutParentheses(rest)
}

/** The parts of a selector between its combinators, with "$" in place of ":has". */
const partsOf = (selector: string) =>
  withoutParentheses(selector.replace(/:deep\((.*)\)/, '$1').replaceAll(':has(', '$('))
    .trim()
    .split(/[\s>+~]+/)

// If a single rule breaks this, browsers style the whole page anew at each letter that is typed.
test('what depends on a `:has()` above it is named by its class or element', () => {
  const selectors = readdirSync('src', { recursive: true, encoding: 'utf8' })
    .filter(file => /\.(vue|css)$/.test(file))
    .flatMap(file => readFileSync(`src/${file}`, 'utf8').match(/^.*:has\(.*(?=(,| \{)$)/gm) ?? [])
  const nameless = selectors.filter(selector => {
    const parts = partsOf(selector)
    return parts.slice(0, -1).some(part => part.includes('$')) && !/^[a-z]|\./.test(parts.at(-1)!)
  })
  expect(selectors.length).toBeGreaterThan(0)
  expect(nameless).toEqual([])
})
