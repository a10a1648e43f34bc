import { cast } from '@e2e/support'
import { tour } from '@e2e/tour/examples'

const query = { conversationID: `C2C${cast.provinceManager.memberId}` }

export default tour('/pages', cast.salesperson, {
  'TUI-Chat/chat': { query },
  'TUI-Conversation/info-setting/setting': { query },
})
