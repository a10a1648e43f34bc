import type { Component } from 'vue'
import tabInvestmentDemand from './tabInvestmentDemand.vue'

/** Fills the tabs for labels and remark, which only a new company uses. */
const nothing: Component = { inheritAttrs: false, render: () => null }

export const ownPanes = { tabInvestmentDemand, noTags: nothing, noRemark: nothing }
