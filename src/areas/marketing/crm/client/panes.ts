import type { Component } from 'vue'
import cardTransportCapacity from '@/features/customerBook/cardTransportCapacity.vue'
import CompletionRecord from '@/features/customerBook/CompletionRecord.vue'
import tabContacts from '@/features/customerBook/tabContacts.vue'
import tabCustomerAddress from '@/features/customerBook/tabCustomerAddress.vue'
import tabCustomerRequirement from '@/features/customerBook/tabCustomerRequirement.vue'
import tabExistingVehicles from '@/features/customerBook/tabExistingVehicles.vue'
import tabPainPoint from '@/features/customerBook/tabPainPoint.vue'
import tabRemark from '@/features/customerBook/tabRemark.vue'
import tabSubFleet from '@/features/customerBook/tabSubFleet.vue'
import tabUserTag from '@/features/customerBook/tabUserTag.vue'
import tabVisitRecord from '@/features/customerBook/tabVisitRecord.vue'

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
