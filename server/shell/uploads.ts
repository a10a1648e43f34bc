import { serveUpload } from '../core/files'

serveUpload('api/korvel/korvel/v1/cms/upload')
