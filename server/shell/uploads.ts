import { uniqBy } from 'es-toolkit'
import { signedIn } from '@/api/audience'
import { cmsUpload, photoStores } from '@/api/uploads'
import { serveUpload } from '@server/core/files'

const ofStores = Object.values(photoStores).flatMap(store => [store.visitUpload, store.visitUploadFile])

// The stations have one path for both.
for (const upload of uniqBy([cmsUpload, ...ofStores], ({ path }) => path)) serveUpload(upload, signedIn)
