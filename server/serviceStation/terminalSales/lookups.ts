import { serviceStaff } from '@/api/audience'
import { getSelfBorrowOrders } from '@/api/serviceStation/borrowOrder'
import * as api from '@/api/serviceStation/terminalSales'
import { finds } from '@server/core/lists'
import { refuseUnless } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { stations } from '@server/stations/stations'
import { availableFrom, borrowOrders, figuresOf, holdingsOf, type Holding } from '../borrowOrder'
import { knownCustomer, ourCustomers, priceShareOf } from '../customers'
import { toYuan } from '../cents'
import { materials } from '../catalogue'
import { storehouses } from '../stock'

serve(api.getTerminalSellCustomerCodeByUserInfo, serviceStaff, (info, { org }) => {
  const papers =
    info.orgType === 'ENTERPRISE' ? { taxNo: info.businessLicenseNo } : { idNo: info.personIdCard }
  return knownCustomer(org.id, { ...papers, customerName: info.personName, phone: info.telephone })?.crmNo
})

serve(api.getRigthsDetailByCrmNo, serviceStaff, ({ crmNo }, call) => ({
  discount: ourCustomers(call)
    .all(one => one.crmNo === crmNo)
    .map(priceShareOf)
    .at(0),
}))

// The distance is guessed from how much of the station's region the address names.
serve(api.getStorehouseByAddress, serviceStaff, ({ address }, { org }) => {
  refuseUnless(address.trim(), '请先填写收货地址')
  const { districtName, cityName, provinceName } = stations.get(org.id) ?? {}
  const level = [districtName, cityName, provinceName].findIndex(name => name && address.includes(name))
  const metres = [3200, 18_000, 120_000][level] ?? 600_000
  return storehouses
    .where('orgId', org.id)
    .map(({ id, name }, place) => ({ id, name, district: metres + place * 400 }))
})

/**
 * Whether a lent part can still be chosen. Pieces in an unpaid sale count as left, since that sale's form shows them.
 */
function isLeft(holding: Holding) {
  const { available, occupied } = figuresOf(holding)
  return available + occupied > 0
}

/** The caller's borrow orders, whose parts he can choose in a sale or a check of a truck. */
serve(getSelfBorrowOrders, serviceStaff, ({ inputInfo }, { member }) =>
  borrowOrders
    .where('memberId', member.id)
    .filter(order => holdingsOf([order]).some(isLeft))
    .map(order => ({
      id: order.id,
      borrowNo: order.orderNo,
      supplierStorehouseId: order.storeId,
      materialStorehouseInfos: order.lines.map(({ materialId, cents }) => {
        const { materialNo, materialName, unit: inventoryUnit } = materials.get(materialId)!
        const supplierPaperInventory = availableFrom([order], materialId)
        return { materialNo, materialName, inventoryUnit, supplierPaperInventory, sellPrice: toYuan(cents) }
      }),
    }))
    .filter(({ borrowNo, materialStorehouseInfos: parts }) =>
      finds(inputInfo, borrowNo, ...parts.flatMap(part => [part.materialNo, part.materialName])),
    ),
)
