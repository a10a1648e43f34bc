/**
 * A short text in place of a long one, by which a write is recognised when it is sent again. Faster to load than a library, but
 * not safe against attacks.
 */
export function digestOf(text: string) {
  let [one, other] = [0x811c9dc5, 0x9e3779b9]
  for (let place = 0; place < text.length; place++) {
    const letter = text.charCodeAt(place)
    one = Math.imul(one ^ letter, 0x01000193)
    other = Math.imul(other ^ letter, 0x85ebca6b) ^ (other >>> 13)
  }
  return [one >>> 0, other >>> 0, text.length].map(part => part.toString(36)).join('-')
}
