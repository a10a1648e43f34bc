import type { Component } from 'vue'
import cardTransportCapacity from '@/features/customerBook/cards/cardTransportCapacity.vue'
import CompletionRecord from './CompletionRecord.vue'
import tabContacts from './tabContacts.vue'
import tabCustomerAddress from './tabCustomerAddress.vue'
import tabCustomerRequirement from './tabCustomerRequirement.vue'
import tabExistingVehicles from './tabExistingVehicles.vue'
import tabPainPoint from './tabPainPoint.vue'
import tabRemark from './tabRemark.vue'
import tabSubFleet from './tabSubFleet.vue'
import tabUserTag from './tabUserTag.vue'
import tabVisitRecord from './tabVisitRecord.vue'

/** The components of a customer's tabs, by the names in the markets' definitions. */
export const panes: Record<string, Component> = {
  cardTransportCapacity,
  CompletionRecord,
  tabContacts,
  tabCustomerAddress,
  tabCustomerRequirement,
  tabExistingVehicles,
  tabPainPoint,
  tabRemark,
  tabSubFleet,
  tabUserTag,
  tabVisitRecord,
}
