import { ref, type Ref } from 'vue'
import { appSendPin, type PinPurpose } from '@/api/login'
import { messageOf } from '@/api/operation'
import { t } from '@/locale'
import { loading, toast } from '@/runtime/feedback'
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

  async function requestPin(phone: string, nationCode: string, optType: PinPurpose) {
    if (left.value) return toast(t('common.codeError'))
    const checkCode = await slideCheck.value!.ask(phone)
    if (checkCode === undefined) return
    if (alwaysWait) start(wait)
    try {
      await loading(t('common.codeShowLoading'), () =>
        appSendPin({ phone, nationCode, length: 4, type: 0, checkCode, optType }),
      )
      sent.value = true
      start(wait)
      toast(t('common.codeToast'))
    } catch (error) {
      toast(messageOf(error))
    }
  }

  return { left, sent, requestPin }
}
