import { listBackCompanyInspection } from '@/api/marketing/returnToCompanyInspection'
import { cast, type Ask } from '@e2e/support'
import { tour } from '@e2e/tour/examples'

const at = (status: string) => async (ask: Ask) => {
  const { list } = await ask(listBackCompanyInspection, {
    inspectionNo: '',
    type: 1,
    pageNum: 1,
    pageSize: 10,
  })
  return { id: list.find(one => one.status === status)!.id }
}

export default tour('/marketing/crm/returnToCompanyInspection', cast.salesperson, {
  'applicationForm/index': { query: at('100') },
  'applicationForm/applicationDetail': { query: at('400') },
  'applicationForm/feedback': { query: at('400') },
})
