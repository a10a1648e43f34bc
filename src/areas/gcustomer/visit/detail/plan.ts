import { pick } from 'es-toolkit'
import type { MasterCustomer } from '@/api/gcustomer/crm'
import { isToCustomer, visitTypes, type NewVisit } from '@/api/visits'
import { timeFields } from '@/features/visits/markets/international'
import type { Plan } from '@/features/visits/plan'

const masterFields = (customer: MasterCustomer) => ({
  mcsName: customer.mcs_name,
  mcsEnglishName: customer.mcs_englishname,
  mcsareaNameNameNameCode: customer.mcs_areaNameNameNamecode,
  mcsareaNameNameName: customer.mcs_areaNameNameName,
  mcsRegionCode: customer.mcs_regioncode,
  mcsRegionName: customer.mcs_regionname,
  mcsCountry: customer.mcs_country,
  mcsCountryCode: customer.mcs_countrycode,
  mcsAccountStage: customer.mcs_accountstage,
  mcsAccountType: customer.mcs_accounttype,
  mcsAccountCategory: customer.mcs_accountcategory,
  sapNumber: customer.mcs_sapnumber,
})

/** The request for a new visit, to a customer of the book, or else of the master data. */
export function requestOf(plan: Plan, master?: MasterCustomer): NewVisit {
  const { visitType, goalList, customerId, customerName: mcsName } = plan
  const time = timeFields(plan.address.actTime)
  const fullAddress = plan.address.address
  const address = visitType === visitTypes.cold ? time : { ...plan.address, fullAddress, ...time }
  const request = { visitType, version: 3, goalList, address }
  if (!isToCustomer(visitType)) return request
  const customer = customerId ? { customerId, mcsName } : master && masterFields(master)
  const details = {
    ...pick(plan, ['intervieweeName', 'intervieweePhone', 'planResult']),
    fullAddress,
    nationName: '',
  }
  return { ...request, ...customer, ...details }
}
