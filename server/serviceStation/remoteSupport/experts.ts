/*
 * Builds a fixed list of experts from a nested table of departments and groups, and serves it to
 * stations in three forms: a filtered page, one expert by id, and a tree by department. The table
 * is flattened once on load. The page, the single expert and the tree all draw on that one list,
 * so they agree with each other and with whatever other modules pick from it.
 */
import { stations } from '@/api/audience'
import {
  deptTree,
  division,
  engineerDetail,
  EngineerList,
  onlineStatuses,
  type Expert,
  type ExpertDepartment,
} from '@/api/serviceStation/remoteSupport'
import { finds, pageOf } from '@server/core/lists'
import { refuseUnless } from '@server/core/refusal'
import { serve } from '@server/core/serve'

type Row = [
  userName: string,
  station: string,
  expertise: string,
  starRating: number,
  onlineStatus: Expert['onlineStatus'],
]

const { offline, busy, idle } = onlineStatuses
const staff: Record<string, Record<string, Row[]>> = {
  技术支持部: {
    三电组: [
      ['顾明远', '首席技师', 'B2,B5,B11', 5, idle],
      ['沈若岚', '高级工程师', 'B2,B11', 4, idle],
      ['顾海峰', '工程师', 'B2,B3', 3, offline],
    ],
    动力传动组: [
      ['韦建军', '高级技师', 'B1,B9,B11', 5, idle],
      ['鲁振宇', '高级工程师', 'B1,B3,B6,B8', 4, busy],
      ['秦立波', '工程师', 'B7,B10', 4, idle],
    ],
  },
  质量保证部: {
    索赔鉴定组: [
      ['孟庆华', '鉴定专家', 'A1,A5,B4,B7', 5, idle],
      ['夏文静', '鉴定工程师', 'A1,A5,A7,B4', 4, busy],
    ],
    网点督导组: [['段志成', '督导', 'A2,A3,A4,A6,A8', 4, idle]],
  },
}

/**
 * Ids and phone numbers follow the position in the table: the first expert gets 17001, the second
 * 17002, so a row put in the middle shifts the ids after it. The years in the slogan stay between
 * 8 and 20; index 3 gives 8 + 15 % 13 = 10.
 */
export const experts: Expert[] = Object.entries(staff)
  .flatMap(([firstDeptName, groups]) =>
    Object.entries(groups).flatMap(([secondDeptName, rows]) =>
      rows.map(row => ({ firstDeptName, secondDeptName, row })),
    ),
  )
  .map(({ row: [userName, station, expertise, starRating, onlineStatus], ...departments }, index) => ({
    ...departments,
    userId: 17_001 + index,
    userName,
    station,
    expertise,
    starRating,
    onlineStatus,
    departmentName: division.name,
    phoneNo: String(13_607_310_000 + index * 1357),
    slogan: `从业 ${8 + ((index * 5) % 13)} 年，让每一台车尽快回到路上`,
    serviceRangeDesc: '全国重卡服务网点',
  }))

export function expertWith(userId: number) {
  const expert = experts.find(one => one.userId === userId)
  refuseUnless(expert, '专家不存在')
  return expert
}

// The expertise is split at its commas so that B1 does not match an expert who only has B11. An
// empty type or status filters nothing.
serve(EngineerList, stations, ({ assistSecondType, keywords, onlineStatus, ...page }) =>
  pageOf(
    experts.filter(
      one =>
        (!assistSecondType || one.expertise.split(',').includes(assistSecondType)) &&
        finds(keywords, one.userName) &&
        (onlineStatus === '' || one.onlineStatus === onlineStatus),
    ),
    page,
  ),
)

serve(engineerDetail, stations, ({ userId }) => expertWith(userId))

serve(deptTree, stations, () => {
  const child = Object.entries(staff).map(([orgName, groups], index): ExpertDepartment => {
    // Departments get 10, 20 and so on, and their groups the numbers after: 11 and 12 lie under
    // 10. A tenth group would take the id of the next department.
    const id = 10 * (index + 1)
    return {
      id,
      parentId: 1,
      orgName,
      child: Object.keys(groups).map((group, place) => ({
        id: id + place + 1,
        parentId: id,
        orgName: group,
        child: [],
        expertDetailInfo: experts.filter(one => one.secondDeptName === group),
      })),
    }
  })
  return { data: [{ id: 1, orgName: division.name, child }] }
})
