import { App } from '@capacitor/app'
import { nativePlugin } from './nativePlugin'
import { onPhone, platform, simulation } from './platform'

/** The version of the running app, which a live update can change. */
export const appVersion = async () => (!onPhone && simulation().version) || __APP_VERSION__

/** The version installed from the store. */
export const shellVersion = async () => (onPhone ? (await App.getInfo()).version : __APP_VERSION__)

/** The store that the app came from, sent when a user links WeChat or Apple. On Android, its manifest names it. */
export async function distributionChannel() {
  if (platform() === 'ios') return 'apple'
  return nativePlugin('manifest')
    .call('metaData', 'UMENG_CHANNEL')
    .catch(() => '')
}

/** Listens to the phone's back key. In a browser, the window event "backbutton" replaces it. */
export function onBackButton(handler: () => void) {
  if (onPhone) void App.addListener('backButton', handler)
  else addEventListener('backbutton', handler)
}

/** Closes the app. On iOS, only the user can do so. */
export function quitApp() {
  if (onPhone) void App.exitApp().catch(() => {})
  else location.replace('about:blank')
}
