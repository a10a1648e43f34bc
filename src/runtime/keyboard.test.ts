/*
 * Searches the templates of all Vue files under `src` for elements that react to taps but that no
 * key can reach, and fails with the file and line of each. It works on the source, without running
 * the app, so attributes are matched as they are written.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { parse, type SFCTemplateBlock } from 'vue/compiler-sfc'

type Node = NonNullable<SFCTemplateBlock['ast']>['children'][number]
type Element = Extract<Node, { tag: string }>

/**
 * Lists elements at any depth, each before its children. Text has no `tag` and drops out.
 */
const elementsOf = (nodes: Node[] = []): Element[] =>
  nodes.flatMap(node => ('tag' in node ? [node, ...elementsOf(node.children)] : []))

const says = ({ props }: Element, pattern: RegExp) => props.some(({ loc }) => pattern.test(loc.source))
const takesTaps = (element: Element) => says(element, /^@click(?!\.self)[.\w]*=/)
const takesFocus = (element: Element) =>
  /^(button|label|slot|component|van-(button|switch))$/.test(element.tag) ||
  says(element, /^(:?tabindex|role="option"|v-bind|v-html)/)

/**
 * Whether an element takes taps, but no key reaches it: it can't get the focus, and contains no button whose tap counts for
 * it.
 */
const isOutOfReach = (element: Element) =>
  /^[a-z]+$/.test(element.tag) &&
  takesTaps(element) &&
  !takesFocus(element) &&
  !elementsOf(element.children).some(one => takesFocus(one) && !takesTaps(one))

test('what takes a tap also takes the focus', () => {
  const templates = readdirSync('src', { recursive: true, encoding: 'utf8' }).filter(file =>
    file.endsWith('.vue'),
  )
  const found = templates.flatMap(file =>
    elementsOf(parse(readFileSync(`src/${file}`, 'utf8')).descriptor.template?.ast?.children)
      .filter(isOutOfReach)
      .map(({ loc }) => `${file}:${loc.start.line}`),
  )
  expect(found).toEqual([])
})
