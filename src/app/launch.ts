import { delay } from 'es-toolkit'
import { watch } from 'vue'
import { uploadUsageEvents } from '@/api/usageEvents'
import { CHAT_URL, PUSH_URL, TIM_SDK_APPID } from '@/config'
import { setBadge } from '@/device/badge'
import { createImClient, type ImEvents } from '@/device/chat'
import { keepThisVersion } from '@/device/liveUpdate'
import { onNetworkChange } from '@/device/network'
import { listenToPush, withdrawNotifications, type PushHandler } from '@/device/push'
import { stored } from '@/device/storage'
import { t } from '@/locale'
import { warnOfCutPastes } from '@/runtime/cutOff'
import { EventBus, type AppEvents } from '@/runtime/emitter'
import { toast } from '@/runtime/feedback'
import { listenToKeys } from '@/runtime/keyboard'
import { noteLineBack, onAppShow, watchMidnight } from '@/runtime/lifecycle'
import { onDemand } from '@/runtime/onDemand'
import { endAboveKeyboard } from '@/runtime/screenKeyboard'
import { topPage } from '@/runtime/stack'
import { watchTaps } from '@/runtime/taps'
import { loseSession } from '@/request'
import { signOutPages } from '@/services/assistantSite'
import { resendNotes, sendNotes } from '@/services/lateNotes'
import { usageEvent } from '@/services/usageEvent'
import { reportSignOut, useUserStore } from '@/store/modules/user'
import { kept } from '@/store/stored'
import { console_tag } from '@/utils/logger'
import { signInToVideo } from '@/utils/nativeCall'
import { tidyNumbers } from '@/utils/tidyNumbers'
import { checkUpdate } from '@/utils/upgrade'

declare module '@/runtime/emitter' {
  interface AppEvents {
    isSDKReady: { isSDKReady: boolean }
    /** A push message was tapped, also while the home page is visible. */
    pushTapped: void
  }
}

/** How long after the start these happen, in milliseconds. */
const firstUpdateCheck = 10_000
const chatSignIn = 1000

/**
 * Starts everything that runs beside the pages. Large parts wait until the first page shows, and so does what needs a
 * session: if that has ended, the sign-in page opens, or a public page stays.
 */
export function launch(firstPage: Promise<unknown> = Promise.resolve()) {
  const user = useUserStore()
  const { token, userData } = user
  keepThisVersion()
  listenToKeys()
  if (!('ontouchstart' in window)) void import('@vant/touch-emulator') // a mouse can drag what a finger can
  tidyNumbers()
  warnOfCutPastes()
  endAboveKeyboard()
  addEventListener('vite:preloadError', showMissingPart)
  watchTaps()
  watchMidnight()
  if (token && userData) void signInToVideo(userData)
  listenToPush(PUSH_URL, takePush)
  checkForUpdates()
  EventBus.on('quitLogin', signOutPages)
  EventBus.on('quitLogin', withdrawNotifications)
  EventBus.on('sysTimeError', reportWrongClock)
  void onNetworkChange((type, isNew) => {
    console_tag(`[network] ${type}`)
    if (isNew) noteLineBack()
  })
  initIMSDK(firstPage)
  watch(
    () => user.token,
    signedIn => signedIn && void firstPage.then(resendNotes),
    { immediate: true },
  )
  onAppShow(resendNotes)
  onAppShow(reportSignOut)
  watch(topPage, page => page && user.loadMissing(), { immediate: true })
  onAppShow(user.loadMissing)
  onAppShow(loadLostPictures)
  if (stored('positionReports', { of: 'phone' }).get()) {
    void firstPage
      .then(() => onDemand(() => import('@/services/positionReports')))
      .then(({ resumeReports }) => resumeReports())
  }
}

/** Tells the user that a page or another part of the app couldn't be loaded. */
function showMissingPart({ payload }: VitePreloadErrorEvent) {
  console_tag(`[launch] ${payload.message}`)
  payload.message = t('record.failure')
  if (topPage.value) toast(payload.message) // before the first page, the router offers to try again
}

/** A browser loads each picture only once, so pictures that failed load again here, also those of maps. */
function loadLostPictures() {
  for (const picture of document.querySelectorAll('img')) {
    const isLost = picture.complete && !picture.naturalWidth
    if (isLost && picture.src) picture.setAttribute('src', picture.src)
  }
}

/** Passes the report of a wrong clock on to the usage statistics. */
function reportWrongClock(clocks: AppEvents['sysTimeError']) {
  const event = usageEvent('sysTimeError')
  if (event) uploadUsageEvents([{ ...event, eventId: JSON.stringify(clocks) }]).catch(() => {})
}

/** Keeps a push message for the home page, which opens its address at once after a tap, or else when it shows next. */
const takePush: PushHandler = ({ payload }, kind) => {
  void setBadge(0)
  if (payload) kept.pushPayload.set(payload)
  if (kind === 'click') EventBus.emit('pushTapped')
}

/** Checks for an update some time after the start, and later whenever the user returns to the app. */
function checkForUpdates() {
  let waitCheckFlag = true
  setTimeout(() => {
    waitCheckFlag = false
    void checkUpdate()
  }, firstUpdateCheck)
  onAppShow(() => waitCheckFlag || void checkUpdate())
}

/** Prepares the chat, and signs the user in when the first page has had time to load. */
function initIMSDK(firstPage: Promise<unknown>) {
  const user = useUserStore()
  const { token } = user
  const server = { applicationId: TIM_SDK_APPID, address: CHAT_URL }
  const events: ImEvents = {
    ready: () => EventBus.emit('isSDKReady', { isSDKReady: true }),
    kickedOut: () =>
      void Promise.race([sendNotes(), delay(3000)]).then(() => loseSession(t('common.kickedOut'))),
  }
  createImClient(server, events, firstPage)
  setTimeout(() => {
    // Signing in opens the chat, too.
    if (token && token === user.token) void user.IM_LOGIN(user.userData!)
  }, chatSignIn)
}
