import { tour } from '@e2e/tour/examples'
import { cast } from '@server/core/cast'
import { demoCheckCode } from '@server/serviceStation/checkOrder/cast'

export default tour('/serviceStation/newCheckOrder', cast.serviceAdvisor, {
  factoryIndex: { as: cast.headquarters },
  outDetail: {
    as: cast.headquarters,
    query: { id: demoCheckCode('outboundRejected'), isButton: '0', isSubmitShow: '1' },
  },
  preDetail: { query: { id: demoCheckCode('charging'), isButton: '1', isSubmitShow: '1' } },
})
