import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import MarkdownText from './MarkdownText.vue'

it.each([
  ['**重点**', 'strong', true],
  ['| 甲 | 乙 |\n| - | - |\n| 1 | 2 |', 'table td', true],
  ['[官网](https://example.com)', 'a[href^=https]', true],
  ['<img src=x onerror=alert(1)>', 'img', false],
  ['[点我](javascript:alert(1))', 'a[href^=javascript]', false],
])('draws %j with %s: %s', (text, part, isDrawn) => {
  expect(mount(MarkdownText, { props: { text } }).find(part).exists()).toBe(isDrawn)
})
