import { readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'

/** Of what stands in parentheses, only a "$" is left. */
function withoutParentheses(text: string): string {
  const rest = text.replace(/\(([^()]*)\)/g, (_, inside: string) => (inside.includes('$') ? '$' : ''))
  return rest === text ? text : withoutParentheses(rest)
}

/** The selectors with a ":has" in a file's styles, with "$" in its place. */
const selectorsIn = (text: string) =>
  text
    .replace(/^.*<style[^>]*>|\/\*.*?\*\//gs, '')
    .split(/[{};]/)
    .filter(part => part.includes(':has('))
    .map(rule => withoutParentheses(rule.replace(/:deep\((.*)\)/g, '$1').replaceAll(':has(', '$(')))
    .flatMap(rule => rule.split(',').map(selector => selector.trim()))

// If a single rule breaks this, browsers style the whole page anew at each letter that is typed, unless the rule holds only
// while the page is loading.
test('what depends on a `:has()` above it is named by its class or element', () => {
  const selectors = readdirSync('src', { recursive: true, encoding: 'utf8' })
    .filter(file => /\.(vue|css)$/.test(file))
    .flatMap(file => selectorsIn(readFileSync(`src/${file}`, 'utf8')))
    .filter(selector => !selector.startsWith('.page.loading'))
  const nameless = selectors.filter(selector => {
    const parts = selector.split(/[\s>+~]+/)
    return parts.slice(0, -1).some(part => part.includes('$')) && !/^[a-z]|\./.test(parts.at(-1)!)
  })
  expect(selectors.length).toBeGreaterThan(0)
  expect(nameless).toEqual([])
})
