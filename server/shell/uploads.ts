import { signedIn } from '@/api/audience'
import { cmsUpload, photoUploads } from '@/api/uploads'
import { serveUpload } from '@server/core/files'

for (const upload of [cmsUpload, ...Object.values(photoUploads)]) serveUpload(upload, signedIn)
