import { cast } from '@e2e/support'
import { tour } from '@e2e/tour/examples'

export default tour('/pages/login', cast.serviceAdvisor, {
  feishu: { query: { app_code: 'shop' }, leaves: true },
})
