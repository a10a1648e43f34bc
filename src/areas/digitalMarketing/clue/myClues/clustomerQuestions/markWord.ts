/** Formatted text with a word marked wherever it stands in the text, and never inside a tag. */
export function markWord(html: string, word: string) {
  if (!word) return html
  const page = new DOMParser().parseFromString(html, 'text/html')
  const mark = () => Object.assign(page.createElement('mark'), { textContent: word })
  const textsIn = (node: Node): Text[] =>
    node.nodeType === Node.TEXT_NODE ? [node as Text] : [...node.childNodes].flatMap(textsIn)
  for (const text of textsIn(page.body)) {
    text.replaceWith(...text.data.split(word).flatMap((part, index) => (index ? [mark(), part] : [part])))
  }
  return page.body.innerHTML
}
