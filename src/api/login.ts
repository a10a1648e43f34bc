import { bundleId } from '@/config'
import type { CodeOf } from '@/utils/codes'
import { get, post, put } from './operation'

export type OrgType = 'KORVEL_FACTORY' | 'SOCIAL' | 'INTL_SOCIAL' | 'PARTS_CENTRAL_WAREHOUSE' | 'FRANCHISEE'

/** One organisation of the user. */
export interface OrgRecord {
  id: number
  name: string
  icon?: string
  /** False: the account is disabled in this organisation. */
  valid: boolean
  /** False: the user has left it. */
  workStatus: boolean
  orgExtType: OrgType
  orgCategoryId: number
  /** Filled in by the app from the answer that listed the organisation. */
  userId?: number
  accountId?: number
  accountName?: string
}

const closedTexts = {
  valid: '该账号已被禁用,请联系管理员',
  workStatus: '您现已离职该公司,暂不允许操作此公司数据!',
}

/** Why the user can't work in an organisation; "" when it is open to them. */
export const orgRefusalOf = (
  { valid, workStatus }: Pick<OrgRecord, 'valid' | 'workStatus'>,
  { valid: disabled, workStatus: left } = closedTexts,
) => (valid === false ? disabled : workStatus === false ? left : '')

/** What organisations do, by `orgCategoryId`. Menus and the cards of the workbench depend on it. */
export const orgCategory = { station: 1, exclusiveService: 19, office: 140, tenantMarketing: [144, 150] }

export interface OrgCategory {
  orgCategoryId: number
  orgExtType: OrgType
  aiIntegrate?: boolean
  aiAgentId?: string
  aiAgentName?: string
}

/** The signed-in user in one organisation. */
export interface UserRecord {
  userId: number
  /** A copy of `userId`, added by the app. */
  id?: number
  accountId: number
  accountName: string
  accountAvator: string
  username: string
  name: string
  phone: string
  /** The calling code of the phone number's country: "+86". */
  nationCode: string
  orgId: number
  orgName: string
  orgExtType: OrgType
  orgExtId: number
  categorys: OrgCategory[]
}

export interface TokenAnswer {
  access_token: string
  additional_user: UserRecord
  orgs?: OrgRecord[]
}

/** What a sign-in answers that leaves the choice of the organisation to the app. */
export interface SignInAnswer {
  userId: number
  orgs: OrgRecord[]
  /**
   * @extra Proves this sign-in to `getChooseOrg` for a few minutes. A server that gives none goes by the `userId`.
   */
  ticket?: string
}

export interface SlidePuzzle {
  /** PNG pictures as Base64 text: the one with the gap, and the piece. */
  parentImage: string
  subImage: string
  /** The app draws the piece 15 px below this line of the picture. */
  y: number
}

export interface MenuItem {
  name: string
  code: string
  routeUrl: string
  icon: string
  isShow: boolean
  /** The order on the home page. An entry below 0 isn't shown there. */
  seq: number
  orgCategoryId: number
  orgCategoryName?: string
  /** Permission codes that belong to this entry. */
  children?: { code: string }[]
}

export interface EmployeeInfo {
  name: string
  domainAccount: string
  workNo: string
  deptId?: number
  deptName?: string
}

export interface FranchiseeSettings {
  /** An independent station that is the maker's in all but name: its people may do more. */
  fictitionFlag: boolean
  organizationId: number
}

/** What a user may do in digital marketing. */
export type MarketingRole = 'NONE' | 'SALER' | 'OWNER' | 'OWNERPLUS'

export interface Notice {
  id: number
  catId: number
  catName: string
  title: string
  publishTime: number
  /** Rich text. */
  content: string
  /** Seconds for which it stays open. */
  mustReadTimes?: number
}

/** The app's name in sign-in requests. */
export const clientTag = 'KorvelTruckShopApp'

export type PinPurpose = 'login' | 'resetPwd'
type PhoneNumber = { phone: string; nationCode: string }
/** Where the user has put the piece of the `SlidePuzzle`: its left edge, in pixels of the picture. */
type PuzzleAnswer = number
/** The digits that `appSendPin` has sent to the phone. */
type Pin = string
/** `orgId` is the organisation that the phone was last used in. */
type ThirdParty = { clientTag: string; orgId: number | '' }

const open = { login: false }
const openWithBundle = { login: false, always: { bundleId: bundleId() } }

export const getVerifyPicture = get<{ username: string }, { sliderVerifyDto?: SlidePuzzle }>(
  'api/auth/uaa/oauth/verify/picture',
  open,
)
export const appSendPin = post<
  PhoneNumber & { length: 4; type: 0; checkCode: PuzzleAnswer; optType: PinPurpose }
>('api/auth/uaa/user/v1/auth/cv/app-send-pin', open)

export const captchaLogin = post<PhoneNumber & { captcha: Pin; clientTag: string }, SignInAnswer>(
  'api/auth/uaa/oauth/cv/phone-pin-login',
  openWithBundle,
)
export const PWLogin = post<
  PhoneNumber & { captcha: PuzzleAnswer; password: string; clientTag: string },
  SignInAnswer
>('api/auth/uaa/oauth/cv/phone-password-login', openWithBundle)

/** Signs in with the number of the phone's SIM card, for which the carrier vouches. */
export const oneKey = post<ThirdParty & { openId: string; accessToken: string }, TokenAnswer>(
  'api/auth/uaa/user/v1/auth/app-oneKey-login',
  openWithBundle,
)
/** An empty answer means that the identity isn't bound to a phone number yet. */
export const wechatAuth = post<
  ThirdParty & { accessToken: string; expiresIn: number; openid: string; refreshToken: string },
  TokenAnswer | undefined
>('api/auth/uaa/user/v1/auth/wechat-app-auth-login', openWithBundle)
/** The identity token is what the server trusts; the bare `openid` proves nothing. @open `identityToken` */
export const appleAuth = post<
  ThirdParty & { loginType: 1; openid: string; identityToken: string; nickName: string },
  TokenAnswer | undefined
>('api/auth/uaa/user/v1/auth/apple-app-auth-login', openWithBundle)
export const wechatAuthRegister = post<
  ThirdParty &
    PhoneNumber & {
      verificationCode: Pin
      openid: string
      /** 1: by Apple's identity. */
      loginType: 0 | 1
      channel: string
    },
  TokenAnswer
>('api/auth/uaa/user/v1/auth/cv/wechat-app-auth-register-login', openWithBundle)

/** The address at which the chat platform asks the user whether he wants to sign in. */
export const FeishuOauth = get<
  { appCode: string; pcState: string; h5State: string },
  { h5AuthenticationUrl: string }
>('api/auth/uaa/oauth/thirdParty/authentication/url', openWithBundle)
/** Signs the user in with the `code` that the chat platform has given him. */
export const FeishuUserInfo = get<{ appCode: string; code: string; state: string }, SignInAnswer>(
  'api/auth/uaa/oauth/thirdParty/login',
  openWithBundle,
)

/** Signs the user in to one of his organisations. @open the parameters */
export const getChooseOrg = get<{ orgId: number; userId?: number; ticket?: string }, TokenAnswer>(
  'api/auth/uaa/oauth/chooseOrg',
  openWithBundle,
)
/**
 * Changes the organisation. Needs the token of the present one, which the request layer sends when there is one.
 * @open the parameters
 */
export const switchOrg = get<{ orgId: number }, TokenAnswer>('api/auth/uaa/oauth/switchOrg', openWithBundle)
export const appOauthLogout = get('api/auth/uaa/oauth/logout', open)
export const appResetPassword = post<PhoneNumber & { captcha: Pin; password: string }>(
  'api/auth/uaa/user/v1/auth/cv/app-reset-password',
  { ...open, repeatable: true },
)

/**
 * Tells where to send the user's push notifications: `cid` is the phone's id at the push service.
 * @open the parameters
 */
export const authPushCid = post<{ cid: string; platform: string }>('api/auth/uaa/user/v1/auth/pushCid', {
  neverAsks: true,
})
/** Whether messages of the peer `fromImUserId` raise push notifications for the user. */
export const updatePushRole = post<{
  fromImUserId: string
  toImUserId: string
  bundleId: string
  control: 'ON' | 'OFF'
}>('api/msg/v2/userRole/insertOrUpdatePushRole')
/** `accountId` is the user's own. */
export const getEmployeeInfo = get<{ accountId: number }, EmployeeInfo>('api/org/v1/employee/info')
/**
 * The user's roles. Whoever has nothing to do with leads may have no `digitalMarketingRole`.
 * @open the whole operation
 */
export const getRoles = get<void, { roles: string[]; digitalMarketingRole?: MarketingRole }>(
  'api/org/app/v1/getRoles',
)
/** `id` is the user's. */
export const getFranchiseesSmpleInfo = get<{ id: number }, FranchiseeSettings>(
  'api/4s/v1/app/shop/users/franchisees/franchisee/simpleInfo',
)
/** @open the field with the heading under which the app lists an entry */
export const getResource = get<{ timestamp: 0; bundleId: string }, { list: MenuItem[] }>(
  'api/org/v1/common/resource',
)
/** The user's account for the chat. @open the parameters and the answer */
export const getIMAccount = get<{ userId: number }, { userID: string; userSig: string }>(
  'api/msg/extend/v2/im/register',
)
/** The countries' calling codes. @open the field with a country's name */
export const getListByDictCode = get<void, { data: { dictValue: string; dictLabel: string }[] }>(
  'api/pub/v1/dict/getListByDictCode?dictCode=NATION_CODE',
  open,
)
/** What the user must still read: nothing, or the one notice, or the notice before, the one to read and the next one. */
export const getNoticeList = get<
  { mustRead: 1; readed: 0; targetId?: number; catId?: number },
  [] | [notice: Notice] | [previous: Notice | null, notice: Notice, next: Notice | null]
>('api/4s/v1/mgt/shop/contents/targetDetail')

/** Signs the user in on the computer that shows the QR code. */
export const empowerQrCode = get<{ qrId: string }>(
  'api/auth/uaa/user/v1/auth/qrCode/{qrId}/iKorvel/confirm',
  { repeatable: true, repeatsPath: true },
)
export const scanResults = { scanned: 1, cancelled: 3 } as const
/** Tells the computer that its QR code was scanned, or that the user won't sign in there. */
export const loseEfficacyQrCode = put<{ qrId: string; status: CodeOf<typeof scanResults> }>(
  'api/auth/uaa/user/v1/auth/qrCode/{qrId}/{status}',
  { repeatsPath: true },
)
