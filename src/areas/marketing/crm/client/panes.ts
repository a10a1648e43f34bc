import type { Component } from 'vue'
import cardTransportCapacity from '@/components/customerBook/cardTransportCapacity.vue'
import CompletionRecord from '@/components/customerBook/CompletionRecord.vue'
import tabContacts from '@/components/customerBook/tabContacts.vue'
import tabCustomerAddress from '@/components/customerBook/tabCustomerAddress.vue'
import tabCustomerRequirement from '@/components/customerBook/tabCustomerRequirement.vue'
import tabExistingVehicles from '@/components/customerBook/tabExistingVehicles.vue'
import tabPainPoint from '@/components/customerBook/tabPainPoint.vue'
import tabRemark from '@/components/customerBook/tabRemark.vue'
import tabSubFleet from '@/components/customerBook/tabSubFleet.vue'
import tabUserTag from '@/components/customerBook/tabUserTag.vue'
import tabVisitRecord from '@/components/customerBook/tabVisitRecord.vue'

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
