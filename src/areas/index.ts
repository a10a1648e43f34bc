import type { Page } from '@/runtime/pages'
import digitalMarketing from './digitalMarketing/pages'
import crm from './marketing/crm/pages'
import office from './office/pages'
import pages from './pages/pages'
import serviceStation from './serviceStation/pages'
import svcdesk from './svcdesk/pages'

/** Every page of the app by its address. */
export const allPages: Record<string, Page> = {
  ...crm,
  ...digitalMarketing,
  ...office,
  ...pages,
  ...serviceStation,
  ...svcdesk,
}
