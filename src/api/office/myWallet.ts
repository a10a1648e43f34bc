import { get, type Page, type Paging } from '@/api/operation'

/** "" stands for all accounts together. */
export type AccountType = '' | 'JSB_WALLET' | 'UNION_CHANGE' | 'CREDIT' | 'JSB_ORDER_ACCOUNT'

/** An account that isn't opened has no balance. */
export interface Account {
  canUseBalance?: number
}

/** The organisation's accounts: a field for each `AccountType`, in the same order. Accounts that it hasn't got are missing. */
export interface WalletSummary {
  name: string
  /** The number of the business licence. */
  certificateNo: string
  sxAccount?: Account
  unionAccount?: Account
  creditAccount?: Account
  subAccount?: Account
}

export interface CreditAccount {
  overdraft: number
  usedCredit: number
  availableCredit: number
}

/** The groups of trades that a bill can be filtered by, which is its query's `bizType`. */
export const tradeGroups = { PC_CONSUME: '消费', PC_REFUND: '退款', PC_DEPOSIT: '充值', PC_WITHDRAW: '提现' }

export interface WalletTrade {
  busiSn: string
  bizType: string
  bizTypeDesc: string
  payChannelDesc: string
  remark: string
  finishTime: string
  /** Above 0 is income. */
  payAmount: number
}

export interface WalletTradeDetail extends Omit<WalletTrade, 'bizTypeDesc'> {
  walletPubId: string
  walletName: string
  statusDesc: string
  tradeNo: string
  bizNo: string
  creatorName: string
  createTime: string
  menderName: string
}

/** Which trades a month's bill shows. The `month` is "YYYY-MM". */
export interface BillQuery {
  month: string
  /** All accounts when it is missing. */
  accountType?: AccountType
  bizType?: string
}

/** The pay centre keeps every organisation's wallet under this merchant. */
const ofMerchant = { always: { merchantPubId: 'OGTBC1227' } }
const payCentre = 'api/pay-center/v1/shop/app'

export const walletAccount = get<void, { data?: WalletSummary }>(`${payCentre}/wallet-accounts`, ofMerchant)
export const creditAccount = get<void, { data?: CreditAccount }>(`${payCentre}/credit-account`, ofMerchant)
export const mothStatistics = get<BillQuery, { data?: { totalOut: number; totalIn: number } }>(
  `${payCentre}/trade/moth-statistics`,
  ofMerchant,
)
export const mothTrades = get<BillQuery & Paging, Page<WalletTrade>>(
  `${payCentre}/trade/moth-trades`,
  ofMerchant,
)
export const mothDetail = get<{ busiSn: string }, { data?: WalletTradeDetail }>(
  `${payCentre}/trade-detail`,
  ofMerchant,
)

/** Who looks after the wallet of the organisation with this licence. */
export const businessLicenseNo = get<
  { businessLicenseNo: string },
  { data?: { name: string; phone: string } }
>('api/org/v1/org/owner/businessLicenseNo')
