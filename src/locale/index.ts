import { shallowRef } from 'vue'
import { Locale } from 'vant/es/locale'
import { stored } from '@/device/storage'
import zh from './zh-Hans'

/**
 * The Chinese pack is the model: every other one has the same sections and keys. All of it comes with the start; the
 * many texts of the energy calculation, in `sceneEnergy/`, come with its pages.
 */
export type Pack = { [S in keyof typeof zh]: { [K in keyof (typeof zh)[S]]: Text<(typeof zh)[S][K]> } }
type Text<T> = T extends readonly string[] ? { [I in keyof T]: string } : string

type KeyOf<S extends keyof Pack> = {
  [K in keyof Pack[S] & string]: Pack[S][K] extends readonly string[] ? `${S}.${K}[${number}]` : `${S}.${K}`
}[keyof Pack[S] & string]
export type TextKey = { [S in keyof Pack]: KeyOf<S> }[keyof Pack]

const packs = {
  'zh-Hans': async () => ({
    pack: zh,
    vant: 'zh-CN',
    controls: undefined,
  }),
  en: async () => ({
    pack: (await import('./en')).default,
    vant: 'en-US',
    controls: (await import('vant/es/locale/lang/en-US')).default,
  }),
}
export type Language = keyof typeof packs

/** In the order in which the sign-in page offers them. */
export const languageNames: Record<Language, string> = { 'zh-Hans': '简体中文', en: 'English' }

const language = shallowRef<Language>('zh-Hans')
const texts = shallowRef<Pack>()

export const currentLanguage = () => language.value

async function showIn(chosen: Language) {
  const { pack, vant, controls } = await packs[chosen]()
  if (controls) Locale.use(vant, controls)
  else Locale.use(vant)
  Locale.add({ [vant]: { vanPullRefresh: { loading: pack.list.refreshing } } })
  texts.value = pack
  language.value = chosen
  document.documentElement.lang = chosen
}

const systemLanguage = (): Language => (navigator.language.toLowerCase().includes('zh') ? 'zh-Hans' : 'en')

const chosenLanguage = stored<Language>('language', { of: 'phone' })
const hasAdopted = stored<1>('isOsLanguage', { of: 'phone' })

/** At start: the language that was chosen last, else the phone's, or Chinese if its texts can't be loaded. */
export const loadLanguage = () =>
  showIn(chosenLanguage.get() || systemLanguage()).catch(() => showIn('zh-Hans'))

export async function setLanguage(chosen: Language) {
  chosenLanguage.set(chosen)
  await showIn(chosen)
}

/** The phone's language counts once, on the first run; after that only the user's choice does. */
export async function adoptSystemLanguage() {
  if (hasAdopted.get()) return
  hasAdopted.set(1)
  await setLanguage(systemLanguage())
}

/** A text of the current language: `t('login.valid')`, or `t('common.codeGet[0]')` for an entry of a list. */
export function t(key: TextKey, values: Record<string, string | number> = {}): string {
  const [, section, name, index] = /^(\w+)\.(\w+)(?:\[(\d+)\])?$/.exec(key)!
  const found = (texts.value as unknown as Record<string, Record<string, string | string[]>>)?.[section]?.[
    name
  ]
  const text = Array.isArray(found) ? found[Number(index ?? 0)] : found
  return (text ?? key).replace(/\{(\w+)\}/g, (gap, value: string) => String(values[value] ?? gap))
}
