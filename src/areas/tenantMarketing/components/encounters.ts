import { omit } from 'es-toolkit'
import type { PropertyDemand } from '@/api/customerBook'
import type { Encounter } from '@/api/tenantMarketing/encounters'
import { handOver } from '@/kit/page/handOver'

/** The reception or cold visit that is becoming a customer, for the form that opens next. */
export const transferData = handOver<Encounter>('transfer-data')

/** Copies a demand for another record, without the id of the original. */
export const copyOfDemand = (demand: PropertyDemand = {}): PropertyDemand => omit(demand, ['id'])
