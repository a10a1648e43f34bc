import { collaborateList } from '@/api/serviceStation/remoteSupport'
import { tour } from '@e2e/tour/examples'
import { cast } from '@server/core/cast'

const firstRow = { orderNo: '', status: 1, rexperts: '', keyword: '', pageNum: 1, pageSize: 1 }

export default tour('/serviceStation/remoteSupport', cast.engineer, {
  expertDetail: { query: { id: 17_001 } },
  recordDetail: { query: async ask => ({ id: (await ask(collaborateList, firstRow)).list[0].id }) },
})
