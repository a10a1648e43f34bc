/*
 * Builds the sample sales from two sources: the intention orders that name a sale, and the
 * `demoSales` table, which is applied to each demo station. Both paths reduce their source to a
 * `Given` and let `demoSale` fill in the rest, so the two kinds have the same shape. Sale ids are
 * computed from the place in the table, and `demoPayWayOf` relies on this to find a sale's entry
 * again.
 */
import { invoiceFlags } from '@/api/serviceStation/customer'
import { intentionStatuses } from '@/api/serviceStation/intention'
import { payWays } from '@/api/serviceStation/payment'
import { audit, requirement, saleStatus } from '@/api/serviceStation/terminalSales'
import { at, cast } from '@server/core/cast'
import { demoPhoto } from '@server/core/files'
import { orderNumber } from '@server/core/orderNumbers'
import { stations } from '@server/stations/stations'
import { demoCustomer, keepCustomer } from '../customers'
import { intentions } from '../intentions'
import { demoStations } from '../serviceOrder/cast'
import { materials } from '../catalogue'
import { mainStoreOf, stock } from '../stock'
import { demoTime } from '../demoTime'
import { demoSaleId, demoSales, type DemoSale, type DemoSaleName } from './cast'
import type { Sale } from './kinds'

/**
 * What differs between the two sources. The remaining fields are derived from the customer, the
 * station and the discount.
 */
type Given = Pick<Sale, 'orgId' | 'orderNo' | 'status' | 'createTime' | 'lines' | 'auditStatus'> & {
  id: number
}

function demoSale(
  given: Given,
  customer: ReturnType<typeof keepCustomer>,
  discount = 1,
  intentionOrderId?: number,
) {
  const station = stations.get(given.orgId)!
  const day = given.createTime.slice(0, 10)
  const contactMan = customer.orgType === 'INDIVIDUAL' ? customer.customerName : '赵建国'
  // Pictures follow from the other values: a discount below 0.95 brings a justification, so 0.88
  // has one and 0.95 has none, and a signed sale has a receipt. An invoice is wanted if the
  // customer has an identity or tax number.
  return {
    ...given,
    memberId: at(cast.stationManager, station).memberId,
    discount,
    attachments: discount < 0.95 ? [demoPhoto('折扣申请说明')] : [],
    customer,
    signImages: given.status === saleStatus.signed ? [demoPhoto('签收单')] : [],
    terms: {
      requirementType: requirement.parts,
      payCondition: 'SPOT_PAYMENT',
      repaymentDate: `${day} 23:59:59`,
      orderClassification: 'SHUTDOWN',
      expectReceiveDate: day,
      contractNo: '',
      contractUrlList: [],
      contactMan,
      contactPhone: customer.phone,
      receiver: contactMan,
      receiverPhone: customer.phone,
      province: station.provinceCode,
      city: station.cityCode,
      district: station.districtCode,
      fullAddress: station.provinceName + station.cityName + station.districtName,
      address: '物流园路12号3号库',
      crmNo: customer.crmNo,
      invoiceFlag: customer.idNo || customer.taxNo ? invoiceFlags.wanted : invoiceFlags.unwanted,
      toStorehouseId: mainStoreOf(given.orgId),
      personalBorrowFlag: false,
      borrowIds: [],
      accidentCarVin: '',
      remark: '',
      intentionOrderId,
    },
  } satisfies Sale
}

const salesOfIntentions = () =>
  intentions
    .all(one => Boolean(one.terminalSellOrderId))
    .map(({ id, orgId, lines, status, userName, userPhone, ...order }) => {
      // An order in approval needs a matching sale: its audit is waiting and its discount is 0.8,
      // which also gives it a justifying picture.
      const isInApproval = status === intentionStatuses.inApproval
      const customer = keepCustomer(orgId, {
        orgType: 'INDIVIDUAL',
        customerName: userName,
        phone: userPhone,
        idNo: `33010619800101${userPhone.slice(-4)}`,
        taxNo: '',
      })
      // The assertions hold as long as an intention order that has a sale id also has the sale's
      // number and status.
      const given = {
        id: order.terminalSellOrderId!,
        orgId,
        lines,
        orderNo: order.terminalSellOrderNo!,
        status: order.terminalSellOrderStatus!,
        createTime: order.submitTime,
        auditStatus: isInApproval ? audit.waiting : undefined,
      }
      return demoSale(given, customer, isInApproval ? 0.8 : 1, id)
    })

const salesOfStation = (orgId: number) => {
  // At least one row must match, since the places below are taken modulo the length of this list.
  const wellStocked = stock.all(
    row =>
      row.storeId === mainStoreOf(orgId) && row.materialId > 16 && row.materialId <= 48 && row.quantity >= 8,
  )
  return Object.entries<DemoSale>(demoSales).map(
    ([name, { status, customer, auditStatus, discount }], index, all) => {
      // The table runs from oldest to newest, so with 15 entries the first passes 14 and the last
      // passes 0.
      const createTime = demoTime(all.length - 1 - index)
      // Two lines per sale, of 2 pieces and 1 piece. With 10 rows, the sale at index 7 takes
      // places 7 and 2, as 12 wraps round. A list of one or five rows would give both lines the
      // same part.
      const lines = [index, index + 5].map((place, position) => {
        const { id: materialId, cents } = materials.get(wellStocked[place % wellStocked.length].materialId)!
        return { materialId, cents, quantity: 2 - position }
      })
      // The entry at index 5 gets 805 at the first station and 855 at the second, so a station has
      // room for 50 entries before ids clash.
      const id = demoSaleId(name as DemoSaleName, orgId)
      const given = {
        id,
        orgId,
        orderNo: orderNumber('XS', createTime),
        status,
        auditStatus,
        createTime,
        lines,
      }
      return demoSale(given, demoCustomer(orgId, customer), discount)
    },
  )
}

export const allDemoSales = () => [...salesOfIntentions(), ...demoStations.flatMap(salesOfStation)]

/** The pay way of a demo sale. Those of intention orders are paid by code. */
export function demoPayWayOf({ id, orgId }: { id: number; orgId: number }) {
  const found = Object.entries<DemoSale>(demoSales).find(
    ([name]) => demoSaleId(name as DemoSaleName, orgId) === id,
  )
  // Table entries without a pay way also end up here, such as the voided and the saved ones.
  return found?.[1].payWay ?? payWays.byCode
}
