import { isEqual } from 'es-toolkit'
import { onUnmounted } from 'vue'
import type { OrgRecord } from '@/api/login'
import { t } from '@/locale'
import { EventBus, onAppEvent } from '@/runtime/emitter'
import { toast } from '@/runtime/feedback'
import { onShow } from '@/runtime/lifecycle'
import { link } from '@/runtime/pages'
import { navigation } from '@/runtime/stack'
import { usePage } from '@/runtime/usePage'
import { useUserStore } from '@/store/modules/user'
import { kept } from '@/store/stored'
import { isSame } from '@/utils/form'
import { console_tag } from '@/utils/logger'

interface Payload {
  orgId?: number | string
  /** The page to open. Without a path, the messages show. */
  clickTypeParam?: { path?: string }
}

/** The milliseconds after which a push message that has started the app is stored. */
const settled = 1000

function read(text: unknown): Payload | undefined {
  try {
    const payload = typeof text === 'string' ? JSON.parse(text) : text
    if (payload && typeof payload === 'object') return payload
  } catch (error) {
    console_tag(`[push] pushClickTypeUrlPayload 解析失败，已清除脏数据: ${error}`)
  }
}

const targetOf =
  ({ orgId }: Payload) =>
  (org?: OrgRecord) =>
    isSame(org?.id, orgId)

/**
 * Opens the page of the last push message, in the message's organisation. The message waits in the storage until the home
 * page shows.
 */
export function usePushJump(switchTo: (org: OrgRecord) => Promise<unknown>, showMessages: () => void) {
  const { open, isOnTop } = usePage()
  const user = useUserStore()
  let timer: ReturnType<typeof setTimeout>
  let last: Promise<unknown> = Promise.resolve()
  /** The message whose organisation couldn't be entered. It is dropped after the second time. */
  let missed: unknown

  async function jumpFromPushObj() {
    const { get, remove } = kept.pushPayload
    const message = get()
    if (!message || !isOnTop()) return
    const payload = read(message)
    if (!payload) return remove()
    const isTarget = targetOf(payload)
    if (!isTarget(user.org)) {
      const org = user.orgs.find(isTarget)
      if (!org) {
        console_tag(`[push] 目标公司不在 orgList 中 orgId=${payload.orgId}，放弃跳转`)
        return remove()
      }
      await switchTo(org)
      if (!isEqual(get(), message) || !isOnTop()) return // the message stays for the next time
      if (!isTarget(user.org)) {
        if (isEqual(missed, message)) remove()
        missed = message
        return
      }
    }
    remove()
    const path = payload.clickTypeParam?.path
    if (path) open(link(path))
    else showMessages()
    EventBus.emit('udpateMessage', { message: 'xx' })
  }

  function look() {
    clearTimeout(timer)
    timer = setTimeout(() => (last = last.then(jumpFromPushObj)), settled)
  }
  function followTap() {
    const { get, remove } = kept.pushPayload
    const payload = read(get())
    const path = payload?.clickTypeParam?.path
    if (isOnTop() || !path) return look()
    const isTarget = targetOf(payload)
    if (!isTarget(user.org)) {
      if (user.orgs.some(isTarget)) toast(t('homeIndex.opensAtHome'))
      return look()
    }
    remove()
    navigation.openNews(link(path))
  }
  onShow(look)
  onAppEvent('pushTapped', followTap)
  onUnmounted(() => clearTimeout(timer))
}
