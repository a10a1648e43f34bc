// The stations' books count in cents, and their pages show yuan.
import { round, times, type Amount } from '@/utils/money'

export const toCents = (yuan: Amount) => round(times(yuan, 100), 0)
export const toYuan = (cents: number) => cents / 100
