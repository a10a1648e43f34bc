import { omit } from 'es-toolkit'
import type { PropertyDemand } from '@/api/customerBook'
import type { Encounter } from '@/api/tenantMarketing/encounters'
import { stored } from '@/device/storage'

/** The reception or cold visit that is becoming a customer, for the form that opens next. */
export const transferData = stored<Encounter>('transfer-data', { until: 'switchOrg' })

/** For another record. With its id, saving that would change the original. */
export const copyOfDemand = (demand: PropertyDemand = {}): PropertyDemand => omit(demand, ['id'])
