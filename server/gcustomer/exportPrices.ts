import {
  isCif,
  priceLevels,
  type Prices,
  type QuotationQuery,
  type QuotedTruck,
} from '@/api/gcustomer/vehicleQuotation'
import { formatAmount, plus, times } from '@/utils/money'
import { collection } from '@server/core/database'
import { developmentRoute } from '@server/core/development'
import { truckModels } from '@server/marketing/dictionaries'

interface ExportPrice extends QuotedTruck {
  vehicleModelName: string
  /** The business unit's price on board, in US dollars. Null if none has been set. */
  price: number | null
  departurePorts: string[]
  /** Freight and insurance by the port of destination. */
  freight: Record<string, number | null>
}

const markets: [
  companyId: number,
  companyName: string,
  salesRegion: string,
  freight: ExportPrice['freight'],
][] = [
  [1, 'Korvel亚太子公司', '东南亚', { 林查班港: 2400, 雅加达港: 2900, 海防港: null }],
  [1, 'Korvel亚太子公司', '中亚', { 阿拉木图陆港: 5200 }],
  [2, 'Korvel中东非洲子公司', '中东', { 吉达港: 4600, 达曼港: 4300 }],
  [2, 'Korvel中东非洲子公司', '南部非洲', { 德班港: 5800 }],
]

const trucks: [productCategory: string, price: number | null, departurePorts: string[]][] = [
  ['牵引车', 86_000, ['上海港', '宁波港']],
  ['牵引车', 104_000, ['上海港']],
  ['牵引车', 72_500, ['广州港', '宁波港']],
  ['自卸车', 91_000, ['天津港', '上海港']],
  ['搅拌车', 88_000, ['广州港']],
  ['牵引车', null, ['上海港']],
]

export const exportPrices = collection<ExportPrice>('exportPrices', () =>
  markets.flatMap(([companyId, companyName, salesRegion, freight], market) =>
    trucks.map(([productCategory, price, departurePorts], truck) => ({
      companyId,
      companyName,
      salesRegion,
      productCategory,
      hostCode: `${truckModels[truck].modelCode}-E${market + 1}`,
      vehicleModelName: truckModels[truck].modelName,
      price: price && price + market * 1500,
      departurePorts,
      freight,
    })),
  ),
)

/** The entry of the price list for a truck in a sales region. */
export const entryFor = (truck: QuotedTruck) =>
  exportPrices.find(one =>
    (['companyId', 'salesRegion', 'productCategory', 'hostCode'] as const).every(
      key => String(one[key]) === String(truck[key]),
    ),
  )

/** The part of the business unit's price that each level adds. */
const margin = 0.03

/** The present prices for a query. Undefined if one is missing. */
export function pricesFor(query: QuotationQuery): Prices | undefined {
  const entry = entryFor(query)
  if (!entry?.price || !entry.departurePorts.includes(query.departurePort)) return
  const freight = new Map(Object.entries(entry.freight)).get(query.destinationPort ?? '')
  if (isCif(query.tradeType) && !freight) return
  const dollars = (amount: number) => `USD ${formatAmount(amount, 0)}`
  return Object.fromEntries(
    Object.keys(priceLevels).flatMap((level, nth) => {
      const onBoard = times(entry.price, 1 + nth * margin)
      return [
        [`${level}FobDapPrice`, dollars(onBoard)],
        [`${level}CifPrice`, freight ? dollars(plus(onBoard, freight)) : ''],
      ]
    }),
  )
}

/** Plays the pricing department, which changes all prices by `percent`. */
developmentRoute(
  'exportPrices',
  http => {
    const factor = 1 + (Number(http.req.query('percent')) || 0) / 100
    for (const { id, price } of exportPrices.all())
      exportPrices.update(id, { price: price && times(price, factor) })
    return http.body('')
  },
  'post',
)
