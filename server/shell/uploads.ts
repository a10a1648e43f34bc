/*
 * Registers the upload endpoints, and turns a file key into the file's address for signed-in
 * users, with a 404 for a key that has no file.
 */
import { signedIn } from '@/api/audience'
import { cmsUpload, getAttachUrl, photoUploads } from '@/api/uploads'
import { serveUpload, storedFile } from '@server/core/files'
import { refuseUnless } from '@server/core/refusal'
import { serve } from '@server/core/serve'

for (const upload of [cmsUpload, ...Object.values(photoUploads)]) serveUpload(upload, signedIn)

serve(getAttachUrl, signedIn, ({ fileKey }) => {
  const file = storedFile(fileKey)
  refuseUnless(file, '文件不存在', 404)
  return { data: file.address }
})
