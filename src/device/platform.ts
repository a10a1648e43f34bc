import { Capacitor } from '@capacitor/core'

/**
 * How the browser replaces a phone, kept over reloads. Tests and the gallery set it: `simulate({ platform: 'ios' })` shows the
 * app as on an iPhone.
 */
export interface Simulation {
  platform?: 'android' | 'ios'
  /** The number of the SIM card. Without one, the carrier can't sign the user in. */
  simNumber?: string
  /** The user's id in WeChat and at Apple, or "" if the user cancels. */
  wechat?: string
  apple?: string
  camera?: 'refused'
  /** An iPhone is locked, so that its keystore answers only what it may at any time. */
  keystore?: 'locked'
  /** The server refuses every file, or the network loses it. */
  upload?: 'refused' | 'lost'
  /** WeChat is missing, or the phone doesn't answer. */
  miniProgram?: 'missing' | 'failed'
  /** The version from a live update. */
  version?: string
  /**
   * The answers of plugins, by the beginning of the call: `{ 'scenenativeplugin sceneNativeCall login': '{}' }`. A plugin
   * without an answer is missing.
   */
  plugins?: Record<string, string>
  /** A position in WGS-84 after some milliseconds, a refused permission, or no answer. */
  position?: { longitude: number; latitude: number; after?: number } | 'refused' | 'lost'
  /** Refused permissions, by Android's names. */
  refused?: string[]
  /** The serial numbers of the recorder cards nearby. */
  cards?: string[]
  /** The recorder shows its diagnostic dialogs. */
  recorderDialogs?: boolean
}

const key = 'simulation'

export function simulation(): Simulation {
  try {
    return JSON.parse(localStorage.getItem(key) ?? '{}')
  } catch {
    return {} // the browser allows no storage
  }
}

export function simulate(answers: Simulation) {
  localStorage.setItem(key, JSON.stringify({ ...simulation(), ...answers }))
}

/** Whether this is the installed app, not a browser. */
export const onPhone = Capacitor.isNativePlatform()

/** A constant of the build, so that the production build doesn't contain the replacements for signing in. */
export const isProduction = import.meta.env.MODE === 'production'

export const platform = () =>
  onPhone ? (Capacitor.getPlatform() as 'android' | 'ios') : (simulation().platform ?? 'web')
