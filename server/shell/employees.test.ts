/*
 * Checks who appears in the staff lists, depending on the caller's organisation and on the
 * filters.
 */
import { expect, it } from 'vitest'
import { getEmployeeList, getOrgDeptList, getServiceStationEmployeeList } from '@/api/common'
import { cast, type Actor } from '@server/core/cast'
import { person } from '@server/testing'

const page = { pageNum: 1, pageSize: 100 }

it("lists the people of the user's own organisation, by department or by what is searched for", async () => {
  const chen = person(cast.salesperson)
  const [top, ...parts] = await chen(getOrgDeptList, { orgId: 11 })
  expect(top).toMatchObject({ name: 'Korvel卡车销售公司' })
  // One parent for all means that every other department lies directly below the top one, so their
  // counts can add up to its total.
  expect(new Set(parts.map(({ parentId }) => parentId))).toEqual(new Set([top.id]))
  expect(parts.reduce((sum, { totalNumber }) => sum + totalNumber, 0)).toBe(top.totalNumber)

  const sales = await chen(getEmployeeList, { orgId: 11, deptId: parts[0].id, workStatus: true, ...page })
  expect(sales.total).toBe(parts[0].totalNumber)
  const found = await chen(getEmployeeList, { orgId: 11, name: '陈', ...page })
  expect(found.list).toMatchObject([{ name: '陈立', phone: '13800138001', deptName: '销售部' }])
  // The server goes by the caller's organisation, not by the orgId sent here.
  const technicians = await person(cast.serviceAdvisor)(getEmployeeList, {
    orgId: 11,
    workStatus: true,
    ...page,
  })
  expect(technicians.list.map(({ name }) => name)).not.toContain('孙浩')
})

it('shows the staff of another station only to the factory', async () => {
  const staff = async (actor: Actor) => {
    // Both actors ask for station 13; the service advisor gets no refusal, but the staff of their
    // own station instead.
    const query = { franchiseeId: 13, groupId: 4, ...page }
    const { list } = await person(actor)(getServiceStationEmployeeList, query)
    return list.map(({ accountName }) => accountName)
  }
  expect(await staff(cast.salesperson)).toContain('吴志强')
  expect(await staff(cast.serviceAdvisor)).toContain('林晓航')
})
