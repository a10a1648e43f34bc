import { shallowRef } from 'vue'
import { getAiTocen } from '@/api/common'
import type { OrgCategory } from '@/api/login'
import { messageOf, type ServerError } from '@/api/operation'
import { AGENT_URL, ASSISTANT_SSO_CLIENT } from '@/config'
import { toast } from '@/runtime/feedback'
import { assistantRoot } from '@/services/assistantSite'
import { getSsoCode } from '@/services/ssoCode'
import { useUserStore } from '@/store/modules/user'
import { latest } from '@/utils/latest'
import { console_tag } from '@/utils/logger'

/** The company's own agent, which brings its own title bar. */
export const salesAssistant = 'Ferroai助手'

/** The server's code for a user who may no longer sign in. */
const signInRefused = 101012

export interface WebPage {
  title?: string
  /** The text that shows until the address is known. */
  loading: string
  address?: string
  /** Runs when the page is closed. */
  closed?: () => void
}

/** A code that signs the user in to the sales assistant. It can be used once. */
async function assistantCode() {
  const answer = await getSsoCode(ASSISTANT_SSO_CLIENT).catch((error: ServerError) => {
    if (error.hasSignedOut) throw error
    if (error.refused) throw withoutCode(error)
    console_tag(`获取登录凭证失败：${messageOf(error)}`)
    if (error.code === signInRefused) void useUserStore().QUIT_LOGIN()
    throw { message: `提示：${messageOf(error, '网络超时')}` }
  })
  const ssoCode = answer?.ssoCode
  if (!ssoCode) throw withoutCode({ code: 200 })
  return ssoCode
}

function withoutCode({ code, message = '' }: Pick<ServerError, 'code' | 'message'>) {
  console_tag(`获取SSO码异常，res: ${code} ${message}`)
  return { message: `获取SSO码异常提示：${message}` }
}

/** The address of the sales assistant, after its cookies have been set. Without a session, its page tells so itself. */
async function assistantAddress() {
  const [code, { exchangeSession }] = await Promise.all([
    assistantCode(),
    import('@/features/recorder/session'),
  ])
  await exchangeSession(code).catch(error => console_tag(`[HB-SES] ${messageOf(error)}`))
  return `${assistantRoot()}?host=uniapp`
}

async function deviceAddress() {
  const address = (code: string) =>
    `${assistantRoot()}?host=uniapp&ssoCode=${encodeURIComponent(code)}&jumpUrl=/visit/device`
  const code = await assistantCode()
  console_tag(`[myDevice] h5Url: ${address('')}`)
  return address(code)
}

async function agentAddress({ aiAgentId }: OrgCategory) {
  const { data } = await getAiTocen()
  const query = new URLSearchParams({ accessToken: data.token, agentId: aiAgentId!, type: 'third' })
  return `${AGENT_URL}/client/login/?${query}`
}

/** The web page over the home page: an AI agent, or the user's recorder. */
export function useWebPages() {
  const webPage = shallowRef<WebPage>()
  const takeLatest = latest()

  function close() {
    const { closed } = webPage.value ?? {}
    webPage.value = undefined
    closed?.()
  }

  async function show(page: WebPage, asked: Promise<string>, failure = '') {
    webPage.value = page
    try {
      await takeLatest(asked, address => webPage.value === page && (webPage.value = { ...page, address }))
    } catch (error) {
      if (webPage.value !== page) return // the page is closed
      close()
      toast(messageOf(error, failure))
    }
  }

  return {
    webPage,
    close,
    onAiTap(agent: OrgCategory, closed: () => void) {
      const { aiAgentName = '', aiAgentId } = agent
      console_tag(`[AI] 选择助手: aiAgentName=${aiAgentName} aiAgentId=${aiAgentId}`)
      const page = { loading: '加载AI助手中...', closed }
      if (aiAgentName === salesAssistant) return show(page, assistantAddress())
      return show({ ...page, title: aiAgentName }, agentAddress(agent), '获取智能体token失败')
    },
    handleMyDevice: () => show({ loading: '加载中...' }, deviceAddress()),
  }
}
