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
import { navigation, waitingPages } from '@/runtime/stack'
import { checkDeviceClock } from '@/store/deviceClock'
import { kept, loadedAtSignIn } from '@/store/stored'
import { loadedOnce } from '@/utils/loadedOnce'
import { console_tag } from '@/utils/logger'
import { getAllFun, signInToVideo } from '@/utils/nativeCall'
import { isSame } from '@/utils/form'

declare module '@/runtime/emitter' {
  interface AppEvents {
    quitLogin: void
    /** The user has signed out, or another user or organisation has taken over. */
    memberLeft: void
    /** The user has signed in again after the session had ended. The waiting pages continue. */
    memberBack: void
  }
}

const typesWithSettings: OrgType[] = ['KORVEL_FACTORY', 'SOCIAL', 'PARTS_CENTRAL_WAREHOUSE']

/** The user's choice of an organisation. */
interface Choice {
  org: OrgRecord
  /** The storage key of the current organisation. */
  orgName?: string
  /** The page to open, or "SWITCHORG" to stay on the current one. */
  ROUTE_URL?: string
}

/** The number of the current sign-in. It changes whenever the answers of earlier ones no longer count. */
let signInNumber = 0

/** Loaded once, since the phone adds its listeners each time. */
const ownClientId = loadedOnce(pushClientId)
/** On an iPhone without a connection, the client id never comes. */
const clientId = () => withTimeout(ownClientId, 10_000)

/**
 * Tells the server about a sign-out that it may not know of. Until it does, this phone gets the user's messages. Tried again
 * at the next start, and when the user or the connection is back.
 */
export async function reportSignOut() {
  const token = kept.endedToken.get()
  if (!token) return
  try {
    if (!kept.token.get()) await appOauthLogout(undefined, { headers: { Authorization: `Bearer ${token}` } })
    if (kept.endedToken.get() === token) kept.endedToken.remove()
  } catch {} // the token stays for the next try
}

/** The session of a user in an organisation. It is also stored on the phone, for the next start. */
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
    /** A page of digital marketing that was opened from the home page, until that shows again. */
    digitalRouter: '',
    /** There is a token, but no menus yet. */
    isSettingUp: false,
    isLoadingMissing: false,
    /** The server sends the user's push messages to this phone. */
    getsPushes: false,
  }),

  getters: {
    /** Whether the user has a permission code. Any occurrence in the menu list counts, also within a longer code. */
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

    /** Restores the last session at the start of the app. */
    restore() {
      const userData = kept.userData.get()
      // In a browser, the token ends with its tab, while the user's data stay. On an iPhone, the token outlives a deleted
      // app.
      if (!kept.token.get() || !userData) {
        endStored('signOut')
        return void reportSignOut()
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

    /** Ends the session in the app and at the server. Waiting pages keep the user's data. */
    endSession() {
      const token = kept.token.get()
      if (token) {
        EventBus.emit('quitLogin')
        void imClient()?.logout()
        void getAllFun('login-out')
      }
      if (waitingPages.length) {
        // The role, the menus and what pages have left for each other stay for the waiting pages.
        for (const value of loadedAtSignIn) value.remove()
        this.$patch({ token: '', isSettingUp: false })
      } else {
        endStored('signOut')
        EventBus.emit('memberLeft')
        this.$reset()
      }
      signInNumber++
      if (!token) return
      kept.endedToken.set(token)
      void reportSignOut()
    },

    /**
     * Ends the session and opens the sign-in page as the only one. With `pagesWait`, the other pages come back when the same
     * user signs in, with all typed text, but not in the middle of a switch between organisations.
     */
    QUIT_LOGIN({ pagesWait = false } = {}) {
      const arrival =
        navigation[pagesWait && !this.isSettingUp ? 'suspend' : 'relaunch']('/pages/login/index')
      this.endSession() // comes after the pages were set aside
      return arrival
    },

    /** Begins a sign-in with the request that proves who the user is. An earlier one no longer counts. */
    signIn<T>(proof: Promise<T>) {
      signInNumber++
      return this.forThisSignIn(proof)
    },

    /** Ends a sign-in whose page the user has left. */
    giveUpSignIn() {
      signInNumber++
      if (this.isSettingUp) this.endSession()
    },

    /** Returns the answer, or throws if another sign-in has begun since. */
    async forThisSignIn<T>(answer: Promise<T>): Promise<T> {
      const asked = signInNumber
      await Promise.allSettled([answer])
      if (asked !== signInNumber) throw { hasSignedOut: true } satisfies ServerError
      return answer
    },

    /**
     * Keeps the organisations to choose from. If another user is still signed in, such as after a link, that session ends.
     */
    takeOrganisations(userId: number, orgs: OrgRecord[]) {
      if (this.token && this.userData?.userId !== userId) {
        const categoryOfLink = kept.defaultCategoryId.get()
        this.endSession()
        kept.defaultCategoryId.set(categoryOfLink)
      }
      this.SET_ORGS({ orgList: orgs.map(org => ({ ...org, userId })), orgsName: `orgs_${userId}` })
      return this.orgs
    },

    /** Chooses an organisation after a sign-in without a token. The ticket proves the sign-in. */
    async handleChooseOrg({ ticket, ...choice }: Choice & { ticket?: string }) {
      const { id: orgId, userId } = choice.org
      const answer = getChooseOrg({ orgId, userId, ticket })
      return this.setUp(choice, await this.forThisSignIn(answer))
    },

    /** Chooses an organisation after a sign-in with a token, which may belong to another one. */
    async appLoginOrg({ tokenInfo, ...choice }: Choice & { tokenInfo: TokenAnswer }) {
      const { access_token, additional_user } = tokenInfo
      if (additional_user.orgId === choice.org.id) return this.setUp(choice, tokenInfo)
      const headers = { Authorization: `Bearer ${access_token}` }
      const answer = switchOrg({ orgId: choice.org.id }, { headers })
      return this.setUp(choice, await this.forThisSignIn(answer))
    },

    /** Chooses another organisation for the signed-in user. Returns the menus there. */
    async startSwitchOrgReq(choice: Choice) {
      await this.forThisSession(switchOrg({ orgId: choice.org.id }), answer => this.setUp(choice, answer))
      return this.menusList
    },

    /** Starts the session of a token. Resolves when the menus have loaded, since there is no session without them. */
    async setUp({ org, orgName, ROUTE_URL }: Choice, { access_token, additional_user }: TokenAnswer) {
      const { userId, orgId } = kept.userData.get() ?? {}
      const isSame = userId === additional_user.userId && orgId === additional_user.orgId
      if (!isSame || !waitingPages.length) {
        endStored(waitingPages.length ? 'signOut' : 'switchOrg')
        waitingPages.splice(0) // nobody else must see them
        EventBus.emit('memberLeft')
        // The former menus stay visible until the new ones have loaded.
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
      this.$patch({ getsPushes: false, isSettingUp: true })

      this.loadSettings().catch(error => toast(messageOf(error)))
      void checkDeviceClock(additional_user.userId)
      this.loadEmployee().catch(() => {})
      // Without menus the user is signed out, so a short break of the connection is bridged.
      const getMenus = () =>
        retry(() => this.getMenusList(), {
          retries: 2,
          delay: 1000,
          shouldRetry: () => this.token === access_token,
          signal: AbortSignal.timeout(10_000),
        })
      const menus = Promise.all([getMenus(), this.getRoleList().catch(() => {})]) // the home page needs both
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
        if (!(await navigation.resume())) await navigation.relaunch(link(linkedPage))
        void signInToVideo(additional_user)
      } else if (ROUTE_URL !== 'SWITCHORG') {
        waitingPages.splice(0)
        await navigation.relaunch(link(ROUTE_URL))
      }
      return this.menusList
    },

    /** Loads what the session lacks after a failure or a restart. Runs at the start and whenever another page shows. */
    async loadMissing() {
      if (!this.token || this.isSettingUp || this.isLoadingMissing) return
      this.isLoadingMissing = true
      await Promise.allSettled([
        kept.settings.get() ?? this.loadSettings(),
        kept.employeeInfo.get() ?? this.loadEmployee(),
        kept.roleList.get() ?? this.getRoleList(),
        kept.menusList.get() ?? this.getMenusList(),
        this.getsPushes || this.AUTH_PUSH_CID(),
      ])
      this.isLoadingMissing = false
    },

    /** Uses an answer only if the session is still the same. */
    async forThisSession<T>(answer: Promise<T>, take: (answer: T) => unknown) {
      const { token } = this
      const value = await answer
      if (this.token === token) await take(value)
    },

    /** Tells the server to send the user's push messages to this phone. */
    async AUTH_PUSH_CID() {
      const tell = async (cid: string) => {
        await this.forThisSession(authPushCid({ cid, platform: platform() }), () => (this.getsPushes = true))
      }
      await this.forThisSession(clientId(), tell).catch(error => console_tag(`[push] ${error}`))
    },

    /** Opens the chat. The rest of the app works without it. */
    async IM_LOGIN({ userId }: UserRecord) {
      const { token } = this
      const account = async () => {
        // The chat calls this again after each break of the connection. The user may have signed out since.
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

    /** Loads the employee record, which approvals need. */
    async loadEmployee() {
      const take = (employee: EmployeeInfo) => kept.employeeInfo.set((this.employeeInfo = employee))
      await this.forThisSession(getEmployeeInfo({ accountId: this.userData!.accountId }), take)
    },

    async getRoleList() {
      await this.forThisSession(getRoles(), ({ roles, digitalMarketingRole = 'NONE' }) => {
        this.SET_ROLELIST(roles)
        kept.digitalMarketingRole.set((this.digitalMarketingRole = digitalMarketingRole))
      })
    },

    async getMenusList() {
      await this.forThisSession(getResource({ timestamp: 0, bundleId: menuBundleId }), ({ list }) => {
        const category = kept.defaultCategoryId.get()
        this.SET_MENUSLIST(category ? list.filter(menu => isSame(menu.orgCategoryId, category)) : list)
      })
      return this.menusList
    },
  },
})
