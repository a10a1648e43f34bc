import { retry, withTimeout } from 'es-toolkit'
import { defineStore } from 'pinia'
import {
  appOauthLogout,
  authPushCid,
  getChooseOrg,
  getEmployeeInfo,
  getFranchiseesSmpleInfo,
  getIMAccount,
  getResource,
  getRoles,
  switchOrg,
  type EmployeeInfo,
  type FranchiseeSettings,
  type MarketingRole,
  type MenuItem,
  type OrgRecord,
  type OrgType,
  type TokenAnswer,
  type UserRecord,
} from '@/api/login'
import { messageOf, type ServerError } from '@/api/operation'
import { MALL_URL, menuBundleId } from '@/config'
import { imClient } from '@/device/chat'
import { platform } from '@/device/platform'
import { pushClientId } from '@/device/push'
import { endStored, stored } from '@/device/storage'
import { t } from '@/locale'
import { EventBus } from '@/runtime/emitter'
import { toast } from '@/runtime/feedback'
import { link } from '@/runtime/pages'
import { endWaiting, navigation, waitingPages } from '@/runtime/stack'
import { checkDeviceClock } from '@/store/deviceClock'
import { kept, ofOneSignIn } from '@/store/stored'
import { loadedOnce } from '@/utils/loadedOnce'
import { console_tag } from '@/utils/logger'
import { getAllFun, signInToVideo } from '@/utils/nativeCall'

declare module '@/runtime/emitter' {
  interface AppEvents {
    quitLogin: void
    /** Nobody is signed in any more, or somebody else, or the same user in another organisation. */
    memberLeft: void
    /** A session has ended by itself, and its user has signed in again: the pages that have waited go on. */
    memberBack: void
  }
}

/** Organisations of these types have settings of their own. */
const typesWithSettings: OrgType[] = ['KORVEL_FACTORY', 'SOCIAL', 'PARTS_CENTRAL_WAREHOUSE']

interface Choice {
  org: OrgRecord
  /** The storage key of the current organisation. */
  orgName?: string
  /** A page to open, or "SWITCHORG" to stay where the user is. */
  ROUTE_URL?: string
}

/** Goes up whenever the answers of an earlier sign-in no longer count. */
let signIn = 0

/** Asked again only after a failure: the phone adds its listeners each time. */
const ownClientId = loadedOnce(pushClientId)
/** An iPhone without a network answers nothing until it has one, which mustn't hold up the rest of the session. */
const clientId = () => withTimeout(ownClientId, 10_000)

/**
 * Until the server hears of a sign-out, it goes on sending this phone the user's messages. So the next start tells it
 * too, and whoever opens the app again. The next user takes them over.
 */
export async function tellOfSignOut() {
  const token = kept.endedToken.get()
  if (!token) return
  if (!kept.token.get()) await appOauthLogout(undefined, { headers: { Authorization: `Bearer ${token}` } })
  if (kept.endedToken.get() === token) kept.endedToken.remove()
}
const keepTelling = () => void retry(tellOfSignOut, { retries: 20, delay: 15_000 }).catch(() => {})

/** The session: the signed-in user in one organisation. It lies in storage too, for the next start. */
export const useUserStore = defineStore('user', {
  state: () => ({
    token: '',
    userData: undefined as UserRecord | undefined,
    orgs: [] as OrgRecord[],
    org: undefined as OrgRecord | undefined,
    settings: undefined as FranchiseeSettings | undefined,
    employeeInfo: undefined as EmployeeInfo | undefined,
    menusList: [] as MenuItem[],
    roleList: [] as string[],
    digitalMarketingRole: 'NONE' as MarketingRole,
    digitalRouter: '',
    /** The token is there, and the menus aren't yet. */
    isSettingUp: false,
    isCompleting: false,
    /** The server knows that this phone gets the user's push messages. */
    hearsPushes: false,
  }),

  getters: {
    /** Whether the user holds a permission code. It counts anywhere in the menu list, inside a longer code too. */
    hasMenu({ menusList }) {
      const text = JSON.stringify(menusList)
      return (code: string) => text.includes(code)
    },
    isAtFactory: ({ userData }) => userData?.orgExtType === 'KORVEL_FACTORY',
    privacyItems: () => [
      { title: t('login.userAgreement'), url: `${MALL_URL}share/web/agreement/user.html` },
      { title: t('login.privacy'), url: `${MALL_URL}share/web/agreement/privacy_shop.html` },
    ],
  },

  actions: {
    SET_TOKEN(token: string) {
      kept.token.set((this.token = token))
    },
    SET_USER_DATA(user: UserRecord) {
      kept.userData.set((this.userData = user))
    },
    SET_SETTING(settings?: FranchiseeSettings) {
      kept.settings.set((this.settings = settings))
    },
    SET_ORGS({ orgList, orgsName }: { orgList: OrgRecord[]; orgsName: string }) {
      stored<OrgRecord[]>(orgsName, { of: 'phone' }).set((this.orgs = orgList))
    },
    SET_ORG(org: OrgRecord | null) {
      this.org = org ?? undefined
    },
    SET_MENUSLIST(menus: MenuItem[]) {
      kept.menusList.set((this.menusList = menus))
    },
    SET_ROLELIST(roles: string[]) {
      kept.roleList.set((this.roleList = roles))
    },
    SET_DIGITAL_ROUTER(route: string) {
      this.digitalRouter = route
    },

    /** At start: the session of last time, if it hasn't been ended. */
    restore() {
      const userData = kept.userData.get()
      // In a browser a token ends with its tab, but its user's data stay. An iPhone's keychain outlives the app.
      if (!kept.token.get() || !userData) {
        endStored('signOut')
        return keepTelling()
      }
      this.$patch({
        token: kept.token.get(),
        userData,
        orgs: kept.orgs(userData.userId).get() || [],
        org: kept.org(userData.userId).get(),
        settings: kept.settings.get(),
        employeeInfo: kept.employeeInfo.get(),
        menusList: kept.menusList.get() || [],
        roleList: kept.roleList.get() || [],
        digitalMarketingRole: kept.digitalMarketingRole.get() || 'NONE',
      })
    },

    /** Ends the session here and at the server. While pages wait, their user hasn't left them for good. */
    endSession() {
      const token = kept.token.get()
      if (token) {
        EventBus.emit('quitLogin')
        void imClient()?.logout()
        void getAllFun('login-out')
      }
      if (waitingPages.length) {
        // What pages have left for each other waits with them, and so do the role and menus by which they show it.
        for (const value of ofOneSignIn) value.remove()
        this.$patch({ token: '', isSettingUp: false })
      } else {
        endStored('signOut')
        EventBus.emit('memberLeft')
        this.$reset()
      }
      signIn++
      if (!token) return
      kept.endedToken.set(token)
      keepTelling()
    },

    /**
     * The same, and it leaves the sign-in page as the only page. The others may wait below: when the same user is
     * back, so are they, with all that was typed. In the midst of a switch they are still the former organisation's.
     */
    QUIT_LOGIN({ pagesWait = false } = {}) {
      const areKept = waitingPages.length || (pagesWait && !this.isSettingUp)
      const arrival = navigation[areKept ? 'cover' : 'relaunch']('/pages/login/index')
      this.endSession() // by now it shows whether pages wait
      return arrival
    },

    /** Every sign-in begins here, with the request that proves who the user is. It takes the place of any other. */
    signIn<T>(proof: Promise<T>) {
      signIn++
      return this.forThisSignIn(proof)
    },

    /** The user has left the page on which a sign-in was under way. */
    giveUpSignIn() {
      signIn++
      if (this.isSettingUp) this.endSession()
    },

    /** A late answer mustn't sign somebody in who has given up, maybe in place of the next user. */
    async forThisSignIn<T>(answer: Promise<T>): Promise<T> {
      const mine = signIn
      await Promise.allSettled([answer])
      if (mine !== signIn) throw { hasSignedOut: true } satisfies ServerError
      return answer
    },

    /** The second step: the organisations to choose from. A link can lead to one while somebody else is still signed in. */
    takeOrganisations(userId: number, orgs: OrgRecord[]) {
      if (this.token && this.userData?.userId !== userId) {
        const categoryOfLink = kept.defaultCategoryId.get()
        this.endSession()
        kept.defaultCategoryId.set(categoryOfLink)
      }
      this.SET_ORGS({ orgList: orgs.map(org => ({ ...org, userId })), orgsName: `orgs_${userId}` })
      return this.orgs
    },

    /** After a sign-in that listed organisations without a token. The ticket proves that sign-in. */
    async handleChooseOrg({ ticket, ...choice }: Choice & { ticket?: string }) {
      const { id: orgId, userId } = choice.org
      const answer = getChooseOrg({ orgId, userId, ticket })
      return this.setUp(choice, await this.forThisSignIn(answer))
    },

    /** After a sign-in that answered with a token, which may be for another organisation. */
    async appLoginOrg({ tokenInfo, ...choice }: Choice & { tokenInfo: TokenAnswer }) {
      const { access_token, additional_user } = tokenInfo
      if (additional_user.orgId === choice.org.id) return this.setUp(choice, tokenInfo)
      const headers = { Authorization: `Bearer ${access_token}` }
      const answer = switchOrg({ orgId: choice.org.id }, { headers })
      return this.setUp(choice, await this.forThisSignIn(answer))
    },

    async startSwitchOrgReq(choice: Choice) {
      await this.forThisSession(switchOrg({ orgId: choice.org.id }), answer => this.setUp(choice, answer))
      return this.menusList
    },

    /** Turns a token answer into a session. Settles with the menus, without which there is none. */
    async setUp({ org, orgName, ROUTE_URL }: Choice, { access_token, additional_user }: TokenAnswer) {
      const { userId, orgId } = kept.userData.get() ?? {}
      const isSame = userId === additional_user.userId && orgId === additional_user.orgId
      if (!isSame || !waitingPages.length) {
        endStored(waitingPages.length ? 'signOut' : 'switchOrg')
        endWaiting()
        EventBus.emit('memberLeft')
        // The former menus stay in sight until the others come.
        this.$patch({
          settings: undefined,
          employeeInfo: undefined,
          roleList: [],
          digitalMarketingRole: 'NONE',
        })
      }
      stored<OrgRecord>(orgName ?? `org_${org.userId}`, { of: 'phone' }).set(org)
      this.SET_ORG(org)
      this.SET_TOKEN(access_token)
      this.SET_USER_DATA({ ...additional_user, id: additional_user.userId })
      this.$patch({ hearsPushes: false, isSettingUp: true })

      this.loadSettings().catch(error => toast(messageOf(error)))
      void checkDeviceClock(additional_user.userId)
      this.loadEmployee().catch(() => {})
      // Without menus the user is signed out, which a line that is gone for a moment isn't worth.
      const getMenus = () =>
        retry(() => this.getMenusList(), {
          retries: 2,
          delay: 1000,
          shouldRetry: () => this.token === access_token,
          signal: AbortSignal.timeout(10_000),
        })
      const menus = Promise.all([getMenus(), this.getRoleList().catch(() => {})]) // home shows itself by both
      void this.AUTH_PUSH_CID()
      void this.IM_LOGIN(this.userData!)
      try {
        await menus
      } catch (error) {
        if (this.token === access_token) void this.QUIT_LOGIN()
        throw error
      }
      if (this.token !== access_token) throw { hasSignedOut: true } satisfies ServerError
      this.isSettingUp = false
      const linkedPage = kept.linkedPage.take() ?? '/pages/index'
      if (!ROUTE_URL) {
        if (waitingPages.length) EventBus.emit('memberBack')
        if (!(await navigation.uncover())) await navigation.relaunch(link(linkedPage))
        void signInToVideo(additional_user)
      } else if (ROUTE_URL !== 'SWITCHORG') {
        endWaiting()
        await navigation.relaunch(link(ROUTE_URL))
      }
      return this.menusList
    },

    /**
     * Asks again for what the session lacks, since it failed at the sign-in or the app ended before it came. The app
     * does so at its start, and whenever it shows another page.
     */
    async complete() {
      if (!this.token || this.isSettingUp || this.isCompleting) return
      this.isCompleting = true
      await Promise.allSettled([
        kept.settings.get() ?? this.loadSettings(),
        kept.employeeInfo.get() ?? this.loadEmployee(),
        kept.roleList.get() ?? this.getRoleList(),
        kept.menusList.get() ?? this.getMenusList(),
        this.hearsPushes || this.AUTH_PUSH_CID(),
      ])
      this.isCompleting = false
    },

    /** Takes an answer only while the session that asked for it lasts. */
    async forThisSession<T>(answer: Promise<T>, take: (answer: T) => unknown) {
      const asked = this.token
      const value = await answer
      if (this.token === asked) await take(value)
    },

    /** Tells the server which phone gets this user's push messages. */
    async AUTH_PUSH_CID() {
      const tell = async (cid: string) => {
        await this.forThisSession(authPushCid({ cid, platform: platform() }), () => (this.hearsPushes = true))
      }
      await this.forThisSession(clientId(), tell).catch(error => console_tag(`[push] ${error}`))
    },

    /** Opens the chat. Without it the rest of the app works. */
    async IM_LOGIN({ userId }: UserRecord) {
      const { token } = this
      const account = async () => {
        // The chat comes back after each break, and may load only now.
        if (this.token !== token) throw { hasSignedOut: true } satisfies ServerError
        const answer = getIMAccount({ userId })
        await this.forThisSession(answer, ({ userID }) => kept.imUserId.set(userID))
        return answer
      }
      await imClient()
        ?.login(account)
        .catch(error => console_tag(`[chat] ${error}`))
    },

    async loadSettings() {
      const { orgExtType, userId: id } = this.userData!
      if (typesWithSettings.includes(orgExtType))
        await this.forThisSession(getFranchiseesSmpleInfo({ id }), this.SET_SETTING)
    },

    /** The employee record, by which approvals recognise the user. */
    async loadEmployee() {
      const take = (employee: EmployeeInfo) => kept.employeeInfo.set((this.employeeInfo = employee))
      await this.forThisSession(getEmployeeInfo(), take)
    },

    async getRoleList() {
      await this.forThisSession(getRoles(), ({ roles, digitalMarketingRole }) => {
        this.SET_ROLELIST(roles)
        kept.digitalMarketingRole.set((this.digitalMarketingRole = digitalMarketingRole))
      })
    },

    async getMenusList() {
      await this.forThisSession(getResource({ timestamp: 0, bundleId: menuBundleId }), ({ list }) => {
        const category = kept.defaultCategoryId.get()
        this.SET_MENUSLIST(
          category ? list.filter(menu => Number(menu.orgCategoryId) === Number(category)) : list,
        )
      })
      return this.menusList
    },
  },
})
