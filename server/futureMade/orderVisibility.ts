import dayjs from 'dayjs'
import * as api from '@/api/futureMade/orderVisibility'
import { deliveryStaff } from '@/api/marketing/deliveryOperation'
import { keyParts, type KeyPart } from '@/api/marketing/scanVerification'
import { timeText } from '@server/core/clock'
import { dmsDictionaries } from '@server/core/dictionaries'
import { finds, pageOf } from '@server/core/lists'
import { visible } from '@server/core/records'
import { isIn, serve, type Call } from '@server/core/serve'
import { newestFirst, responsibleNameOf } from '@server/marketing/contracts/contracts'
import type { SaleOrder } from '@server/marketing/contracts/kinds'
import { contractOf, readsContractOf, saleOrders, standardOptions } from '@server/marketing/contracts/orders'
import { sealerOf } from '@server/marketing/contracts/receipts'
import { keyPartsOf } from '@server/marketing/delivery/keyParts'
import { deliveryOf } from '@server/marketing/delivery/records'
import { holdTextOf } from '@server/marketing/delivery/releases'

dmsDictionaries.add({ orderVisualizationStatus: { 1: '待匹配', 2: '待发货', 3: '待签收', 4: '已完成' } })

/** The status of an order. An order is matched with a truck once the truck is built. */
const statusOf = ({ producedAt, status }: SaleOrder) => (producedAt ? status : '待匹配')

function followedOrders(call: Call) {
  const seesAll = isIn(deliveryStaff, call)
  return visible(saleOrders, '订单', order => seesAll || readsContractOf(order, call))(call)
}

serve(api.getVisualizationList, api.orderFollowers, ({ status, orderNo: keyword, ...page }, call) => {
  const wanted = dmsDictionaries.textOf('orderVisualizationStatus', status)
  const found = followedOrders(call).all(
    one => (!status || statusOf(one) === wanted) && finds(keyword, one.orderNo),
  )
  return pageOf(newestFirst(found), page, order => {
    const { id, orderNo, vin, createTime } = order
    const { contractNumber, buyer } = contractOf(order)
    return { id, orderNo, vin, contractNo: contractNumber, customerName: buyer, commitTime: createTime }
  })
})

const daysAfter = (time: string | undefined, days: number) => time && timeText(dayjs(time).add(days, 'day'))

serve(api.getVisualizationDetail, api.orderFollowers, ({ id }, call) => {
  const order = followedOrders(call).need(id)
  const { orderNo, vin, modelName, modelCode, createTime, producedAt, shippedAt, signedAt } = order
  const contract = contractOf(order)
  const { deliverPerson, sign } = deliveryOf(vin) ?? {}
  return {
    basicInfo: {
      orderNo,
      orderStatusName: holdTextOf(order) ?? statusOf(order),
      vin,
      productName: modelName,
      productCode: modelCode,
      contractNo: contract.contractNumber,
      processName: shippedAt ? '整车交付阶段' : vin ? '生产制造阶段' : '合同订单阶段',
      contractSignTime: contract.signDate,
      orderGenerateTime: createTime,
      salesManager: responsibleNameOf(contract),
      planDepartTime: daysAfter(producedAt, 10),
      actualDepartTime: shippedAt,
      actualArriveTime: sign?.signTime,
      signTime: signedAt,
      deliverPerson,
      signaturePerson: sealerOf(vin),
    },
    criticalParts: Object.entries(keyPartsOf(vin)?.codes ?? {}).map(([part, code]) => ({
      partName: keyParts[part as KeyPart],
      factoryName: 'Korvel',
      model: modelCode,
      serialNumber: code!,
    })),
    characterInfo: Object.entries(standardOptions).map(([name, characterName]) => ({ name, characterName })),
    produceProcess: vin
      ? {
          planProduceTime: daysAfter(createTime, 12),
          actualUpTime: daysAfter(producedAt, -4),
          actualOfflineTime: daysAfter(producedAt, -1),
          actualInTime: producedAt,
          qualityInspector: producedAt && '孟庆山',
        }
      : undefined,
  }
})
