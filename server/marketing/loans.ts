/*
 * Works out instalment loans and prices without tax, in plain unrounded numbers.
 */
import { refuseUnless } from '@server/core/refusal'

/** A purchase paid in equal monthly instalments. The ratio and the rate are percentages. */
export function loanOf(price: number, downRatio: number, annualRate: number, months: number) {
  refuseUnless(price >= 0 && annualRate >= 0 && annualRate <= 100, '请检查单价和年化利率')
  refuseUnless(downRatio >= 0 && downRatio <= 100, '首付比例应在0到100之间')
  const down = (price * downRatio) / 100
  // Nothing is borrowed, so months isn't checked and may be anything.
  if (downRatio === 100)
    return { down, loan: 0, instalment: 0, interest: 0, monthlyPrincipal: 0, monthlyInterest: 0 }

  refuseUnless(Number.isInteger(months) && months > 0, '还款周期必须是大于0的整数')
  const loan = price - down
  const rate = annualRate / 1200
  // At 12% the monthly rate is 0.01, and 120000 over 12 months gives about 10661.85. A rate of 0
  // would divide 0 by 0, hence the plain division.
  const instalment = rate ? (loan * rate) / (1 - (1 + rate) ** -months) : loan / months
  const interest = instalment * months - loan
  return {
    down,
    loan,
    instalment,
    interest,
    monthlyPrincipal: loan / months,
    monthlyInterest: interest / months,
  }
}

/**
 * 113 at 13 percent gives 100.
 */
export const withoutTax = (amount: number, percent: number) => amount / (1 + percent / 100)
