import { Geolocation } from '@capacitor/geolocation'
import { nativePlugin } from './nativePlugin'
import { gotoAppPermissionSetting } from './permissions'
import { onPhone, simulation } from './platform'

/** Whether location is switched on in the phone. The plugin throws if not. */
export const isLocationOn = async () =>
  onPhone
    ? Geolocation.checkPermissions().then(
        () => true,
        () => false,
      )
    : !simulation().refused?.includes('LOCATION_SERVICE')

/** Opens the phone's location settings, or the app's own where the plugin is missing. */
export const gotoLocationSetting = () =>
  nativePlugin('settings').call('openLocationSettings').catch(gotoAppPermissionSetting)
