/*
 * Records sound for the embedded page through one shared slot, which start fills and both stop and
 * cancel empty. The end of the component's life empties it too.
 */
import { record } from '@/device/microphone'
import { PermissionRefused } from '@/device/permissions'
import { CallRefused, type Handlers } from '@/features/recorder/bridge'
import { ignore } from '@/features/recorder/errors'
import { dataUrl } from './media'

/** The phone's own microphone, one recording at a time. */
export function audioCalls(life: AbortSignal): Handlers<'audio'> {
  // Holds the promise of the recording, so a second start is refused even while the first is still
  // opening.
  let recording: ReturnType<typeof record> | undefined

  async function stop() {
    const running = recording
    // Emptied before the wait, so two stops never take the same recording.
    recording = undefined
    return (await running?.catch(ignore))?.stop()
  }
  const cleanupAudio = async () => void (await stop())
  life.addEventListener('abort', cleanupAudio)

  return {
    async 'audio.start'() {
      if (recording) throw new CallRefused('busy')
      const starting = (recording = record())
      await starting.catch(error => {
        // A stop and a new start may have filled the slot meanwhile; that newer recording must
        // stay.
        if (recording === starting) recording = undefined
        throw new CallRefused(error instanceof PermissionRefused ? 'permission_denied' : 'record_failed')
      })
    },
    async 'audio.stop'() {
      const file = await stop()
      if (!file) throw new CallRefused('not_recording')
      return {
        name: file.name,
        mime: file.type,
        duration: file.duration,
        url: await dataUrl(file, file.type),
      }
    },
    'audio.cancel': cleanupAudio,
  }
}
