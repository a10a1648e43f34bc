/*
 * Makes the demo stations and their people. The organisations get fixed ids, from which `staff`
 * derives the ids of their people, so `stationOrgs` must be built before `stationStaff`.
 */
import { demoOrganisations, demoPerson, orgs, type DemoOrganisation } from '@server/core/cast'

const { categories } = orgs.socialStation
/**
 * Both helpers reuse the categories of `orgs.socialStation`, also for the stations of type
 * `FRANCHISEE`.
 */
const direct = (id: number, name: string): DemoOrganisation => ({ id, name, type: 'FRANCHISEE', categories })
const social = (id: number, name: string): DemoOrganisation => ({ id, name, type: 'SOCIAL', categories })

/** The stations beside `orgs.dealer` and `orgs.socialStation`. */
export const stationOrgs = demoOrganisations({
  nanjing: direct(41, '南京江宁直服站'),
  shijiazhuang: direct(42, '石家庄正定直服站'),
  guangzhou: direct(43, '广州黄埔直服站'),
  /** This station has no engineers yet. */
  wenzhou: direct(44, '温州瓯海直服站'),
  xiaoshan: social(45, '萧山恒通汽修服务站'),
  jiaxing: social(46, '嘉兴路安汽车服务站'),
  jinhua: social(47, '金华众诚重卡服务站'),
  suzhou: social(48, '苏州港达汽修服务站'),
  shanghai: social(49, '上海宝杨商用车服务站'),
  beijing: social(50, '北京京南重卡服务站'),
  tangshan: social(51, '唐山曹港汽车服务站'),
})

/** The people of a station, the head first. Their ids begin with ten times the station's. */
function staff(org: DemoOrganisation, names: string) {
  // Index 0 makes the head. Station 41 gives 410 to its first name and 411 to its second; an
  // eleventh name would get 420, the id of station 42's head.
  const [head, ...engineers] = names
    .split(' ')
    .map((name, index) =>
      demoPerson({ id: org.id * 10 + index, name, jobs: [{ org, position: index ? '服务工程师' : '站长' }] }),
    )
  return { head, engineers }
}

/**
 * The keys must match those of `stationOrgs` and of `sites`, since the seed of `stations` looks up
 * all three by one key.
 */
export const stationStaff = {
  nanjing: staff(stationOrgs.nanjing, '葛建新 汤伟 施永康 尤海'),
  shijiazhuang: staff(stationOrgs.shijiazhuang, '耿立军 靳鹏 霍振华'),
  guangzhou: staff(stationOrgs.guangzhou, '邝耀明 温家俊 黎志豪'),
  wenzhou: staff(stationOrgs.wenzhou, '潘瑞祥'),
  xiaoshan: staff(stationOrgs.xiaoshan, '来国平 傅强'),
  jiaxing: staff(stationOrgs.jiaxing, '屠建良 姚斌'),
  jinhua: staff(stationOrgs.jinhua, '楼永明 盛凯'),
  suzhou: staff(stationOrgs.suzhou, '殷德昌 陶勇'),
  shanghai: staff(stationOrgs.shanghai, '倪宝根 康健'),
  beijing: staff(stationOrgs.beijing, '佟长顺 关磊'),
  tangshan: staff(stationOrgs.tangshan, '裴庆丰 田野'),
}
