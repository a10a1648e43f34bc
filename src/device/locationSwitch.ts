import { Geolocation } from '@capacitor/geolocation'
import { nativePlugin } from './nativePlugin'
import { gotoAppPermissionSetting } from './permissions'
import { onPhone, simulation } from './platform'

/** Whether the phone's own location service is on. The plugin throws while it isn't. */
export const isLocationOn = async () =>
  onPhone
    ? Geolocation.checkPermissions().then(
        () => true,
        () => false,
      )
    : !simulation().refused?.includes('LOCATION_SERVICE')

/** Where the user switches it. An app without the plugin opens its own settings. */
export const gotoLocationSetting = () =>
  nativePlugin('settings').call('openLocationSettings').catch(gotoAppPermissionSetting)
