/*
 * Lists departments with their head counts, and the people in them. The three operations start
 * from the same staff rows, which join a membership with its user and department, and then filter
 * them into counts or a page. The organisation comes from the caller's session, except that the
 * factory may name a station.
 */
import { factory, signedIn } from '@/api/audience'
import { getEmployeeList, getOrgDeptList, getServiceStationEmployeeList } from '@/api/common'
import { departmentOf, departments } from '@server/core/departments'
import { finds, pageOf } from '@server/core/lists'
import { isWorking, members, users } from '@server/core/people'
import { isIn, serve } from '@server/core/serve'

/** Somebody whose account is disabled counts as having left. */
const staffOf = (orgId: number) =>
  members.where('orgId', orgId).map(member => {
    const { id, userId, name, workNo } = member
    const { phone, avatar: avator } = users.get(userId)!
    const { id: deptId, name: deptName } = departmentOf(member)
    return { id, userId, name, phone, workNo, avator, deptId, deptName, workStatus: isWorking(member) }
  })

serve(getOrgDeptList, signedIn, (_, { org }) => {
  const staff = staffOf(org.id).filter(one => one.workStatus)
  return departments
    .all(one => one.orgId === org.id)
    .map(({ id, name, parentId }) => {
      // A department without a parent counts everybody. Others count only their direct members,
      // not those of departments further down.
      const totalNumber = staff.filter(one => !parentId || one.deptId === id).length
      return { id, name, parentId, totalNumber }
    })
})

// An orgId in the request does not choose the organisation; the session does.
serve(getEmployeeList, signedIn, ({ deptId, workStatus, name, phone, workNo, ...page }, { org }) => {
  // workStatus has three cases: true lists those who work, false those who have left, and
  // undefined both.
  const found = staffOf(org.id).filter(
    one =>
      (!deptId || one.deptId === deptId) &&
      (workStatus === undefined || one.workStatus === workStatus) &&
      finds(name, one.name) &&
      finds(phone, one.phone) &&
      finds(workNo, one.workNo, one.phone), // a short number may be the end of a phone number
  )
  return pageOf(found, page)
})

/** The factory sends work to the people of any station; a station sees only its own. */
serve(getServiceStationEmployeeList, signedIn, ({ franchiseeId, ...page }, call) => {
  const stationId = isIn(factory, call) ? franchiseeId : call.org.id
  const workers = staffOf(stationId).filter(one => one.workStatus)
  // Here id is the user's id, not that of the membership as in the employee list.
  return pageOf(
    workers.map(({ userId: id, name: accountName, phone: accountPhone }) => ({
      id,
      accountName,
      accountPhone,
    })),
    page,
  )
})
