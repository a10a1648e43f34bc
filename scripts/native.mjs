// Completes the generated Android and iOS projects, which aren't kept: permissions, usage texts, the icon.
// Capacitor runs it after every sync.
import { copyFileSync, existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'

const androidPermissions = [
  'READ_CONTACTS',
  'WRITE_CONTACTS',
  'ACCESS_COARSE_LOCATION',
  'ACCESS_FINE_LOCATION',
  'CAMERA',
  // Android 10 and older need them to upload a file.
  'READ_EXTERNAL_STORAGE',
  'WRITE_EXTERNAL_STORAGE',
]

/** iOS ends an app that uses a facility without saying why. */
const usageTexts = {
  NSContactsUsageDescription: '用于将客户联系人保存到通讯录',
  NSLocationWhenInUseUsageDescription: '用于记录拜访、打卡和服务地点',
  NSCameraUsageDescription: '用于拍摄现场照片',
  NSPhotoLibraryUsageDescription: '用于上传相册中的照片',
  NSPhotoLibraryAddUsageDescription: '用于将现场照片保存到相册',
  NSLocationAlwaysAndWhenInUseUsageDescription: '用于在拜访和工作期间持续上报位置',
}

function edit(path, change) {
  if (existsSync(path)) writeFileSync(path, change(readFileSync(path, 'utf8')))
}

function copyIcon(folder, name) {
  if (!existsSync(folder)) return
  const target = `${folder}/${name}`
  mkdirSync(dirname(target), { recursive: true })
  copyFileSync('resources/icon.png', target)
}

const resources = 'android/app/src/main/res'
copyIcon(resources, 'drawable-nodpi/app_icon.png')
edit('android/app/src/main/AndroidManifest.xml', manifest => {
  const missing = androidPermissions
    .map(name => `<uses-permission android:name="android.permission.${name}" />`)
    .filter(line => !manifest.includes(line))
  return manifest
    .replace('</manifest>', `${missing.map(line => `    ${line}\n`).join('')}</manifest>`)
    .replace(/android:(icon|roundIcon)="[^"]*"/g, 'android:$1="@drawable/app_icon"')
})

copyIcon('ios/App/App/Assets.xcassets/AppIcon.appiconset', 'AppIcon-512@2x.png')
edit('ios/App/App/Info.plist', plist => {
  const missing = Object.entries(usageTexts)
    .filter(([key]) => !plist.includes(key))
    .map(([key, text]) => `\t<key>${key}</key>\n\t<string>${text}</string>\n`)
  // Positions are also reported while another app covers this one.
  if (!plist.includes('UIBackgroundModes')) {
    missing.push('\t<key>UIBackgroundModes</key>\n\t<array>\n\t\t<string>location</string>\n\t</array>\n')
  }
  return plist.replace(/<\/dict>\s*<\/plist>/, match => missing.join('') + match)
})
