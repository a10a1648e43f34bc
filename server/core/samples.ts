// Codes and pictures for trying out scanning and recognition. Subjects add theirs; `development/samples` shows them
// all.
import { toDataURL } from 'qrcode'
import { developmentRoute } from './development'
import { storedFile } from './files'
import { html, htmlPage } from './html'
import { Registry } from './registry'

const sections = new Registry<string, () => unknown[]>('sample')

/** A QR code that a click downloads. */
export async function codePicture(caption: string, text: string) {
  const picture = await toDataURL(text, { width: 360 })
  return html`<a href="${picture}" download="${caption}.png">
    <img src="${picture}" alt="${text}" width="180" />${caption}<small>${text}</small>
  </a>`
}

/** Offers QR codes, each text by its caption: `demoCodes('门票', () => ({ 张三的门票: ticket.code }))`. */
export function demoCodes(title: string, codes: () => Record<string, string>) {
  sections.add(title, () => Object.entries(codes()).map(([caption, text]) => codePicture(caption, text)))
}

/** Offers demo files to download, each address by its name. */
export function demoDownloads(title: string, files: Record<string, string>) {
  sections.add(title, () =>
    Object.entries(files).map(([name, address]) => html`<a href="${address}" download="${name}">${name}</a>`),
  )
}

/**
 * Plays a recognition: a picture's file name says what it shows, as "行驶证_LKV123_浙A12345.png". Offers such
 * pictures, and returns the function that reads an uploaded one, by its address:
 *
 *     const readLicence = demoPictures('行驶证', () => trucks.all().map(({ vin, plate }) => [vin, plate]))
 *     const [vin, plate] = readLicence(url) ?? []
 */
export function demoPictures(title: string, pictures: () => string[][]) {
  sections.add(title, () =>
    pictures().map(
      values =>
        html`<a download="${[title, ...values].join('_')}.png" data-lines="${[title, ...values].join('\n')}">
          <canvas width="720" height="450" style="width: 100%"></canvas>${values.join(' ')}
        </a>`,
    ),
  )
  return (address: string) => {
    const name = storedFile(address)?.name ?? ''
    // A browser adds a number to a second download: "行驶证 (1).png".
    const [kind, ...values] = name.replace(/( ?\(\d+\))?\.\w+$/, '').split('_')
    return kind === title ? values : undefined
  }
}

/** The browser has the fonts, so it draws the pictures. */
const drawPictures = html`<script>
  for (const link of document.querySelectorAll('[data-lines]')) {
    const canvas = link.querySelector('canvas')
    const pen = Object.assign(canvas.getContext('2d'), { fillStyle: '#dfe9ff', font: '44px sans-serif' })
    pen.fillRect(0, 0, canvas.width, canvas.height)
    pen.fillStyle = '#111e36'
    link.dataset.lines.split('\\n').forEach((line, row) => pen.fillText(line, 40, 90 + row * 70, 640))
    link.href = canvas.toDataURL()
  }
</script>`

const layout = html`<style>
  section {
    display: grid;
    grid-template-columns: repeat(auto-fill, minmax(180px, 1fr));
    gap: 16px;
  }
  section a {
    display: grid;
    align-content: start;
    overflow-wrap: anywhere;
  }
</style>`

developmentRoute('samples', async http => {
  const shown = [...sections].map(
    async ([title, samples]) =>
      html`<h2>${title}</h2>
        <section>${await Promise.all(samples())}</section>`,
  )
  const body = html`${layout}
    <p>点击即可下载；在应用中扫码或上传时选择该图片。</p>
    ${await Promise.all(shown)}${drawPictures}`
  return http.html(htmlPage('演示用的二维码和图片', body))
})
