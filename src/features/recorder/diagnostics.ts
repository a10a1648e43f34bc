import { simulation } from '@/device/platform'
import { modal } from '@/runtime/feedback'
import { copyText } from '@/utils/copyText'
import { log, warn } from '@/utils/logger'

const HB_SHOW_CFG_DIALOG = false
const HB_DIALOG_ENABLED = true
const HB_SHOW_IDENTITY_DIALOG = false
const HB_SHOW_SYNC_DIALOG = true
const HB_SHOW_CONNECT_DIALOG = true

const shownTags = new Set<string>()

/**
 * Logs a step of the recorder. Where both the flag above and the switch of the development panel are on, a dialog shows
 * it too, once for each tag. Never pass a key, a signature or a token.
 */
const dialogs =
  (isOn: boolean) =>
  (title: string, facts: object = {}, tag?: string) => {
    const content = Object.entries(facts)
      .map(([name, value]) => `${name}: ${value}`)
      .join('\n')
    log(`[Hushbox] ${title} ${content.replaceAll('\n', ', ')}`)
    if (!isOn || !simulation().recorderDialogs || (tag && shownTags.has(tag))) return
    if (tag) shownTags.add(tag)
    void modal({ title, content, confirmText: '复制', cancelText: '关闭' }, null).then(copies =>
      copies ? copyText(content, title, '已复制') : undefined,
    )
  }

export const hbConnectDialog = dialogs(HB_SHOW_CONNECT_DIALOG)
/** For the steps of a sync, and of unbinding a card. */
export const hbDebugDialog = dialogs(HB_SHOW_SYNC_DIALOG)
export const hbIdentityDialog = dialogs(HB_SHOW_IDENTITY_DIALOG)
export const hbInitDialog = dialogs(HB_SHOW_CFG_DIALOG && HB_DIALOG_ENABLED)

export const showAgain = (tags: string[]) => tags.forEach(tag => shownTags.delete(tag))

/** Writes into the log of uploads, and of the sessions and keys that they need. */
export const hbUpLog = (text: string) => log(`[HB-UP] ${text}`)
export const hbUpWarning = (text: string) => warn(`[HB-UP] ${text}`)
