import { Contacts } from '@capacitor-community/contacts'
import { Camera } from '@capacitor/camera'
import { Filesystem } from '@capacitor/filesystem'
import { Geolocation } from '@capacitor/geolocation'
import { BackgroundGeolocation } from '@capgo/background-geolocation'
import { say } from '@/runtime/say'
import { onPhone, simulation } from './platform'

interface Facility {
  state: () => Promise<string>
  ask: () => Promise<string>
}

const ofPlugin = <Name extends string>(
  plugin: {
    checkPermissions(): Promise<Record<Name, string>>
    requestPermissions(wanted?: { permissions: Name[] }): Promise<Record<Name, string>>
  },
  name: Name,
): Facility => ({
  state: async () => (await plugin.checkPermissions())[name],
  ask: async () => (await plugin.requestPermissions({ permissions: [name] }))[name],
})

/** The web view asks for this permission itself. */
const microphone: Facility = {
  state: async () => (await navigator.permissions.query({ name: 'microphone' as PermissionName })).state,
  async ask() {
    try {
      const stream = await navigator.mediaDevices.getUserMedia({ audio: true })
      stream.getTracks().forEach(track => track.stop())
    } catch (error) {
      // Any other error, such as during a call, isn't about the permission.
      if ((error as DOMException).name === 'NotAllowedError') return 'denied'
    }
    return 'granted'
  },
}

/** The app only opens the dialler, which needs no permission. */
const dialler: Facility = { state: async () => 'granted', ask: async () => 'granted' }
const storage = ofPlugin(Filesystem, 'publicStorage')

/** The permissions by Android's names, without "android.permission.". */
const facilities = {
  /** Also granted if the user allows only a rough position. */
  ACCESS_COARSE_LOCATION: ofPlugin(Geolocation, 'coarseLocation'),
  ACCESS_FINE_LOCATION: ofPlugin(Geolocation, 'location'),
  CALL_PHONE: dialler,
  CAMERA: ofPlugin(Camera, 'camera'),
  READ_EXTERNAL_STORAGE: storage,
  RECORD_AUDIO: microphone,
  WRITE_CONTACTS: ofPlugin(Contacts, 'contacts'),
  WRITE_EXTERNAL_STORAGE: storage,
}

/** The error of a facility whose permission the user has refused. */
export class PermissionRefused extends Error {}

export const notAllowed = (chinese: string, english: string, cause?: unknown) =>
  new PermissionRefused(
    say(
      `未获得${chinese}权限，请到系统设置中开启`,
      `The app may not use ${english}. Please allow it in the settings.`,
    ),
    { cause },
  )

/** The message of a failure. For a refused permission, it says where to allow it. */
export const reasonOf = (error: unknown, otherwise: string) =>
  error instanceof PermissionRefused ? error.message : otherwise

export type Permission = keyof typeof facilities

function isGrantedInBrowser(name: Permission) {
  const { refused = [], position } = simulation()
  return !refused.includes(name) && !(name === 'ACCESS_COARSE_LOCATION' && position === 'refused')
}

async function isGranted(name: Permission, how: keyof Facility) {
  if (!onPhone) return isGrantedInBrowser(name)
  // A plugin throws if the phone's settings switch the whole facility off.
  return (await facilities[name][how]().catch(() => '')) === 'granted'
}

export const hasPermission = (name: Permission) => isGranted(name, 'state')

/** Asks the user for the permission, unless it is granted. */
export const askPermission = (name: Permission) => isGranted(name, 'ask')

/** Opens the app's page in the phone's settings. */
export async function gotoAppPermissionSetting() {
  if (onPhone) await BackgroundGeolocation.openSettings()
}

const listeners = new Map<Permission, () => unknown>()

/** Runs the listener each time before a facility with this permission is used, to tell the user why. */
export const onUse = (name: Permission, listener: () => unknown) => void listeners.set(name, listener)

/** Every facility calls this first. */
export const announceUse = async (name: Permission) => listeners.get(name)?.()
