import { imageSize } from 'image-size'
import { wrapped } from './documents'
import { html } from './html'

function measure(content: Buffer) {
  try {
    return imageSize(content)
  } catch {
    return // no picture
  }
}

/**
 * A picture with text over its foot: a drawing that holds the photo, because nothing here can write into a JPEG.
 * Undefined if the file is no picture.
 */
export function stamp(content: Buffer, text: string[]) {
  const picture = measure(content)
  if (!picture) return
  const { width, height, type } = picture
  const letter = Math.min(width, height) / 20
  const lines = text.filter(Boolean).flatMap(line => wrapped(line, Math.floor(width / letter) - 2))
  const bottom = (index: number) => height - letter * (1 + 1.4 * (lines.length - 1 - index))
  return html`<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">
    <image href="data:image/${type};base64,${content.toString('base64')}" width="100%" height="100%" />
    <g
      fill="#fff"
      stroke="#0008"
      stroke-width="${letter / 6}"
      paint-order="stroke"
      font-family="sans-serif"
      font-size="${letter}"
    >
      ${lines.map((line, index) => html`<text x="${letter}" y="${bottom(index)}">${line}</text>`)}
    </g>
  </svg>`.toString()
}
