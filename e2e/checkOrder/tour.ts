import { tour } from '@e2e/tour/examples'
import { cast } from '@server/core/cast'
import { demoCheckCode } from '@server/serviceStation/checkOrder/cast'

export default tour('/serviceStation/checkOrder', cast.serviceAdvisor, {
  detail: { query: { taskCode: demoCheckCode('charging'), ifEdit: 1 } },
})
