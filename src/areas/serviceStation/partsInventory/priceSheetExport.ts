/*
 * Turns the price sheet into a picture or a spreadsheet file. Both take their cells from
 * `blocksOf` and their widths from `measureWorkHourTable`, so they agree in content and
 * proportions. A picture is drawn first by `renderWorkHourTable`, and its canvas then goes to
 * `exportWorkHourImage`, which saves and previews it. The spreadsheet is an HTML table that is
 * written to a private file and opened.
 */
import { retry } from 'es-toolkit'
import { saveToAlbum } from '@/device/album'
import { openFile, reachFolder, writeFile } from '@/device/localFiles'
import { PermissionRefused, reasonOf } from '@/device/permissions'
import { previewImages, toast } from '@/runtime/feedback'
import { themeValue } from '@/utils/theme'
import {
  blocksOf,
  formatMoney,
  layout,
  measureWorkHourTable,
  type Band,
  type Cell,
  type WorkHourTableData,
} from './priceSheet'

/**
 * Pixels per layout unit, in each direction. A table 500 wide becomes a picture of 1000 pixels.
 */
const EXPORT_DPR = 2
export const nothingCounted = '所有维修操作数量均为 0，无法导出'

/** The background colours, by their names in the theme. */
export const grounds: Record<Band['kind'], string> = {
  time: '--van-background',
  title: '--blue-soft',
  head: '--grey-soft',
  body: '--van-background-2',
  total: '--amber-soft',
}

export function renderWorkHourTable(data: WorkHourTableData) {
  if (!data.rows.length) throw new Error('没有可导出的维修操作')
  const { pos, tableW, tableH, twoLine, sumH, formula } = measureWorkHourTable(data)
  const { font, formulaFont, margin, row, gap } = layout
  const size = { width: tableW * EXPORT_DPR, height: tableH * EXPORT_DPR }
  const canvas = Object.assign(document.createElement('canvas'), size)
  const pen = canvas.getContext('2d')!
  // From here on everything is given in layout units, while the canvas itself has the larger size.
  pen.scale(EXPORT_DPR, EXPORT_DPR)
  pen.textBaseline = 'middle'
  pen.strokeStyle = themeValue('--faint')

  function write(
    { text, align, span }: Cell,
    column: number,
    middle: number,
    px = font,
    colour = '--van-text-color',
  ) {
    // `column` is the cell's first column in `pos`, not its place in the band. With its span it
    // gives the right edge.
    const left = pos[column]
    const right = pos[column + span]
    Object.assign(pen, {
      font: `${px}px ${themeValue('--van-base-font')}`,
      textAlign: align,
      fillStyle: themeValue(colour),
    })
    pen.fillText(
      text,
      { left: left + margin, center: (left + right) / 2, right: right - margin }[align],
      middle + 1,
      right - left - 2 * margin, // a long formula is drawn narrower
    )
  }

  // The cells start at columns 0, 2 and 3, in keeping with their spans of 2, 1 and 2, so their
  // index can't serve as the column.
  function writeTotal([label, hours, sum]: Cell[], top: number) {
    write(label, 0, top + sumH / 2)
    write(hours, 2, top + sumH / 2)
    // On two lines, the upper one carries only the formula and the lower one the grand total.
    // Otherwise the cell's own text already holds both.
    write(twoLine ? { ...sum, text: formula } : sum, 3, top + row / 2, formulaFont)
    if (twoLine)
      write(
        { ...sum, text: `= 总金额 ${formatMoney(data.grandTotal)} 元` },
        3,
        top + row * 1.5,
        font,
        '--red',
      )
  }

  let top = 0
  for (const block of blocksOf(data)) {
    for (const { kind, cells } of block) {
      const height = kind === 'total' ? sumH : row
      pen.fillStyle = themeValue(grounds[kind])
      pen.fillRect(0, top, tableW, height)
      // The time band has no dividers, the total has them only on both sides of the hours, and the
      // rest have the four inner edges.
      const edges = kind === 'time' ? [] : kind === 'total' ? pos.slice(2, 4) : pos.slice(1, 5)
      // A rectangle without width is drawn as a vertical line. The half unit moves it off the edge
      // between two units.
      for (const edge of edges) pen.strokeRect(edge + 0.5, top, 0, height)
      if (kind === 'total') writeTotal(cells, top)
      else cells.forEach((cell, column) => write(cell, column, top + row / 2))
      top += height
    }
    // Also runs after the last block, where it has no effect, since nothing more is drawn.
    top += gap
  }
  // Drawn last, since the backgrounds would otherwise cover the frame.
  pen.strokeRect(0.5, 0.5, tableW - 1, tableH - 1)
  return canvas
}

/**
 * Serves the preview, where the user can try again. A failure ends in a message and doesn't
 * reject.
 */
const saveAgain = (url: string) =>
  saveToAlbum(url).then(
    () => toast('已保存到相册'),
    error => toast(error instanceof PermissionRefused ? '请在系统设置中允许保存到相册' : '保存失败，请重试'),
  )

/** Saves the picture to the album, and shows it. Returns why it couldn't be saved, or ''. */
export async function exportWorkHourImage(canvas: HTMLCanvasElement) {
  // Encoding is tried again after 150 ms if it throws. When it finally fails, the error goes to
  // the caller and nothing is saved or shown.
  const url = await retry(async () => canvas.toDataURL('image/png'), { retries: 2, delay: 150 })
  // The failure becomes a text here, so the preview opens even if the album refused the picture.
  const saveError = await saveToAlbum(url).then(
    () => '',
    error => reasonOf(error, '保存到相册失败，请重试'),
  )
  previewImages([url], 0, saveAgain)
  return saveError
}

/**
 * The ampersand has to go first. Otherwise the "&lt;" made from "<" would turn into "&amp;lt;".
 */
const escaped = (text: string) =>
  text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;')

/** Every cell is a text cell: no name is run as a formula, and no code becomes a number. */
export function buildExcelHtml(data: WorkHourTableData) {
  const columns = measureWorkHourTable(data).widths.map(width => `<col width="${width}">`)
  const cell = ({ text, align, span }: Cell) =>
    `<td colspan="${span}" align="${align}" x:str style="mso-number-format:'\\@'">${escaped(text)}</td>`
  const rows = blocksOf(data)
    .flat()
    .map(({ cells }) => `<tr>${cells.map(cell).join('')}</tr>`)
  const head = '<html xmlns:x="urn:schemas-microsoft-com:office:excel"><head><meta charset="UTF-8"></head>'
  return `${head}<body><table border="1">${[...columns, ...rows].join('')}</table></body></html>`
}

/**
 * Gives the user a readable message and keeps the original error as its cause.
 */
const failWith = (message: string) => (cause: unknown) => Promise.reject(new Error(message, { cause }))

export async function exportWorkHourExcel(data: WorkHourTableData, fileName: string) {
  if (!data.rows.length) throw new Error(nothingCounted)
  // Replaces characters that file systems may refuse, and white space: "a b/c" becomes "a_b_c".
  const name = fileName.replace(/[\\/:*?"<>|\s]/g, '_')
  // The folder has to be there before the file is written. Each step waits for the one before and
  // fails with its own message.
  await reachFolder('private').catch(failWith('文件目录不可用，请重试'))
  // The leading byte order mark lets spreadsheet programs recognise UTF-8, on which the Chinese
  // text depends.
  const file = await writeFile(name, `\ufeff${buildExcelHtml(data)}`).catch(failWith('文件写入失败，请重试'))
  await openFile(file).catch(failWith('文件打开失败，请重试'))
}
