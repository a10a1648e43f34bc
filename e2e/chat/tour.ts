import { cast } from '@e2e/support'
import { tour } from '@e2e/tour/examples'

const query = { conversationID: `C2C${cast.provinceManager.memberId}` }

export default tour('/pages', cast.salesperson, {
  index: {
    as: cast.stationManager,
    // Must-read notices would lie over the workbench.
    query: (_ask, backend) => backend.rule({ path: 'contents/targetDetail', status: 500 }).then(() => ({})),
  },
  'TUI-Chat/chat': { query },
  'TUI-Conversation/info-setting/setting': { query },
})
