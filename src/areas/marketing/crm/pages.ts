import { definePages } from '@/runtime/pages'

export default definePages('/marketing/crm', {})
