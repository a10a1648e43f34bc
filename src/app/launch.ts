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
import { tellOfSignOut, useUserStore } from '@/store/modules/user'
import { kept } from '@/store/stored'
import { console_tag } from '@/utils/logger'
import { signInToVideo } from '@/utils/nativeCall'
import { tidyNumbers } from '@/utils/tidyNumbers'
import { checkUpdate } from '@/utils/upgrade'

declare module '@/runtime/emitter' {
  interface AppEvents {
    isSDKReady: { isSDKReady: boolean }
    /** It may be tapped while the home page is in sight. */
    pushTapped: void
  }
}

const firstUpdateCheck = 10_000
const chatSignIn = 1000

/**
 * Starts, once, what runs beside the pages. What is heavy waits until the first page shows. So does what needs the
 * session, which may have ended: a public page stays open then, any other gives way to the sign-in.
 */
export function launch(firstPage: Promise<unknown> = Promise.resolve()) {
  const user = useUserStore()
  const { token, userData, complete } = user
  keepThisVersion()
  listenToKeys()
  if (!('ontouchstart' in window)) void import('@vant/touch-emulator') // a mouse draws along what a finger does
  tidyNumbers()
  warnOfCutPastes()
  endAboveKeyboard()
  addEventListener('vite:preloadError', tellOfMissingPart)
  watchTaps()
  watchMidnight()
  if (token && userData) void signInToVideo(userData)
  listenToPush(PUSH_URL, takePush)
  checkForUpdates()
  EventBus.on('quitLogin', signOutPages)
  EventBus.on('quitLogin', withdrawNotifications)
  EventBus.on('sysTimeError', tellOfWrongClock)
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
  onAppShow(() => void tellOfSignOut().catch(() => {}))
  watch(topPage, page => page && complete(), { immediate: true })
  onAppShow(complete)
  onAppShow(loadLostPictures)
  if (stored('positionReports', { of: 'phone' }).get()) {
    void firstPage
      .then(() => onDemand(() => import('@/services/positionReports')))
      .then(({ resumeReports }) => resumeReports())
  }
}

/** A page or another part of the app that doesn't load is told like a failed request. */
function tellOfMissingPart({ payload }: VitePreloadErrorEvent) {
  console_tag(`[launch] ${payload.message}`)
  payload.message = t('record.failure')
  if (topPage.value) toast(payload.message) // else a question is asked
}

/** A browser asks for a picture once, and so for each of those that a map is made of. */
function loadLostPictures() {
  for (const picture of document.querySelectorAll('img')) {
    const isLost = picture.complete && !picture.naturalWidth
    if (isLost && picture.src) picture.setAttribute('src', picture.src)
  }
}

/** Visits are stored with the phone's time, so whoever reads them has to know. */
function tellOfWrongClock(clocks: AppEvents['sysTimeError']) {
  const event = usageEvent('sysTimeError')
  if (event) uploadUsageEvents([{ ...event, eventId: JSON.stringify(clocks) }]).catch(() => {})
}

/** The home page goes where the payload leads: at once after a tap, else when it shows next. */
const takePush: PushHandler = ({ payload }, kind) => {
  void setBadge(0)
  if (payload) kept.pushPayload.set(payload)
  if (kind === 'click') EventBus.emit('pushTapped')
}

/** The first check waits until the app has settled. After it, every return to the app checks at once. */
function checkForUpdates() {
  let waitCheckFlag = true
  setTimeout(() => {
    waitCheckFlag = false
    void checkUpdate()
  }, firstUpdateCheck)
  onAppShow(() => waitCheckFlag || void checkUpdate())
}

function initIMSDK(firstPage: Promise<unknown>) {
  const user = useUserStore()
  const { token } = user
  const place = { applicationId: TIM_SDK_APPID, address: CHAT_URL }
  const events: ImEvents = {
    ready: () => EventBus.emit('isSDKReady', { isSDKReady: true }),
    kickedOut: () =>
      void Promise.race([sendNotes(), delay(3000)]).then(() => loseSession(t('common.kickedOut'))),
  }
  createImClient(place, events, firstPage)
  setTimeout(() => {
    // Whoever signs in meanwhile enters the chat by that.
    if (token && token === user.token) void user.IM_LOGIN(user.userData!)
  }, chatSignIn)
}
