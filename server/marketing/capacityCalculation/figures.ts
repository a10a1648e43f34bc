/*
 * Turns the inputs of a transport plan into its investment, monthly income, monthly costs and
 * return. Loans for one truck and one trailer are worked out first and then multiplied by the
 * fleet. Rows are rounded before they are added, and the totals are built from groups of rows, so
 * whatever is put into such a group enters its total.
 */
import { mapValues } from 'es-toolkit'
import type { PlanInputs } from '@/api/marketing/capacityCalculation'
import { divide, minus, plus, round } from '@/utils/money'
import { loanOf, withoutTax } from '@server/marketing/loans'

/**
 * The discount and the tax ratio are percentages, the price of a station is in 万元.
 */
export const defaultSettings = { trailerTaxDiscount: 50, stationUnitPrice: 12, taxRatio: 3 }
export type Settings = typeof defaultSettings

/** In percent. */
const taxes = { goods: 13, transport: 9, purchase: 10 }

type Loan = ReturnType<typeof loanOf>
const rounded = <Name extends string>(amounts: Record<Name, number>) => mapValues(amounts, one => round(one))

/**
 * Truck and trailer get names of their own for the same loan fields, because both sets are spread
 * into one record.
 */
export const truckFigures = ({ down, loan, instalment, interest }: Loan) =>
  rounded({ truckDown: down, truckLoan: loan, truckMonthSupply: instalment, truckLoanInterest: interest })
export const trailerFigures = ({ down, loan, instalment, interest }: Loan) =>
  rounded({
    trailerDown: down,
    trailerLoan: loan,
    trailerMonthSupply: instalment,
    trailerLoanInterest: interest,
  })

/** All in 万元. Each total is the sum of its rows as they are shown. */
export function figuresOf(plan: PlanInputs, settings: Settings) {
  const fleet = plan.truckQuantity
  const truck = loanOf(plan.truckUnitPrice, plan.downRatio, plan.annualRate, plan.payCycle)
  const trailer = loanOf(
    plan.trailerUnitPrice,
    plan.trailerDownRatio,
    plan.trailerAnnualRate,
    plan.trailerPayCycle,
  )
  // Kept unrounded, as the purchase tax is reckoned from it: ten trailers at 11.3 are 113 / 1.13 =
  // 100 without tax, and 100 × 10% × 50% = 5 is the tax.
  const trailers = withoutTax(fleet * plan.trailerUnitPrice, taxes.goods)
  const investment = rounded({
    truckTotalCost: withoutTax(fleet * plan.truckUnitPrice, taxes.goods),
    trailerTotalCost: trailers,
    trailerTotalTax: trailers * (taxes.purchase / 100) * (1 - settings.trailerTaxDiscount / 100),
    stationTotalCost: plan.stationNum * settings.stationUnitPrice,
  })

  const monthlyTrips = fleet * plan.runDayOfMonth * plan.timesOfDay
  // The fee per ton includes tax and is in 元: 1,000 trips × 30 tons × 21.8 is 654,000, or 600,000
  // without tax, shown as 60.
  const monthIncome = round(withoutTax(monthlyTrips * plan.tonEveryTime * plan.tonFee, taxes.transport) / 1e4)
  // Held apart from the costs, which take just its sum, since the principal is needed again for
  // the return.
  const mortgage = rounded({
    mortgagePrincipal: fleet * (truck.monthlyPrincipal + trailer.monthlyPrincipal),
    truckInterest: fleet * truck.monthlyInterest,
    trailerInterest: fleet * trailer.monthlyInterest,
  })
  // All amounts are for one month, so the yearly insurance is divided by 12. Electricity counts
  // the way there and back, hence the factor 2.
  const inYuan = {
    salaryMonthCost: monthlyTrips * plan.salaryEveryTime,
    electricTotalCost:
      monthlyTrips * 2 * plan.oneWay * plan.electricPerKm * (plan.electricUnitPrice + plan.serviceUnitPrice),
    insuranceTotalCost: (fleet * plan.insurance) / 12,
    managerTotalCost: plan.managerNum * plan.managerSalary,
    maintenanceTotalCost: fleet * plan.maintenanceCost,
    tireTotalCost: fleet * plan.tireReplacementCost,
    riskPreparationTotal: fleet * plan.riskPreparation,
    otherTotalCost: fleet * plan.otherCost,
  }
  const costs = {
    ...mapValues(inYuan, yuan => divide(yuan, 1e4)),
    mortgage: plus(...Object.values(mortgage)),
    totalTax: round((monthIncome * settings.taxRatio) / 100),
  }

  const projectCost = plus(...Object.values(investment))
  const totalCost = plus(...Object.values(costs))
  // With a profit of 18 and a principal of 11.3 a month, the return is 12 × 29.3 = 351.6 a year.
  // An investment of 653 is then paid back in 1.86 years.
  const monthGrossProfit = minus(monthIncome, totalCost)
  // Repaying the principal is a part of paying the investment back, not a cost on top of it.
  const yearlyReturn = 12 * (monthGrossProfit + mortgage.mortgagePrincipal)
  // Without a positive return there is no payback period, and without an investment no rate of
  // return, which also avoids dividing by zero.
  return {
    ...truckFigures(truck),
    ...trailerFigures(trailer),
    ...investment,
    ...mortgage,
    ...costs,
    projectCost,
    monthIncome,
    totalCost,
    monthGrossProfit,
    investPaybackPeriod: yearlyReturn > 0 ? divide(projectCost, yearlyReturn) : undefined,
    returnOfInvestment: projectCost ? divide(100 * yearlyReturn, projectCost) : undefined,
  }
}
