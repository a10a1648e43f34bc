import { getFeedBackList } from '@/api/svcdesk/feedback'
import { cast } from '@e2e/support'
import { tour } from '@e2e/tour/examples'

export default tour('/serviceStation/myFeedback', cast.serviceAdvisor, {
  detail: {
    query: async ask => ({
      id: (await ask(getFeedBackList, { status: '', pageNum: 1, pageSize: 1 })).list![0].id,
    }),
  },
})
