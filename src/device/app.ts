import { App } from '@capacitor/app'
import { nativePlugin } from './nativePlugin'
import { onPhone, platform, simulation } from './platform'

/** The version of the running app. A live update replaces the app inside its native shell. */
export const appVersion = async () => (!onPhone && simulation().version) || __APP_VERSION__

/** The version that the phone's store installed. */
export const shellVersion = async () => (onPhone ? (await App.getInfo()).version : __APP_VERSION__)

/** The store that the app came from; on Android it stands in the manifest. */
export async function distributionChannel() {
  if (platform() === 'ios') return 'apple'
  return nativePlugin('manifest')
    .call('metaData', 'UMENG_CHANNEL')
    .catch(() => '')
}

/** The phone's back key. In a browser the event "backbutton" on the window presses it. */
export function onBackButton(handler: () => void) {
  if (onPhone) void App.addListener('backButton', handler)
  else addEventListener('backbutton', handler)
}

/** Ends the app. iOS lets no app end itself: there the user leaves it. */
export function quitApp() {
  if (onPhone) void App.exitApp().catch(() => {})
  else location.replace('about:blank')
}
