import type { ProblemType } from '@/api/svcdesk/exclusive'

/** Problem types in two levels. The first levels have ids in tens, and the second ones those that follow. */
const tree = (firstId: number, names: Record<string, string[]>): ProblemType[] =>
  Object.entries(names).map(([name, children], index) => {
    const id = firstId + index * 10
    return { id, name, child: children.map((child, place) => ({ id: id + place + 1, name: child })) }
  })

/** What users report about the app. */
export const appProblems = tree(10, {
  功能异常: ['页面打不开', '数据不正确', '操作无反应'],
  使用建议: ['新增功能', '优化体验'],
})

/** What customers report about their trucks. */
export const truckProblems = tree(110, {
  产品质量: ['三电系统', '底盘', '车身'],
  售后服务: ['维修时效', '配件供应', '服务态度'],
  业务咨询: ['保养政策', '充换电'],
})

/** The id of the second-level type with this name. */
export const typeNamed = (name?: string) =>
  [...appProblems, ...truckProblems].flatMap(({ child }) => child).find(one => one.name === name)?.id

/** The names of a second-level type and of the one above it. Undefined for an unknown id. */
export function typeNames(issueTypeId: number | undefined, types = [...appProblems, ...truckProblems]) {
  for (const { name: parentIssueTypeName, child } of types) {
    const type = child.find(({ id }) => id === issueTypeId)
    if (type) return { parentIssueTypeName, issueTypeName: type.name }
  }
}
