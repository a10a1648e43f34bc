import { cast } from '@e2e/support'
import { tour } from '@e2e/tour/examples'

export default tour('/digitalMarketing', cast.salesperson, {
  'search/index': { query: { key: 'pending' } },
  'me/scan': {
    query: async (_, backend) => ({
      qrId: new URL((await backend.open('screen')).url()).searchParams.get('qrId')!,
    }),
  },
})
