/*
 * Calculates what a repair costs and lays it out as a sheet. `buildTableData` turns the part and
 * its operations into rounded rows and sums, `blocksOf` arranges these as bands of cells, and
 * `measureWorkHourTable` estimates the size from the same bands. The steps are pure apart from the
 * time stamp, so each output that starts from one data object shows the same figures.
 */
import { sumBy } from 'es-toolkit'
import { getCommonTime } from '@/utils/getCommonTime'

export const defaultHourPrice = 55

/**
 * Takes texts such as "1.5" as numbers. Whatever is not finite becomes 0, so no NaN can spread
 * through the sums.
 */
const numberOf = (value: unknown) => (Number.isFinite(Number(value)) ? Number(value) : 0)

/** An amount without separators and needless zeros: "1200.5". 1.005 gives "1", as `toFixed` rounds it. */
export const formatMoney = (value: unknown) => String(Number(numberOf(value).toFixed(2)))
const formatGenTime = (date = new Date()) => getCommonTime(+date)
/**
 * Rounds before `toFixed`, which then only adds the decimal: 0.25 gives 2.5, rounded to 3, and so
 * "0.3".
 */
export const formatHour = (value: unknown) => (Math.round(numberOf(value) * 10) / 10).toFixed(1)

export const ACC_COLUMNS = [
  { title: '配件编码', key: 'materialNo', align: 'left' },
  { title: '配件名称', key: 'materialName', align: 'left' },
  { title: '单价(元)', key: 'sellPrice', align: 'right' },
  { title: '数量', key: 'qty', align: 'center' },
  { title: '配件小计(元)', key: 'accessoryTotal', align: 'right' },
] as const
/**
 * Has five columns like `ACC_COLUMNS`. Both tables share one set of widths, so a column added to
 * one needs a counterpart in the other.
 */
export const DET_COLUMNS = [
  { title: '维修类型', key: 'operationName', align: 'left' },
  { title: '维修操作数量', key: 'opQty', align: 'center' },
  { title: '单配件工时数(h)', key: 'singleHour', align: 'right' },
  { title: '总工时数(h)', key: 'totalHour', align: 'right' },
  { title: '工时金额(元)', key: 'workHourMoney', align: 'right' },
] as const

/**
 * The numbers are `unknown` because they may come as text or not at all. `numberOf` sorts that
 * out.
 */
interface Repair {
  item: { materialNo?: string; materialName?: string; sellPrice?: unknown }
  qty?: unknown
  operations?: { operationName?: string; workHour: unknown; opQty: unknown }[]
  hourUnitPrice?: unknown
}

/** The price of a repair, row by row. Its sums add up the rounded rows. */
export function buildTableData({
  item,
  qty: wished,
  operations = [],
  hourUnitPrice = defaultHourPrice,
}: Repair) {
  // At least one part is priced, also when the quantity is missing, 0 or negative.
  const qty = Math.max(1, numberOf(wished))
  const accessoryTotal = numberOf(item.sellPrice) * qty
  const rows = operations.map(({ operationName = '', workHour, opQty: count }) => {
    const opQty = Math.max(0, numberOf(count))
    // Uses the unrounded hours. For 2 × 0.25 h the row shows 0.3 for one and 0.5 in total, not
    // 0.6.
    const hours = opQty * numberOf(workHour)
    return {
      operationName,
      opQty,
      singleHour: formatHour(workHour),
      totalHour: formatHour(hours),
      workHourMoney: formatMoney(hours * numberOf(hourUnitPrice)),
    }
  })
  // Adds the amounts as shown, so that a reader who adds up the column gets the same sum.
  const sumWorkHourMoney = sumBy(rows, row => Number(row.workHourMoney))
  return {
    genTime: formatGenTime(),
    accessory: {
      materialNo: item.materialNo ?? '',
      materialName: item.materialName ?? '',
      sellPrice: formatMoney(item.sellPrice),
      qty,
      accessoryTotal: formatMoney(accessoryTotal),
    },
    accessoryTotal,
    rows,
    sumHours: sumBy(rows, row => Number(row.totalHour)),
    sumWorkHourMoney,
    grandTotal: accessoryTotal + sumWorkHourMoney,
  }
}
export type WorkHourTableData = ReturnType<typeof buildTableData>

/**
 * One cell of a band. The spans within a band add up to the five columns.
 */
export interface Cell {
  text: string
  align: 'left' | 'center' | 'right'
  /** The number of columns that the cell takes. */
  span: number
}
export interface Band {
  kind: 'time' | 'title' | 'head' | 'body' | 'total'
  cells: Cell[]
}

/**
 * For a part at 10 and labour of 27.5, the whole line reads "配件小计 10 + 工时金额合计 27.50 = 37.5 元".
 */
const formulaOf = ({ accessory, sumWorkHourMoney }: WorkHourTableData) =>
  `配件小计 ${accessory.accessoryTotal} + 工时金额合计 ${sumWorkHourMoney.toFixed(2)}`
const sumLineOf = (data: WorkHourTableData) => `${formulaOf(data)} = ${formatMoney(data.grandTotal)} 元`

/** The sheet block by block, as the picture, the preview and the spreadsheet show it. */
export function blocksOf(data: WorkHourTableData): Band[][] {
  const across = (kind: Band['kind'], text: string): Band => ({
    kind,
    cells: [{ text, align: 'left', span: 5 }],
  })
  const section = <Key extends string>(
    title: string,
    columns: readonly { title: string; key: Key; align: Cell['align'] }[],
    rows: Record<Key, unknown>[],
  ): Band[] => [
    across('title', title),
    { kind: 'head', cells: columns.map(column => ({ text: column.title, align: 'center', span: 1 })) },
    ...rows.map((row): Band => ({
      kind: 'body',
      cells: columns.map(({ key, align }) => ({ text: String(row[key]), align, span: 1 })),
    })),
  ]
  // Three texts over five columns: the spans 2, 1 and 2 put the hours under the third column and
  // the sum under the last two.
  const total = ['合计', formatHour(data.sumHours), sumLineOf(data)]
  return [
    [across('time', `价格生成时间：${data.genTime}`)],
    section('【配件信息】', ACC_COLUMNS, [data.accessory]),
    section(`【维修操作明细】（数量 > 0 共 ${data.rows.length} 项）`, DET_COLUMNS, data.rows),
    [
      {
        kind: 'total',
        cells: total.map((text, place) => ({ text, align: 'right', span: [2, 1, 2][place] })),
      },
    ],
  ]
}

/**
 * Lengths before the picture is scaled up. `row` and `gap` go into the measured height as well as
 * the drawing, so both follow a change made here.
 */
export const layout = { font: 13, formulaFont: 11, margin: 12, row: 34, gap: 6 }

/** Estimates a text's width before anything is drawn. */
const widthOf = (text: string, font = layout.font) =>
  sumBy(text.split(''), unit => (/[\u2e80-\u9fff\uff00-\uffef]/.test(unit) ? font : font * 0.56))

export function measureWorkHourTable(data: WorkHourTableData) {
  const { margin, row, gap, formulaFont } = layout
  const bands = blocksOf(data).flat()
  // Only these bands have one cell per column. The others span columns and would distort the
  // widths.
  const inColumns = bands.filter(({ kind }) => kind === 'head' || kind === 'body')
  // The widest text of a column counts, in either table. The heading "总工时数(h)" takes 4 × 13 + 3 ×
  // 7.28 = 73.84, so the fourth column is at least 74 + 24 + 4 = 102 wide.
  const widths = ACC_COLUMNS.map(
    (_, column) =>
      Math.ceil(Math.max(...inColumns.map(({ cells }) => widthOf(cells[column].text)))) + 2 * margin + 4,
  )
  // Adds the widths up to six edges, starting at 0: widths of 80 and 100 give 0, 80, 180. The last
  // edge is the table's width.
  const pos = widths.reduce((edges, width) => [...edges, edges.at(-1)! + width], [0])
  const twoLine = widthOf(sumLineOf(data), formulaFont) > widths[3] - 2 * margin
  const sumH = twoLine ? 2 * row : row
  // The total band has its own height, hence the - 1, and four blocks have three gaps between
  // them. Two operations make 9 bands: 8 × 34 + 18 = 290, plus 34 or 68 for the total.
  const tableH = (bands.length - 1) * row + 3 * gap + sumH
  return { widths, pos, tableW: pos[5], tableH, twoLine, sumH, formula: formulaOf(data) }
}
