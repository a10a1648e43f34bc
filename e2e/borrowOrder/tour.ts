import { tour } from '@e2e/tour/examples'
import { cast } from '@server/core/cast'
import { demoBorrowId } from '@server/serviceStation/borrowOrder/cast'

export default tour('/serviceStation/borrowOrder', cast.serviceAdvisor, {
  create: { query: { id: demoBorrowId('draft') } },
  detail: { query: { id: demoBorrowId('lent') } },
  materialBorrowItems: {
    query: { materialNo: 'KV100214', materialName: '前制动片 A型', supplierWarehouseName: '北岭中心库' },
  },
  returnDetail: { query: { id: 11 } },
  returnEdit: { query: { borrowId: demoBorrowId('lent') } },
})
