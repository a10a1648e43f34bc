import { escapeRegExp } from 'es-toolkit'

/** Marks a word in formatted text, in upper or lower case, but never inside a tag. */
export function markWord(html: string, word: string) {
  if (!word.trim()) return html
  const found = new RegExp(`(${escapeRegExp(word.trim())})`, 'i')
  const page = new DOMParser().parseFromString(html, 'text/html')
  const mark = (textContent: string) => Object.assign(page.createElement('mark'), { textContent })
  const textsIn = (node: Node): Text[] =>
    node.nodeType === Node.TEXT_NODE ? [node as Text] : [...node.childNodes].flatMap(textsIn)
  for (const text of textsIn(page.body))
    text.replaceWith(...text.data.split(found).map((part, index) => (index % 2 ? mark(part) : part)))
  return page.body.innerHTML
}
