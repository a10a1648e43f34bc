import { cmsUpload, photoStores } from '@/api/uploads'
import { serveUpload } from '@server/core/files'

serveUpload(cmsUpload)
for (const { visitUpload, visitUploadFile } of Object.values(photoStores)) {
  serveUpload(visitUpload)
  serveUpload(visitUploadFile)
}
