import { Capacitor } from '@capacitor/core'
import { vi } from 'vitest'

let packages: string[] = []

/**
 * Makes this the installed app, whose plugins answer as given: `{ '@capacitor/geolocation': { Geolocation: … } }`.
 * Only modules that are imported afterwards know of it: `const { http } = await import('./http')`.
 */
export function enterApp(platform: 'android' | 'ios', plugins: Record<string, object>) {
  vi.resetModules()
  const core = {
    Capacitor: { ...Capacitor, isNativePlatform: () => true, getPlatform: () => platform },
    ...plugins['@capacitor/core'],
  }
  const all: Record<string, object> = { ...plugins, '@capacitor/core': core }
  packages = Object.keys(all)
  for (const name of packages)
    vi.doMock(name, async original => ({ ...(await original<object>()), ...all[name] }))
}

export function leaveApp() {
  packages.forEach(name => vi.doUnmock(name))
  vi.resetModules()
}

/** The error with which a plugin refuses a call. */
export const refusal = (code: string, message = '') => Object.assign(new Error(message), { code })

/** A phone's files by their paths, with the plugins that write them. */
export function phoneFiles(platform: 'android' | 'ios') {
  const files = new Map<string, string>()
  const directories: Record<string, string> = { CACHE: '/cache', EXTERNAL_STORAGE: '/sdcard' }
  type Place = { path: string; directory?: string }
  const pathOf = ({ path, directory }: Place) =>
    directory ? `${directories[directory]}/${path}` : decodeURI(path.replace('file://', ''))
  const plugins = {
    '@capacitor/filesystem': {
      Filesystem: {
        mkdir: async () => {},
        getUri: async (place: Place) => ({ uri: `file://${encodeURI(pathOf(place))}` }),
        writeFile: async ({ data, ...place }: Place & { data: string }) =>
          void files.set(pathOf(place), atob(data)),
        appendFile: async ({ data, ...place }: Place & { data: string }) =>
          void files.set(pathOf(place), files.get(pathOf(place)) + atob(data)),
        async rename({ from, to, directory }: { from: string; to: string; directory: string }) {
          const source = pathOf({ path: from, directory })
          files.set(pathOf({ path: to, directory }), files.get(source)!)
          files.delete(source)
        },
        async deleteFile(place: Place) {
          if (!files.delete(pathOf(place))) throw refusal('OS-PLUG-FILE-0008', 'file does not exist.')
        },
      },
    },
    '@capacitor/file-transfer': {
      FileTransfer: {
        addListener: async () => ({ remove() {} }),
        async downloadFile({ url, path }: { url: string; path: string }) {
          if (/[^!-~]/.test(url)) throw refusal('OS-PLUG-FLTR-0005', 'Invalid server URL')
          // The iPhone's plugin decodes the address, while Android's only removes `file://`.
          const place = path.replace('file://', '')
          files.set(platform === 'ios' ? decodeURI(place) : place, url)
          if (url.includes('gone')) throw refusal('OS-PLUG-FLTR-0008')
        },
      },
    },
  }
  return { files, plugins }
}
