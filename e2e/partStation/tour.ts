import { materialShopOrderList } from '@/api/serviceStation/partStation'
import type { Ask } from '@e2e/support'
import { tour } from '@e2e/tour/examples'
import { cast } from '@server/core/cast'

const query = {
  statusList: ['150'],
  subBusiTypeList: [],
  orderNo: '',
  outInFlag: '1',
  pageNum: 1,
  pageSize: 1,
}
const stored = async (ask: Ask) => ({ partOrderDetail: (await ask(materialShopOrderList, query)).list[0] })

export default tour('/serviceStation/partStation', cast.stationManager, {
  detail: { stored },
  createOrder: { stored },
})
