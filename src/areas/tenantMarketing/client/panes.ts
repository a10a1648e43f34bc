import type { Component } from 'vue'
import tabInvestmentDemand from './tabInvestmentDemand.vue'

/** Only a company gets labels and a remark when it is created. The others have those tabs, but nothing in them. */
const nothing: Component = { inheritAttrs: false, render: () => null }

export const ownPanes = { tabInvestmentDemand, noTags: nothing, noRemark: nothing }
