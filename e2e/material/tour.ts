import { getMaterialDetailByCode } from '@/api/digitalMarketing/material'
import { cast } from '@e2e/support'
import { tour } from '@e2e/tour/examples'

export default tour('/digitalMarketing/material', cast.salesperson, {
  detail: { query: { code: 'M3' } },
  share: { query: { code: 'M1' } },
  shareDetail: { query: { code: 'T201' } },
  newShareList: { query: { subId: 4 } },
  pdfPreview: {
    query: async ask => ({
      pdfUrl: btoa((await ask(getMaterialDetailByCode, { materialCode: 'M5' })).fileUrl!),
    }),
  },
})
