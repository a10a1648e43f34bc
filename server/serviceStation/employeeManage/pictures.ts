import { demoPhoto } from '@server/core/files'
import { route } from '@server/core/serve'

// Plays the host of the screenshots that show the settings of each maker's phones.
route('get', 'fileHost/locationSetting/{name}', http => http.redirect(demoPhoto('后台运行设置')))
