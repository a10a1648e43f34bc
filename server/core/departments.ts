import type { Department } from '@/api/common'
import { collection } from './database'
import { organisations, type Member } from './people'

/** The departments that every organisation has, with the positions in each. */
const positions: Record<string, string[]> = {
  销售部: ['销售代表', '区域经理', '省区经理', '销售助理', '大客户专员', '分公司总经理'],
  服务部: ['服务顾问', '服务经理', '技师', '服务工程师', 'Engineer'],
  综合管理部: ['站长', '主管', '库管员', '行政专员'],
}

/** The id of an organisation's top department. Those of its other departments follow. */
const topDepartmentId = (orgId: number) => 500 + orgId * 10

/** The department of quality, which only the factory has. Examiners work there, whatever their position. */
export const qualityDepartmentId = (orgId: number) => topDepartmentId(orgId) + 9

export const departments = collection<Omit<Department, 'id' | 'totalNumber'> & { orgId: number }>(
  'departments',
  () =>
    organisations.all().flatMap(({ id: orgId, name, orgExtType }) => {
      const top = topDepartmentId(orgId)
      const parts = Object.keys(positions).map((part, index) => ({
        id: top + 1 + index,
        orgId,
        name: part,
        parentId: top,
      }))
      if (orgExtType === 'KORVEL_FACTORY')
        parts.push({ id: qualityDepartmentId(orgId), orgId, name: '质量部', parentId: top })
      return [{ id: top, orgId, name }, ...parts]
    }),
)

/** Where a member works: in the department of the position, or else in the general one. */
export const departmentOf = ({ orgId, position, roles }: Pick<Member, 'orgId' | 'position' | 'roles'>) =>
  (roles.includes('examiner') ? departments.get(qualityDepartmentId(orgId)) : undefined) ??
  departments.find(one => one.orgId === orgId && Boolean(positions[one.name]?.includes(position))) ??
  departments.only({ orgId, name: '综合管理部' })
