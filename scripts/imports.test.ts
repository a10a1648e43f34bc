import { expect, test } from 'vitest'
// @ts-expect-error the linter loads plain JavaScript only
import { importError } from './imports.mjs'

const visit = 'areas/marketing/crm/visit'

test.each([
  ['areas/pages/task/index.vue', './items'],
  ['areas/pages/task/index.vue', '@/kit/presets/bars/navTabs.vue'],
  ['areas/pages/task/index.vue', '@/areas/pages/components/Shared.vue'],
  [`${visit}/monthPlan/list/index.vue`, `@/${visit}/components/Shared.vue`],
  [`${visit}/index.vue`, '@/areas/marketing/crm/components/Shared.vue'],
  ['areas/pages/index.vue', '@/areas/digitalMarketing'],
  ['areas/digitalMarketing/index.ts', './me/index.vue'],
  ['features/workbench/card.vue', '@/features/account/password.vue'],
  ['utils/dates.ts', '@/locale'],
  ['areas/pages/task/index.test.ts', '@server/testing'],
])('%s may import %s', (file, target) => expect(importError(file, target)).toBeUndefined())

test.each([
  ['areas/pages/task/index.vue', '../login/forms', 'lead down'],
  ['areas/pages/task/index.vue', '@/areas/pages/login/forms', 'subject'],
  ['areas/pages/task/index.vue', '@/areas/svcdesk/components/Rating.vue', 'subject'],
  ['areas/pages/task/index.vue', '@/areas/digitalMarketing', 'subject'],
  ['areas/pages/components/Shared.vue', '@/areas/pages/home/tabs', 'subject'],
  [`${visit}/index.vue`, './monthPlan/states', 'subject'],
  [`${visit}/monthPlan/list/index.vue`, `@/${visit}/states`, 'subject'],
  ['features/account/password.vue', '@/features/workbench/menus', 'each other'],
  ['kit/page/TabStrip.test.ts', '@/kit/presets/bars/navTabs.vue', 'one way'],
  ['features/people/Employee.vue', '@/spare/RadioBox.vue', 'one way'],
  ['areas/pages/task/index.vue', '@server/core/cast', 'Only tests'],
  ['kit/media/PhotoGrid.vue', './testing', 'Only tests'],
])('%s may not import %s', (file, target, reason) => expect(importError(file, target)).toContain(reason))
