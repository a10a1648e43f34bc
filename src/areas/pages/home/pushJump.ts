import type { OrgRecord } from '@/api/login'
import { EventBus } from '@/runtime/emitter'
import { onShow, onUnload } from '@/runtime/lifecycle'
import { link } from '@/runtime/pages'
import { usePage } from '@/runtime/usePage'
import { useUserStore } from '@/store/modules/user'
import { kept } from '@/store/stored'
import { console_tag } from '@/utils/logger'

interface Payload {
  orgId?: number | string
  /** Without a path the messages show. */
  clickTypeParam?: { path?: string }
}

/** A push message that comes with the start of the app is stored by then. */
const settled = 1000

function takePayload(): Payload | undefined {
  const text = kept.pushPayload.take()
  if (!text) return
  try {
    const payload = typeof text === 'string' ? JSON.parse(text) : text
    if (payload && typeof payload === 'object') return payload
  } catch (error) {
    console_tag(`[push] pushClickTypeUrlPayload 解析失败，已清除脏数据: ${error}`)
  }
}

/** Goes where the last push message leads, in the organisation that it is about, each time the page shows. */
export function usePushJump(switchTo: (org: OrgRecord) => Promise<unknown>, showMessages: () => void) {
  const { open } = usePage()
  const user = useUserStore()
  let timer: ReturnType<typeof setTimeout>
  /** A newer message replaces one that still waits for its organisation. */
  let waiting: Payload | undefined

  async function jumpFromPushObj() {
    const payload = takePayload()
    if (!payload) return
    waiting = payload
    const isTarget = ({ id }: OrgRecord) => String(id) === String(payload.orgId)
    if (!user.org || !isTarget(user.org)) {
      const org = user.orgs.find(isTarget)
      if (!org) return console_tag(`[push] 目标公司不在 orgList 中 orgId=${payload.orgId}，放弃跳转`)
      await switchTo(org)
    }
    const isThere = user.org && isTarget(user.org) // or the switch was refused
    if (waiting !== payload || !isThere) return
    const path = payload.clickTypeParam?.path
    if (path) open(link(path))
    else showMessages()
    EventBus.emit('udpateMessage', { message: 'xx' })
  }

  onShow(() => {
    clearTimeout(timer)
    timer = setTimeout(jumpFromPushObj, settled)
  })
  onUnload(() => {
    clearTimeout(timer)
    waiting = undefined
  })
}
