import { expect, test } from 'vitest'
import { firstWrong } from '@/utils/checks'
import { contactChecks } from './digitalMarketing/recommend'
import { tomorrowChecks, workLogChecks, type TomorrowPlanRow } from './marketing/dailyWork'
import { relationChecks } from './marketing/lostOrders'
import { closingChecks } from './marketing/regionalLeadPool'
import { borrowChecks } from './serviceStation/borrowOrder'
import { completionChecks, updateTypes } from './svcdesk/reservation'
import { taskChecks } from './task'

const blanks = ' '.repeat(12)
const phone = '13700000000'
const time = '2026-12-15 09:00:00'
const log = { dateBegin: time, dateEnd: time, workType: 1, content: blanks, attachments: [] }
const visit = { customerId: 1, planVisitTime: time, province: '33', visitType: 1, planResult: blanks }
const place = { province: '浙江省', city: '杭州市', district: '西湖区', address: blanks }
const task = {
  projectName: '回访',
  checkDate: time,
  projectBelongName: '专项任务',
  projectStartDeptName: '销售部',
  projectDesc: blanks,
  people: { missionLeader: [1], supervisor: [1], mainOwner: [1], directOwner: [], undertakeUser: [] },
}

test.each([
  ['请输入关联原因', relationChecks(blanks)],
  ['请输入工作内容', workLogChecks(log)],
  ['简要描述拜访计划内容', tomorrowChecks([visit as TomorrowPlanRow])],
  ['请输入任务内容', taskChecks(task)],
  ['请输入异常完工原因', completionChecks({ id: 1, type: updateTypes.giveUp, cancelReason: blanks })],
])('blanks alone are no text: %s', (message, checks) => expect(firstWrong(checks)).toBe(message))

test.each([
  ['the name of a contact', contactChecks(blanks, phone, '33')],
  ['why a lead is closed', closingChecks(1, blanks)],
  [
    'the street for borrowed parts',
    borrowChecks({ ...place, supplierWarehouseId: 1, contactPhone: phone, remark: '备件' }),
  ],
])('%s is taken as it was typed', (_, checks) => expect(firstWrong(checks)).toBeUndefined())
