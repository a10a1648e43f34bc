/*
 * Holds the state of the sign-in page's four forms and the steps by which each is sent. `submit`
 * takes the entry of `forms` for the current `loginType`, checks its fields for being empty and
 * runs its `send`. Three of them go through `signIn`, which gets an answer from the server and
 * then enters an organisation; the fourth resets the password and leads back to the password form.
 * The forms share one `formData`, so a phone number survives a change of form.
 */
import { computed, reactive, ref, type Ref } from 'vue'
import {
  appResetPassword,
  captchaLogin,
  clientTag,
  PWLogin,
  wechatAuthRegister,
  type SignInAnswer,
  type TokenAnswer,
} from '@/api/login'
import { isRefusal } from '@/api/operation'
import { passwordRefusalOf } from '@/features/account/refusal'
import type SlideCheck from '@/features/account/SlideCheck.vue'
import { distributionChannel } from '@/device/app'
import { useSubmit } from '@/kit/form/useSubmit'
import { t, type TextKey } from '@/locale'
import { toast } from '@/runtime/feedback'
import { usePage } from '@/runtime/usePage'
import { useUserStore } from '@/store/modules/user'
import type { Check } from '@/utils/checks'
import { encryptedOnce, password as cipher } from '@/utils/encrypt'
import type Agreement from './Agreement.vue'
import { enterOrganisation, lastOrgId } from './organisationChoice'
import type { Identity } from './phoneSignIns'

export type FormName = 'verification' | 'password' | 'forgotPassword' | 'binding'

/** The fields, with the messages for empty ones. */
const emptyTexts = {
  username: 'login.phoneError',
  captcha: 'login.captchaPlaceholder',
  password: 'login.passwordPlaceholder',
  newPassword: 'login.newPasswordPlaceholder',
} satisfies Record<string, TextKey>

interface Form {
  title: () => string
  fields: (keyof typeof emptyTexts)[]
  submitText: () => string
  send: () => Promise<void>
  failure?: (error: unknown) => string
}

/** The forms of the sign-in page, which shows one at a time. */
export function useForms(
  agreement: Ref<InstanceType<typeof Agreement> | undefined>,
  slideCheck: Ref<InstanceType<typeof SlideCheck> | undefined>,
) {
  const loginType = ref<FormName>('verification')
  const formData = reactive({ username: '', password: '', nationCode: '+86', captcha: '', newPassword: '' })
  // Made anew only when the field changes, so a retry with the same password calls the same
  // function.
  const newPassword = computed(() => encryptedOnce(formData.newPassword))
  /** The identity that the form "binding" binds to a phone number. */
  const identity = ref<Identity>()
  const { loading } = usePage()
  const user = useUserStore()

  const account = () => ({ phone: formData.username, nationCode: formData.nationCode })

  /**
   * The server's answer to the fields' values, if the steps after it have failed. A PIN works once, so it isn't sent again.
   */
  let accepted: { by: string; answer: SignInAnswer | TokenAnswer } | undefined

  async function signIn(ask: () => Promise<SignInAnswer | TokenAnswer>) {
    // The key covers the form and each field, so changing a single digit makes the next submit ask
    // the server again.
    const by = JSON.stringify([loginType.value, formData])
    const answer = accepted?.by === by ? accepted.answer : await user.signIn(ask())
    accepted = undefined
    try {
      // `await` is needed here: a promise returned as it is would reject outside this `try`.
      return await enterOrganisation(answer)
    } catch (error) {
      // After a refusal the answer is dropped and the next try signs in anew; after another
      // failure, such as a lost connection, it is kept.
      if (!isRefusal(error)) accepted = { by, answer }
      throw error
    }
  }

  const forms: Record<FormName, Form> = {
    verification: {
      title: () => t('login.codeLogin'),
      fields: ['username', 'captcha'],
      submitText: () => t('login.submit'),
      async send() {
        if (!(await agreement.value!.isGiven())) return
        await signIn(() => captchaLogin({ ...account(), captcha: formData.captcha, clientTag }))
      },
    },
    password: {
      title: () => t('login.pwdLogin[0]'),
      fields: ['username', 'password'],
      submitText: () => t('login.submit'),
      async send() {
        const captcha = await slideCheck.value!.ask(formData.username)
        // `undefined` means that the check gave no result; nothing is sent then, and the agreement
        // isn't asked for.
        if (captcha === undefined || !(await agreement.value!.isGiven())) return
        const password = await cipher.RSA(formData.password)
        const hasEntered = await signIn(() => PWLogin({ ...account(), captcha, password, clientTag }))
        // When no organisation has been entered, the user goes on with a PIN instead of the
        // password.
        if (!hasEntered) loginType.value = 'verification'
      },
    },
    forgotPassword: {
      title: () => t('login.resetTitle'),
      fields: ['username', 'captcha', 'newPassword'],
      submitText: () => t('common.confirm'),
      async send() {
        const password = await newPassword.value()
        await loading(`${t('login.newPasswordLoading')}···`, () =>
          appResetPassword({ ...account(), captcha: formData.captcha, password }),
        )
        // Happens after the server has agreed, so a failed reset keeps the input for another try.
        // The phone number stays for the sign-in that follows.
        Object.assign(formData, { newPassword: '', captcha: '', password: '' })
        loginType.value = 'password'
        toast(t('login.newPasswordSuccess'))
      },
      failure: passwordRefusalOf,
    },
    binding: {
      title: () => t('login.bindTitle'),
      fields: ['username', 'captcha'],
      submitText: () => t('common.confirm'),
      async send() {
        // This `loginType` is the kind of identity and hides the ref of the same name, which holds
        // the form.
        const { openid, loginType } = identity.value!
        const register = async () =>
          wechatAuthRegister({
            ...account(),
            verificationCode: formData.captcha,
            openid,
            loginType: loginType === 'apple' ? 1 : 0,
            channel: await distributionChannel(),
            clientTag,
            orgId: lastOrgId(),
          })
        // The loading text and the request are both inside the function, so neither starts when
        // `signIn` reuses an accepted answer.
        await signIn(() => loading(`${t('login.bindPhoneLoading')}···`, register))
      },
    },
  }

  const { submit: sendOnce, busy: loginLoding } = useSubmit()
  function submit() {
    const { fields, send, failure = t('login.loginError') } = forms[loginType.value]
    const checks = () => fields.map((field): Check => [!formData[field], t(emptyTexts[field])])
    return sendOnce({ checks, send, failed: failure })
  }

  return { forms, loginType, formData, identity, loginLoding, submit }
}
