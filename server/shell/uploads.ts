import { photoStores } from '@/api/uploads'
import { serveUpload } from '../core/files'

serveUpload('api/korvel/korvel/v1/cms/upload')
for (const { visitUpload, visitUploadFile } of Object.values(photoStores)) {
  serveUpload(visitUpload.path)
  serveUpload(visitUploadFile.path)
}
