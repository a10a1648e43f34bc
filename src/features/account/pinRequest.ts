import { ref, type Ref } from 'vue'
import { appSendPin, type PinPurpose } from '@/api/login'
import { useSubmit } from '@/kit/form/useSubmit'
import { t } from '@/locale'
import { toast } from '@/runtime/feedback'
import { inSight } from '@/runtime/popups'
import { useCountdown } from '@/utils/countdown'
import type SlideCheck from './SlideCheck.vue'

const wait = 60

/** Asks for PINs by text message, each after a slide check, and counts down until the next one. */
export function usePinRequest(
  slideCheck: Ref<InstanceType<typeof SlideCheck> | undefined>,
  /** Whether the user waits after a refused request too. */
  { alwaysWait = false } = {},
) {
  const { left, start } = useCountdown()
  const sent = ref(false)
  const { submit } = useSubmit()

  async function requestPin(phone: string, nationCode: string, optType: PinPurpose) {
    if (left.value) return toast(t('common.codeError'))
    const checkCode = await slideCheck.value!.ask(phone)
    if (checkCode === undefined) return
    if (alwaysWait) start(wait)
    const isSent = await submit({
      loading: t('common.codeShowLoading'),
      send: () => appSendPin({ phone, nationCode, length: 4, type: 0, checkCode, optType }),
      done: t('common.codeToast'),
      next() {
        sent.value = true
        start(wait)
      },
    })
    // A phone offers to fill in the PIN only while its field has the focus.
    if (isSent) inSight('[autocomplete=one-time-code]').at(-1)?.focus()
  }

  return { left, sent, requestPin }
}
