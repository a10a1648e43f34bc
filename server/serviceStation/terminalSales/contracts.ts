/*
 * Keeps the parts contracts of the demo stations and answers the sale form's questions about them.
 * A contract stores what was agreed, not what remains: the remainder is worked out from the valid
 * sales that name the contract whenever it is needed. The handlers reach contracts through
 * `ourContracts`, so a station works with its own, and `answerOf` joins the buyer and the
 * station's region at the time of the answer. Prices are kept in cents and leave as yuan.
 */
import dayjs from 'dayjs'
import { sumBy } from 'es-toolkit'
import { serviceStaff } from '@/api/audience'
import * as api from '@/api/serviceStation/terminalSales'
import { now } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import { demoPhoto } from '@server/core/files'
import { finds, pageOf } from '@server/core/lists'
import { orderNumber } from '@server/core/orderNumbers'
import { visible } from '@server/core/records'
import { serve } from '@server/core/serve'
import { stations } from '@server/stations/stations'
import { customerWith, demoCustomer, type DemoCustomer } from '../customers'
import { toYuan } from '../cents'
import { demoStations } from '../serviceOrder/cast'
import { materials } from '../catalogue'
import { soldQuantityOf, validSales } from './sales'

interface Contract extends Pick<api.SaleTerms, 'requirementType'> {
  orgId: number
  contractNo: string
  crmNo: string
  /**
   * A percentage of the list price that is still paid: 90 turns 2000 cents into 1800.
   */
  discountRate: number
  payDate: string
  /** The prices already include the discount. */
  items: { materialId: number; quantity: number; cents: number }[]
}

/**
 * The quantities map a material id to the agreed number of pieces. The empty map gives a contract
 * that is listed but offers no parts.
 */
const examples: [
  type: Contract['requirementType'],
  DemoCustomer,
  rate: number,
  quantities: Record<number, number>,
][] = [
  [api.requirement.contract, 'regular', 90, { 1: 3, 3: 10, 7: 6 }],
  [api.requirement.contract, 'fleet', 85, {}],
  [api.requirement.accident, 'fleet', 92, { 8: 2, 5: 2, 3: 4 }],
]

export const contracts = collection<Contract>('partsContracts', () =>
  demoStations.flatMap(orgId =>
    examples.map(([requirementType, customer, discountRate, quantities]) => ({
      orgId,
      contractNo: orderNumber('PJHT', dayjs(now()).subtract(40, 'day')),
      requirementType,
      crmNo: demoCustomer(orgId, customer).crmNo,
      discountRate,
      payDate: dayjs(now()).add(2, 'month').format('YYYY-MM-DD'),
      items: Object.entries(quantities).map(([id, quantity]) => ({
        materialId: Number(id),
        quantity,
        cents: Math.round((materials.get(id)!.cents * discountRate) / 100),
      })),
    })),
  ),
)
export const ourContracts = visible(contracts, '合同', (contract, { org }) => contract.orgId === org.id)

/** How many of a part the contract still gives. The sale `exceptId` doesn't count. */
export function executableOf({ id, items }: Stored<Contract>, materialId: number, exceptId?: number) {
  // `exceptId` is for a sale that is being edited: its own pieces must not use up the quantity it
  // may choose from.
  const sold = validSales(sale => sale.terms.contractId === id && sale.id !== exceptId)
    .flatMap(sale => sale.lines)
    .filter(line => line.fromContract && line.materialId === materialId)
  const agreed = items.filter(item => item.materialId === materialId)
  // With 10 pieces agreed and 4 counted as sold by other sales, 6 are left. A part that the
  // contract doesn't name has an agreed sum of 0.
  return sumBy(agreed, item => item.quantity) - sumBy(sold, soldQuantityOf)
}

function answerOf({
  id,
  orgId,
  contractNo,
  crmNo,
  discountRate,
  payDate,
}: Stored<Contract>): api.PartsContract {
  const { customerName, phone, taxNo } = customerWith(crmNo)
  const { provinceCode, cityCode, districtCode, provinceName, cityName, districtName } = stations.get(orgId)!
  const scan = (text: string) => [{ attachUrlList: [demoPhoto(text)] }]
  return {
    id,
    contractNo,
    crmNo,
    discountRate,
    buyerName: customerName,
    buyerPhone: phone,
    buyerTaxNo: taxNo,
    busiAttachDTOList: scan('配件销售合同'),
    sealAttachDTOList: scan('盖章页'),
    terms: [
      {
        payDate,
        consignee: '钱卫东',
        consigneePhone: '13705710022',
        province: provinceCode,
        city: cityCode,
        district: districtCode,
        provinceName,
        cityName,
        districtName,
        address: '货运大道208号车队调度室',
      },
    ],
  }
}

serve(
  api.qryUsableContractList,
  serviceStaff,
  ({ requirementType, contractNo, buyerName, ...page }, call) => {
    // Without a buyer name, the contract number's text is also sought in customer names, so one
    // search box serves both. An empty buyer name doesn't fall back, because `??` replaces just
    // null and undefined.
    const found = ourContracts(call).all(
      one =>
        one.requirementType === requirementType &&
        (finds(contractNo, one.contractNo) ||
          finds(buyerName ?? contractNo, customerWith(one.crmNo).customerName)),
    )
    return pageOf(found, page, answerOf)
  },
)
serve(api.qryContractDetail, serviceStaff, ({ id }, call) => answerOf(ourContracts(call).need(id)))

serve(api.qryAvailableContractItems, serviceStaff, ({ contractId, orderId }, call) => {
  const contract = ourContracts(call).need(contractId)
  const items = contract.items.map(({ materialId, cents }) => {
    const { materialNo, materialName, unit } = materials.get(materialId)!
    const executableQuantity = executableOf(contract, materialId, orderId)
    // The material id doubles as the item id. Rows stay distinct because the seeded items come
    // from a map keyed by material id.
    return {
      itemId: materialId,
      materialId,
      materialNo,
      materialName,
      unit,
      discountPrice: toYuan(cents),
      executableQuantity,
    }
  })
  // Parts that are used up are left out, except that an edited sale still sees those it took
  // itself.
  return { data: items.filter(item => item.executableQuantity > 0) }
})
