/*
 * Builds the demo borrow orders and the returns made on them, the same set for each demo borrower.
 * Names, ages and quantities come from the table in `cast`, and the ids from `demoBorrowId`, so a
 * return finds its order without a lookup. Times are counted back from the clock, which keeps the
 * orders as old as the table says.
 */
import { orderStatus, returnTypes, type OrderStatus } from '@/api/serviceStation/borrowOrder'
import { timeAgo } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { demoPhoto } from '@server/core/files'
import { orderNumber } from '@server/core/orderNumbers'
import { stations } from '@server/stations/stations'
import { materials } from '../catalogue'
import { centralStoreId } from '../stock'
import { demoBorrowers, demoBorrowId, demoBorrowings, type DemoBorrowing } from './cast'
import type { BorrowOrder, ReturnOrder } from './kinds'

const { draft, inApproval, lent, settled } = orderStatus

export const demoBorrowOrders = () =>
  demoBorrowers.flatMap((borrower, place) =>
    Object.entries(demoBorrowings).map(([name, [status, days, parts]]): Stored<BorrowOrder> => {
      const { memberId, orgId, phone } = borrower
      const { provinceName, cityName, districtName, address } = stations.get(orgId)!
      const createTime = timeAgo(days, 'day')
      // The `lent` order grows with the borrower's place: part 2 is lent 4 times to the first and
      // 5 times to the second. Status codes are compared as numbers, so an order has a delivery
      // time from `lent` upwards. The address keeps what follows the district's name, so the
      // station's address must contain that name.
      return {
        id: demoBorrowId(name as DemoBorrowing, borrower),
        orderNo: orderNumber('JJ', createTime),
        memberId,
        orgId,
        status: orderStatus[status],
        storeId: centralStoreId,
        contactPhone: phone,
        province: provinceName,
        city: cityName,
        district: districtName,
        address: address.split(districtName)[1],
        remark: ['服务车常备件补充', '车队集中保养备件', '外出救援备件'][days % 3],
        createTime,
        submitTime: status === 'draft' ? undefined : createTime,
        deliverTime: orderStatus[status] >= lent ? createTime : undefined,
        lines: Object.entries(parts).map(([id, quantity]) => ({
          materialId: Number(id),
          quantity: name === 'lent' ? quantity + place : quantity,
          cents: materials.get(id)!.cents,
        })),
      }
    }),
  )

/**
 * The last number is the quantity. A row must name a part of its order and stay within what was
 * lent: the first returns both pieces of part 9, which is why that order is settled.
 */
const returns: [
  DemoBorrowing,
  type: number,
  status: OrderStatus,
  days: number,
  materialId: number,
  number,
][] = [
  ['settled', returnTypes.givenBack, settled, 45, 9, 2],
  ['overdue', returnTypes.lost, settled, 20, 4, 1],
  ['lent', returnTypes.givenBack, settled, 2, 3, 2],
  ['lent', returnTypes.givenBack, inApproval, 1, 2, 1],
  ['overdue', returnTypes.givenBack, draft, 0, 6, 1],
]

export const demoReturnOrders = () =>
  demoBorrowers.flatMap((borrower, place) =>
    returns.map(([name, type, status, days, materialId, quantity], index): Stored<ReturnOrder> => {
      const { memberId, orgId } = borrower
      const createTime = timeAgo(days, 'day')
      const isLost = type === returnTypes.lost
      // Proof is attached to lost parts only, once for the whole return and once for its line.
      const proof = (text: string) =>
        isLost ? [{ attachCode: 'attachment', attachUrlList: [demoPhoto(text)] }] : []
      // Ids run from 10 for the first borrower and from 20 for the second, which leaves room for
      // ten returns each.
      return {
        id: 10 * (place + 1) + index,
        orderNo: orderNumber('HX', createTime),
        memberId,
        orgId,
        borrowId: demoBorrowId(name, borrower),
        type,
        status,
        remark: isLost ? '运输途中外壳破损' : '维修未使用，原包装退回',
        createTime,
        submitTime: status === draft ? undefined : createTime,
        settleTime: status === settled ? createTime : undefined,
        attachments: proof('OA报告'),
        lines: [{ materialId, quantity, attachments: proof('破损照片') }],
      }
    }),
  )
