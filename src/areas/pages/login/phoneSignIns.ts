import { computed, onUnmounted, ref, type Ref } from 'vue'
import { clientTag, oneKey, type TokenAnswer } from '@/api/login'
import { messageOf } from '@/api/operation'
import { carrierSignIn, type CarrierPage } from '@/device/carrierSignIn'
import { platform } from '@/device/platform'
import { t } from '@/locale'
import { toast } from '@/runtime/feedback'
import { usePage } from '@/runtime/usePage'
import { useUserStore } from '@/store/modules/user'
import IconPhone from '~icons/lucide/smartphone'
import type Agreement from './Agreement.vue'
import { enterOrganisation, lastOrgId } from './organisationChoice'
import { carrierButtonsOn, providersOn, type MethodLook, type Provider } from './providers'

/** A way to sign in, as the sign-in pages offer it. */
export interface Method extends MethodLook {
  run: () => void
}

export interface Identity {
  loginType: Provider['loginType']
  openid: string
}

/** The differences between the two sign-in pages. */
interface Differences {
  /** Runs if no account belongs to the identity yet. */
  bind: (identity: Identity) => void
  /** Runs if the user has asked for a form on the carrier's page. */
  openForm: (form: 'verification' | 'password') => void
  /** Opens the carrier's page by itself, if there is a carrier. */
  startsWithCarrier?: boolean
  noOrganisation?: () => void
  /** Tells why the carrier's sign-in was refused. Otherwise the carrier's page just stays open. */
  tellsRefusal?: boolean
}

const carrierCode = { otherWay: 30002, failed: 30006 }

/** The ways to sign in that a phone has and a browser hasn't: by the carrier, WeChat and Apple. */
export function usePhoneSignIns(
  agreement: Ref<InstanceType<typeof Agreement> | undefined>,
  { bind, openForm, startsWithCarrier, noOrganisation, tellsRefusal }: Differences,
) {
  const { redirect, isOnTop, hasGone, loading } = usePage()
  const user = useUserStore()
  onUnmounted(user.giveUpSignIn)
  const providers: Provider[] = providersOn[platform()]

  async function enter(answer: TokenAnswer) {
    if (!(await enterOrganisation(answer))) noOrganisation?.()
  }

  async function signInBy({ loginType, authorise, failure }: Provider) {
    if (!(await agreement.value!.isGiven())) return
    await loading(`${t('login.loginLoading')}···`, async () => {
      const identity = await authorise().catch(() => undefined)
      if (!identity) return // the user has cancelled
      try {
        const answer = await user.signIn(identity.signIn())
        if (answer) await enter(answer)
        else bind({ loginType, openid: identity.openid })
      } catch (error) {
        toast(messageOf(error, failure()))
      }
    })
  }

  const carrierPage = (): CarrierPage => ({
    signInText: t('login.authButton'),
    otherText: t('login.otherLoginButton'),
    terms: { prefix: t('login.privacyTerms'), pages: user.privacyItems },
    buttons: carrierButtonsOn[platform()].map(name => ({
      name,
      label: providers.find(({ loginType }) => loginType === name)?.label() ?? t('login.pwdLogin[0]'),
    })),
  })

  /** Opens the carrier's page. It covers this one, so it closes before anything shows here. */
  async function getAppLogin(): Promise<void> {
    const choice = await carrierSignIn.choose(carrierPage()).catch(() => ({ code: 0 }))
    if ('openid' in choice) return signInBySim(choice.openid, choice.access_token)
    carrierSignIn.close()
    if ('button' in choice) {
      const provider = providers.find(({ loginType }) => loginType === choice.button)
      return provider ? signInBy(provider) : openForm('password')
    }
    if (choice.code === carrierCode.otherWay) openForm('verification')
    if (choice.code === carrierCode.failed) void redirect('/pages/index') // a fresh start on the sign-in page
  }

  async function signInBySim(openId: string, accessToken: string) {
    try {
      const answer = await user.signIn(oneKey({ openId, accessToken, clientTag, orgId: lastOrgId() }))
      carrierSignIn.close()
      await enter(answer).catch(error => toast(messageOf(error, t('login.loginError'))))
    } catch (error) {
      if (hasGone()) return
      if (!tellsRefusal) return getAppLogin()
      carrierSignIn.close()
      toast(messageOf(error, t('login.loginError')))
    }
  }

  const hasCarrier = ref(false)
  async function getPreLogin() {
    hasCarrier.value = await carrierSignIn.preLogin().then(
      () => true,
      () => false,
    )
    if (hasCarrier.value && startsWithCarrier && isOnTop()) await getAppLogin()
  }
  void getPreLogin()

  const byCarrier: Method = {
    label: () => t('login.univerify'),
    icon: IconPhone,
    tone: 'blue',
    run: getAppLogin,
  }
  return {
    /** The sign-in by the carrier, if there is one. */
    carrier: computed(() => (hasCarrier.value ? [byCarrier] : [])),
    others: providers.map((provider): Method => ({ ...provider, run: () => signInBy(provider) })),
  }
}
