import { signedIn } from '@/api/audience'
import { getPolicy } from '@/api/common'
import { saveUpload, newFileName, sendFile } from '@server/core/files'
import { refuseUnless } from '@server/core/refusal'
import { route, serve } from '@server/core/serve'
import { shortLived } from '@server/core/shortLived'

/** The names under which files may be stored, by signatures, each of which is valid once. */
const permissions = shortLived<string>('uploadPermissions', 10)

serve(getPolicy, signedIn, ({ ext }, call) => {
  const cosKey = `uploads/${newFileName(ext)}`
  return {
    data: {
      cosHost: call.address('storage'),
      cosKey,
      // The app passes these on, as the real storage wants them. Here, only `qSignature` counts.
      policy: 'one file',
      qSignAlgorithm: 'ticket',
      qAk: 'local',
      qKeyTime: '10 minutes',
      qSignature: permissions.issue(cosKey),
    },
  }
})

// Plays the object storage of another company, which knows no sessions.
route('post', 'storage', async http => {
  const { file, key, 'q-signature': signature } = await http.req.parseBody()
  refuseUnless(typeof key === 'string' && permissions.take(String(signature)) === key, 'AccessDenied', 403)
  await saveUpload(file, { fileName: key.split('/').pop() })
  return http.body(null, 204)
})
route('get', 'storage/uploads/{key}', sendFile)
