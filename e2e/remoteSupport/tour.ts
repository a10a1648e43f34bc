import { collaborateList } from '@/api/serviceStation/remoteSupport'
import { tour } from '@e2e/tour/examples'
import { cast } from '@server/core/cast'

const firstRow = { orderNo: '', status: 1, rexperts: '', keyword: '', pageNum: 1, pageSize: 1 }

export default tour('/serviceStation/remoteSupport', cast.engineer, {
  expertDetail: { query: { id: 17_001 } },
  organizationExpertList: {
    async via(phone) {
      await phone.relaunch('/serviceStation/remoteSupport/deptTreeList')
      for (const department of ['重卡事业部', '技术支持部', '三电组']) await phone.tap(department)
    },
  },
  recordDetail: { query: async ask => ({ id: (await ask(collaborateList, firstRow)).list[0].id }) },
})
