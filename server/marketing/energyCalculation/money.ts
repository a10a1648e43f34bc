/*
 * Works out the money side of a calculation: a five-year comparison of fuel and electric fleets,
 * and the payback of an investment in electric trucks. Both functions depend on nothing but their
 * parameters and store nothing. They calculate in plain currency units and convert to units of
 * 10,000 at the end, so intermediate products aren't rounded by the conversion.
 */
import { mapValues, range } from 'es-toolkit'
import type { PaybackParams, PaybackResult, TcoParams } from '@/api/marketing/energyCalculation'
import { divide, minus, plus } from '@/utils/money'
import { loanOf, withoutTax } from '@server/marketing/loans'

/**
 * divide rounds to two decimals, so rates and further products have to be applied before this
 * step.
 */
const inTenThousands = (amount: number) => divide(amount, 1e4)

/**
 * Rates are in percent: 13 means 13 percent, not a factor of 0.13.
 */
export const defaultTaxRates = {
  vehiclePurchaseTax: 0,
  vehicleValueAddedTax: 13,
  hangCarPurchaseTax: 5,
  hangCarValueAddedTax: 13,
  projectTotalValueAddedTax: 9,
  monthIncomeTax: 9,
  operationElectricityTax: 13,
  vehicleInsuranceTax: 6,
  tireChangeTax: 13,
  monthCostComprehensiveTax: 3,
}

/** Compares the costs of fuel trucks and electric ones over five years. */
export function compareCosts(given: TcoParams) {
  const yearlyTrips = given.vehicleNum * given.tirpNum * given.yearWorkDays
  const [oil, electric] = (['oil', 'electric'] as const).map(kind => {
    // Units of energy for one trip there and back, such as 100 km × 0.4 l + 100 km × 0.3 l = 70 l.
    const perTrip =
      given[`${kind}OutMileage`] * given[`${kind}OutEnergyConsumption`] +
      given[`${kind}BackMileage`] * given[`${kind}BackEnergyConsumption`]
    return {
      price: given.vehicleNum * given[`${kind}VehiclePrice`],
      yearlyCost: yearlyTrips * perTrip * given[`${kind}EnergyPrice`],
      yearlyCarbon: yearlyTrips * perTrip * given[`${kind}CarbonEmissionCoefficient`],
    }
  })
  const surcharge = electric.price - oil.price
  const saving = oil.yearlyCost - electric.yearlyCost
  const carbon = (oil.yearlyCarbon - electric.yearlyCarbon) * given.carbonIntegralBenefit
  // The end of range is excluded, so the last year is 5. Starting from 0 adds an entry for the
  // purchase alone.
  const cumulative = (firstYear: number, yearly: number, atFirst = 0) =>
    range(firstYear, 6).map(year => ({ year, cost: inTenThousands(atFirst + year * yearly) }))
  // The period is 0 when the electric fleet costs no more to buy or to run. It is null when there
  // is a disadvantage but no yearly saving, which also avoids dividing by 0.
  return {
    ...given,
    differenceBackPeriod: surcharge <= 0 && saving >= 0 ? 0 : saving > 0 ? divide(surcharge, saving) : null,
    carbonBenefit: inTenThousands(5 * carbon),
    oilCostList: cumulative(0, oil.yearlyCost, oil.price),
    electricCostList: cumulative(0, electric.yearlyCost, electric.price),
    electricCarbonBenefitList: cumulative(1, saving),
    oilCarbonBenefitList: cumulative(1, carbon),
  }
}

/**
 * How long an investment takes to pay off, without the taxes that a business gets back. Only the interest of the
 * instalments is a cost.
 */
export function payBack(given: PaybackParams): PaybackResult {
  const fleet = given.vehicleNum
  const trucks = withoutTax(fleet * given.vehiclePrice, given.vehicleValueAddedTax)
  const trailers = withoutTax(fleet * given.hangCarPrice, given.hangCarValueAddedTax)
  // Purchase tax is charged on the prices without value added tax, and still in full units,
  // because mapValues converts the rows afterwards.
  const investment = mapValues(
    {
      trucks,
      trailers,
      purchaseTax: (trucks * given.vehiclePurchaseTax + trailers * given.hangCarPurchaseTax) / 100,
      charging: withoutTax(
        given.chargePileBuildNum * given.chargePileSingleBuildPrice + given.siteCost,
        given.projectTotalValueAddedTax,
      ),
    },
    inTenThousands,
  )

  const monthlyTrips = fleet * given.monthWorkDays * given.tirpNum
  const income = withoutTax(
    monthlyTrips * given.averageTransportVolume * given.freightPrice,
    given.monthIncomeTax,
  )
  const kWh = monthlyTrips * given.lineTotalMileage * given.energyConsumption
  // Both loans are for a single vehicle; the interest is multiplied by the fleet below.
  const truckLoan = loanOf(
    given.vehiclePrice,
    given.buyCarFirstPay,
    given.yearInterestRate,
    given.repaymentPeriod,
  )
  const trailerLoan = loanOf(
    given.hangCarPrice,
    given.buyCarHangCarFirstPay,
    given.hangCarYearInterestRate,
    given.hangCarRepaymentPeriod,
  )
  // All rows are per month, hence the yearly insurance divided by 12.
  const costs = mapValues(
    {
      drivers: monthlyTrips * given.tirpDriverSalary,
      electricity: withoutTax(
        kWh * (given.electricityPrice + given.servicePrice),
        given.operationElectricityTax,
      ),
      insurance: withoutTax((fleet * given.vehicleInsuranceYear) / 12, given.vehicleInsuranceTax),
      management: given.managementNum * given.managementAvgSalary,
      interest: fleet * (truckLoan.monthlyInterest + trailerLoan.monthlyInterest),
      repairs: fleet * given.vehicleRepairFee,
      tires: withoutTax(fleet * given.vehicleTireChangeFee, given.tireChangeTax),
      risk: fleet * given.vehicleRiskReserve,
      other: fleet * given.vehicleOtherFee,
      tax: (income * given.monthCostComprehensiveTax) / 100,
    },
    inTenThousands,
  )

  // The totals add the rounded rows, so they agree with the rows that are shown.
  const [totalInvestment, totalCost] = [investment, costs].map(rows => plus(...Object.values(rows)))
  const monthIncome = inTenThousands(income)
  const monthProfit = minus(monthIncome, totalCost)
  // In years, since the monthly profit is multiplied by 12. Without a profit there is no payback,
  // and the period is null.
  const paybackPeriod = monthProfit > 0 ? divide(totalInvestment, 12 * monthProfit) : null
  return { investment, totalInvestment, costs, totalCost, monthIncome, monthProfit, paybackPeriod }
}
