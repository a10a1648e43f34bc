import type { CapacitorConfig } from '@capacitor/cli'

const config: CapacitorConfig = {
  appId: 'com.korvel.truck.zenra',
  appName: 'Korvel卡车商家版',
  webDir: 'dist',
}

export default config
