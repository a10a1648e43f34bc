/*
 * Joins the handlers for pictures, files, sound, recorder and identity into one channel and ties
 * it to the life of a component. App events flow through the channel to the page, and calls from
 * the page reach the handlers. The abort signal ends what files and sound have under way.
 */
import { onMounted, onUnmounted } from 'vue'
import type { EmbeddedPage } from '@/device/embeddedPage'
import { recorderCalls } from '@/features/recorder/calls'
import { identityCalls } from '@/features/recorder/identity'
import { getHushboxSafe } from '@/features/recorder/link'
import { assistantPageClosed, assistantPageOpened, assistantPageShown } from '@/features/recorder/recorder'
import { onAppEvent } from '@/runtime/emitter'
import { onShow } from '@/runtime/lifecycle'
import { audioCalls } from './audio'
import { hostChannel } from './channel'
import { decoded, fileCalls } from './files'
import { mediaCalls } from './media'

/** The code with which an address signs the user in, from its fragment or else its query. */
export function getSsoCodeFromSrc(address: string) {
  const [main, ...fragment] = address.split('#')
  // The name must directly follow "?" or "&", and the first match counts.
  const codeIn = (part: string) => /^[^?]*\?(?:.*?&)??ssoCode=([^&]*)/.exec(part)?.[1]
  return decoded(codeIn(fragment.join('#')) || codeIn(main) || '')
}

/**
 * Worked out anew for each push, because whether "ble.scan" belongs to it can change.
 */
const capabilities = () => [
  ...'media.camera media.album file.save nav.close auth.token audio.record'.split(' '),
  ...(getHushboxSafe() ? ['ble.scan'] : []),
  'identity.keypair',
]

/** The phone's side of the assistant's page, for as long as the component lives. */
export function useHost(view: () => EmbeddedPage | undefined, close: () => void) {
  const life = new AbortController()
  const handlers = {
    ...mediaCalls(),
    ...fileCalls(life.signal),
    ...audioCalls(life.signal),
    ...recorderCalls,
    ...identityCalls,
  }
  const channel = hostChannel({ view, handlers, capabilities, close })

  onAppEvent('hushboxHostEvent', channel.pushHostEvent)
  onAppEvent('hushboxKeyPairApplied', channel.pushHostCaps)
  onMounted(assistantPageOpened)
  onShow(() => {
    // Polling stops by itself after its window, so it is started again when the page shows.
    channel.armPoll()
    assistantPageShown()
  })
  onUnmounted(() => {
    // The channel goes first, so replies from calls that the abort ends are no longer sent.
    channel.destroy()
    life.abort()
    assistantPageClosed()
  })
  return channel
}
