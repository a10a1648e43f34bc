import AssistantFunctionsTabsItem from '@/areas/marketing/crm/customerResourceMap/components/assistantFunctionsTabsItem.vue'
import { samples } from '@/gallery/samples'

export default samples(AssistantFunctionsTabsItem, { tools: {} })
