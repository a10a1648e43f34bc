import { createHash } from 'node:crypto'
import { range } from 'es-toolkit'
import { signedIn } from '@/api/audience'
import {
  businessLicenseNo,
  creditAccount,
  mothDetail,
  mothStatistics,
  mothTrades,
  tradeGroups,
  walletAccount,
  type Account,
  type AccountType,
  type WalletSummary,
} from '@/api/office/myWallet'
import { minus, plus, sumOf } from '@/utils/money'
import { demoPassword } from '@server/core/cast'
import { now, timeText } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import { pageOf } from '@server/core/lists'
import { isWorking, members, organisations, users } from '@server/core/people'
import { refuseUnless } from '@server/core/refusal'
import { digest } from '@server/core/secret'
import { serve } from '@server/core/serve'

const accountKeys = {
  JSB_WALLET: 'sxAccount',
  UNION_CHANGE: 'unionAccount',
  CREDIT: 'creditAccount',
  JSB_ORDER_ACCOUNT: 'subAccount',
} satisfies Partial<Record<AccountType, keyof WalletSummary>>
type Kind = keyof typeof accountKeys

interface Wallet {
  orgId: number
  certificateNo: string
  /** The balance of each type of account. Null for an account that isn't open yet. */
  balances: Partial<Record<Kind, number | null>>
  overdraft: number
  /** A member's id. */
  administratorId: number
  /** The digest of the payment password as the app sends it. */
  payPassword: string
}

export const wallets = collection<Wallet>('wallets', () =>
  organisations.all().map(({ id: orgId }, index) => {
    const staff = members.where('orgId', orgId)
    return {
      orgId,
      certificateNo: `91330100MA2K${4100 + index}X`,
      balances: {
        JSB_WALLET: 268_430.5 + index * 1200,
        UNION_CHANGE: null,
        CREDIT: 341_500,
        ...(index === 0 && { JSB_ORDER_ACCOUNT: 0 }),
      },
      overdraft: 500_000,
      administratorId: (staff.find(isWorking) ?? staff[0]).id,
      payPassword: digest(createHash('md5').update(demoPassword).digest('base64')),
    }
  }),
)

interface Trade {
  orgId: number
  accountType: Kind
  group: keyof typeof tradeGroups
  bizType: string
  remark: string
  payAmount: number
  time: number
  /** The name of the person who has made the trade, if not the administrator. */
  madeBy?: string
}

const demoTrades: [Kind, Trade['group'], bizType: string, remark: string, payAmount: number][] = [
  ['JSB_WALLET', 'PC_CONSUME', 'PC_PAY', '配件采购', -3680.5],
  ['CREDIT', 'PC_CONSUME', 'PC_DEDUCT', '备件铺货', -12_400],
  ['JSB_WALLET', 'PC_DEPOSIT', 'PC_SETTLE_IN', '服务费结算', 8260],
  ['JSB_WALLET', 'PC_CONSUME', 'PC_PAY', '救援物资', -890],
  ['JSB_WALLET', 'PC_REFUND', 'PC_REFUND', '配件退货', 640.25],
  ['CREDIT', 'PC_DEPOSIT', 'PC_TRANSFER_IN', '授信还款', 20_000],
  ['JSB_WALLET', 'PC_WITHDRAW', 'PC_WITHDRAW', '提现到银行卡', -5000],
  ['JSB_WALLET', 'PC_DEPOSIT', 'PC_DEPOSIT', '账户充值', 30_000],
]
const channelTexts: Record<Kind, string> = {
  JSB_WALLET: '岚川银行',
  UNION_CHANGE: '银联',
  CREDIT: '授信账户',
  JSB_ORDER_ACCOUNT: '虚拟账户',
}

const hour = 3_600_000

/** Demo trades: many lately, and some in each of the last twelve months. */
export const trades = collection<Trade>('walletTrades', () =>
  wallets.demo().flatMap(({ orgId }) =>
    range(64).map(index => {
      const [accountType, group, bizType, remark, payAmount] = demoTrades[index % demoTrades.length]
      const time = now() - 2 * index ** 2 * hour
      return { orgId, accountType, group, bizType, remark, payAmount, time }
    }),
  ),
)

const walletOf = (orgId: number) => wallets.find(one => one.orgId === orgId)!

export const taxNoOf = (orgId: number) => walletOf(orgId).certificateNo
export const orgWithTaxNo = (taxNo: string) => wallets.find(one => one.certificateNo === taxNo)?.orgId
const administratorOf = ({ administratorId }: Wallet) => members.get(administratorId)!
/** The phone that gets the code for a payment on credit. */
export const creditPhoneOf = (orgId: number) => users.get(administratorOf(walletOf(orgId)).userId)!.phone
export const isPayPassword = (orgId: number, sent: string) => walletOf(orgId).payPassword === digest(sent)

/** Gives credit back, or draws on it if the amount is negative. */
export function moveCredit(orgId: number, payAmount: number, remark: string, madeBy?: string) {
  const { id, balances } = walletOf(orgId)
  const CREDIT = plus(balances.CREDIT, payAmount)
  refuseUnless(CREDIT >= 0, '授信额度不足')
  wallets.update(id, { balances: { ...balances, CREDIT } })
  const [group, bizType] =
    payAmount < 0 ? (['PC_CONSUME', 'PC_PAY'] as const) : (['PC_REFUND', 'PC_REFUND'] as const)
  trades.insert({ orgId, accountType: 'CREDIT', group, bizType, remark, payAmount, time: now(), madeBy })
}

interface BillQuery {
  month?: string
  accountType?: string
  bizType?: string
}
const billOf = (orgId: number, { month = '', accountType, bizType }: BillQuery) =>
  trades
    .all(
      trade =>
        trade.orgId === orgId &&
        timeText(trade.time).startsWith(month) &&
        (!accountType || trade.accountType === accountType) &&
        (!bizType || trade.group === bizType),
    )
    .sort((a, b) => b.time - a.time)

const serialOf = (id: number) => `KV${String(id).padStart(10, '0')}`

serve(walletAccount, signedIn, (_, { org }) => {
  const { certificateNo, balances } = walletOf(org.id)
  const accounts = Object.entries(balances).map(([kind, canUseBalance]): [string, Account] => [
    accountKeys[kind as Kind],
    { canUseBalance: canUseBalance ?? undefined },
  ])
  return { data: { name: org.name, certificateNo, ...Object.fromEntries(accounts) } }
})

serve(businessLicenseNo, signedIn, ({ businessLicenseNo: certificateNo }, { org }) => {
  const wallet = walletOf(org.id)
  if (wallet.certificateNo !== certificateNo) return {}
  const { userId, name } = administratorOf(wallet)
  return { data: { name, phone: users.get(userId)!.phone } }
})

serve(creditAccount, signedIn, (_, { org }) => {
  const { overdraft, balances } = walletOf(org.id)
  const availableCredit = balances.CREDIT ?? 0
  return { data: { overdraft, availableCredit, usedCredit: minus(overdraft, availableCredit) } }
})

/** The month's totals of all types of trade, also of those that the bill leaves out. */
serve(mothStatistics, signedIn, ({ month, accountType }, { org }) => {
  const amounts = billOf(org.id, { month, accountType }).map(trade => trade.payAmount)
  const total = (some: number[]) => sumOf(some, Math.abs)
  return {
    data: {
      totalIn: total(amounts.filter(amount => amount > 0)),
      totalOut: total(amounts.filter(amount => amount <= 0)),
    },
  }
})

const shownTrade = ({ id, bizType, accountType, remark, time, payAmount }: Stored<Trade>) => ({
  busiSn: serialOf(id),
  bizType,
  payChannelDesc: channelTexts[accountType],
  remark,
  finishTime: timeText(time),
  payAmount,
})

serve(mothTrades, signedIn, (query, { org }) =>
  pageOf(billOf(org.id, query), query, trade => ({
    ...shownTrade(trade),
    bizTypeDesc: tradeGroups[trade.group],
  })),
)

serve(mothDetail, signedIn, ({ busiSn }, { org }) => {
  const trade = trades.find(one => one.orgId === org.id && serialOf(one.id) === busiSn)
  if (!trade) return {}
  const name = trade.madeBy ?? administratorOf(walletOf(org.id)).name
  return {
    data: {
      ...shownTrade(trade),
      walletPubId: `W${String(org.id).padStart(8, '0')}`,
      walletName: org.name,
      statusDesc: '交易成功',
      tradeNo: `T${busiSn}`,
      bizNo: `B${busiSn}`,
      creatorName: name,
      createTime: timeText(trade.time - hour / 60),
      menderName: name,
    },
  }
})
