import type { CapacitorConfig } from '@capacitor/cli'
import { loadEnv } from 'vite'

const { VITE_UPDATE_KEY } = loadEnv('production', '.', 'VITE_')

const config: CapacitorConfig = {
  appId: 'com.korvel.truck.zenra',
  appName: 'Korvel卡车商家版',
  webDir: 'dist',
  plugins: {
    SplashScreen: { launchShowDuration: 3000, backgroundColor: '#ffffff' },
    /** Dark signs on white, above the pages. */
    StatusBar: { style: 'LIGHT', backgroundColor: '#ffffff', overlaysWebView: false },
    /** With a key the phone takes only signed packages. It returns to the store's version when a new one doesn't start. */
    LiveUpdate: {
      publicKey: VITE_UPDATE_KEY || undefined, // with an empty one it would refuse all
      readyTimeout: 10_000,
      autoDeleteBundles: true,
    },
  },
  // With the newer bridge, positions stop after five minutes in the background.
  android: { useLegacyBridge: true },
}

export default config
