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

/** What the tabs of a customer show, by the names that the market's definition has for them. */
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
