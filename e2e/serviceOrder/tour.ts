import { searchWorkOrderList } from '@/api/serviceStation/antiFake'
import { cast } from '@e2e/support'
import { tour } from '@e2e/tour/examples'
import { demoOrderId } from '@server/serviceStation/serviceOrder/cast'

const unpaid = { id: demoOrderId('unpaid') }

export const orders = tour('/serviceStation/serviceOrder', cast.engineer, {
  costList: { query: { id: demoOrderId('completed') } },
  factoryDetail: { as: cast.headquarters, query: unpaid },
  franchiseDetail: { query: unpaid },
  newRescueImg: { query: { id: demoOrderId('maintenance'), urlType: 'IN_MAINTENANCE' } },
  rescue: { query: { id: demoOrderId('rescueWaits'), optType: 1, urlType: 'OUT_REPAIR' } },
  rescueImg: { query: { id: demoOrderId('rescueRepairs'), urlType: 'OUT_REPAIR' } },
  truckInfo: { query: { truckVin: 'LKVTR6E40T1007100' } },
})

export const applications = tour('/serviceStation/serviceApply', cast.engineer, {
  detail: { query: { applyOrderId: 4, workOrderId: unpaid.id, orderType: 703, isEdit: 0 } },
})

export const accidents = tour('/serviceStation/accidentCarManage', cast.engineer, {
  detail: { query: { id: 4 } },
  edit: { query: { id: 4 } },
})

export const replacements = tour('/serviceStation/maintenanceReplacement', cast.engineer, {
  detail: {
    async stored(ask) {
      const { list } = await ask(searchWorkOrderList, {
        orderNo: '',
        status: '5',
        type: '0',
        pageNum: 1,
        pageSize: 1,
      })
      return { serviceOrderItem: list[0] }
    },
  },
  scanCode: { query: { ...unpaid, workOrderId: 'WO202612140001' } },
})

export const map = tour('/static/html', cast.engineer, {
  resourceMap: { query: { query: '120.21,30.25,120.15,30.28' } },
})
