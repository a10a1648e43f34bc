import { cast } from '@e2e/support'
import { tour } from '@e2e/tour/examples'

export default tour('/pages/my', cast.serviceAdvisor, {
  selfInfoDetail: { query: { title: '账号信息', val: 'info1' } },
})
