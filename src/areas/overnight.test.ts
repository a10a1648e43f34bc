import { test, vi } from 'vitest'
import type { Address } from '@/runtime/pages'
import { mountPage, switchApps } from '@/testing/page'
import { cast, type Actor } from '@server/core/cast'
import { signInAs } from '@server/testing'
import { allPages } from '.'

test.each<[Address, Actor, before: string, after: string]>([
  ['/marketing/crm/visit/monthPlan/list/index', cast.salesperson, '2026年', '2027年'],
  ['/marketing/crm/visit/planReview/list', cast.salesperson, '2026年', '2027年'],
  ['/marketing/crm/visit/lostOrders/index', cast.salesperson, '2026年11月', '2026年12月'],
  ['/marketing/crm/visit/plan', cast.salesperson, '2026年12月', '2027年01月'],
  ['/marketing/crm/tomorrowPlan/index', cast.salesperson, '2027-01-01', '2027-01-02'],
  ['/serviceStation/employeeManage/workMatter/icsList', cast.engineer, '2026-11-30', '2026-12-01'],
  [
    '/serviceStation/terminalSales/receiptVoucher/paymentRecordList',
    cast.serviceAdvisor,
    '2026-09-30',
    '2026-10-01',
  ],
  ['/serviceStation/employeeManage/plan/visitPlan', cast.engineer, '2026年12月', '2027年01月'],
  ['/serviceStation/accessoryBonusCalc/index', cast.stationManager, '2026-01', '2027-01'],
  ['/serviceStation/remoteSupport/workStatistics', cast.engineer, '月3 发起次数', '月0 发起次数'],
  [
    '/serviceStation/toolManagement/toolManagement/index',
    cast.headquarters,
    '最后更新：2026-12-31',
    '最后更新：2027-01-01',
  ],
  [
    '/serviceStation/toolManagement/toolManagement/assessment/index',
    cast.headquarters,
    '2026年度',
    '2027年度',
  ],
  ['/futureMade/inspectionReport/index', cast.factoryClerk, '2026年12月31日', '2027年01月01日'],
  ['/serviceStation/toolManagement/common/handover/new', cast.engineer, '2026-12-31', '2027-01-01'],
  [
    '/serviceStation/toolManagement/toolManagement/inventory/new',
    cast.headquarters,
    '2026-12-31',
    '2027-01-01',
  ],
  ['/svcdesk/problem/index', cast.serviceAdvisor, '2026年12月31日', '2027年01月02日'],
  ['/svcdesk/problem/personal', cast.serviceAdvisor, '2026年12月31日', '2027年01月02日'],
])('%s, left open overnight, moves on with the date', async (address, user, before, after) => {
  vi.setSystemTime('2026-12-31 18:00')
  await signInAs(user)
  const { default: view } = await allPages[address].view()
  const page = await mountPage(view)
  await page.shows(before)

  vi.setSystemTime('2027-01-01 08:00')
  await switchApps()
  await page.shows(after)
})
