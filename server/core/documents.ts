// Small real files, for demo data and reports. Their libraries load when the first one is made.
import { readFile } from 'node:fs/promises'
import { chunk, sumBy } from 'es-toolkit'

/** How many Chinese characters wide a text is. Letters of ASCII are narrower. */
const widthOf = (text: string) => sumBy([...text], letter => (letter > '~' ? 1 : 0.6))

/** Breaks a text into lines of at most so many Chinese characters. A word stays whole if it fits on a line. */
export function wrapped(text: string, width: number) {
  const lines = ['']
  for (const word of text.match(new RegExp(`[!-\u2e7f]{1,${width}}|.`, 'gu')) ?? []) {
    const line = lines.at(-1)! + word
    if (widthOf(line) > width) lines.push(word.trim())
    else lines[lines.length - 1] = line
  }
  return lines
}

export async function pdf(title: string, lines: string[]) {
  const { PDFDocument, PDFHexString, PDFName, PDFString, ...draw } = await import('@cantoo/pdf-lib')
  const document = await PDFDocument.create()
  const { context } = document
  document.setTitle(title)

  // One of the standard Chinese fonts, which viewers bring along: to embed one would take megabytes.
  const face = { Type: 'Font', BaseFont: 'STSong-Light' }
  const descriptor = { Type: 'FontDescriptor', FontName: face.BaseFont, Flags: 6, ItalicAngle: 0, StemV: 93 }
  const measures = { FontBBox: [-25, -254, 1000, 880], Ascent: 880, Descent: -120, CapHeight: 880 }
  const glyphs = context.obj({
    ...face,
    Subtype: 'CIDFontType0',
    CIDSystemInfo: { Registry: PDFString.of('Adobe'), Ordering: PDFString.of('GB1'), Supplement: 4 },
    FontDescriptor: context.register(context.obj({ ...descriptor, ...measures })),
    W: [1, 95, 600],
  })
  const font = context.register(
    context.obj({
      ...face,
      Subtype: 'Type0',
      Encoding: 'UniGB-UTF16-H',
      DescendantFonts: [context.register(glyphs)],
    }),
  )
  const write = (text: string, size: number, y: number) => [
    draw.beginText(),
    draw.setFontAndSize('Song', size),
    draw.moveText(56, y),
    draw.showText(PDFHexString.of(Buffer.from(text, 'utf16le').swap16().toString('hex'))),
    draw.endText(),
  ]

  const rows = lines.flatMap(line => wrapped(line, 40))
  for (const part of rows.length ? chunk(rows, 30) : [[]]) {
    const page = document.addPage()
    page.node.setFontDictionary(PDFName.of('Song'), font)
    page.pushOperators(
      ...write(title, 20, 770),
      ...part.flatMap((line, row) => write(line, 12, 725 - row * 22)),
    )
  }
  return Buffer.from(await document.save())
}

export async function textDocument(title: string, paragraphs: string[]) {
  const { Document, HeadingLevel, Packer, Paragraph } = await import('docx')
  const heading = new Paragraph({ text: title, heading: HeadingLevel.TITLE })
  const children = [heading, ...paragraphs.map(text => new Paragraph(text))]
  return Packer.toBuffer(new Document({ sections: [{ children }] }))
}

/** Slides for each title, with as many of its lines as fit on one. */
export async function slides(contents: Record<string, string[]>) {
  const { default: Presentation } = await import('pptxgenjs')
  const presentation = new Presentation()
  for (const [title, lines] of Object.entries(contents))
    for (const part of chunk(lines, 12))
      presentation
        .addSlide()
        .addText(title, { x: 0.5, y: 0.3, w: 9, h: 0.8, fontSize: 26, bold: true })
        .addText(part.join('\n'), { x: 0.5, y: 1.3, w: 9, h: 3.8, fontSize: 16, valign: 'top' })
  return (await presentation.write({ outputType: 'nodebuffer' })) as Buffer
}

/** Four seconds of MP4, without sound. */
export const video = () => readFile('server/core/demoVideo.mp4')
