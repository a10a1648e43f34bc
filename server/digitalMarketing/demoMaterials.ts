/*
 * Defines the menu of sales materials and the demo records behind it. Short rows are expanded into
 * full records when the collection is filled, which adds a secret key, the recommended stages and
 * a publishing date. The `subId` ties it together: it places a material in the menu and decides
 * through `stagesBySubMenu` at which stages of a lead it is offered.
 */
import dayjs from 'dayjs'
import { stages } from '@/api/digitalMarketing/leads'
import {
  lineupId,
  materialKinds,
  type MaterialRecord,
  type MaterialScreenMenu,
} from '@/api/digitalMarketing/material'
import { now } from '@server/core/clock'
import { collection } from '@server/core/database'
import { newSecret } from '@server/core/secret'

/**
 * Each `subId` has to be unique across all three groups, since materials name it without their
 * group.
 */
export const materialMenus: MaterialScreenMenu[] = [
  {
    majorName: '产品资料',
    screenType: 0,
    subList: [
      { subId: 1, subName: '车型亮点' },
      { subId: lineupId, subName: '重卡产品型谱' },
    ],
  },
  {
    majorName: '销售工具',
    screenType: 1,
    subList: [
      { subId: 2, subName: '金融与政策' },
      { subId: 3, subName: '用车指南' },
    ],
  },
  { majorName: '客户故事', screenType: 2, subList: [{ subId: 5, subName: '客户案例' }] },
]

export interface SalesMaterial {
  code: string
  /** A secret in the addresses of its files, so that nobody can guess those of internal material. */
  key: string
  title: string
  description: string
  subId: number
  materialType: MaterialRecord['materialType']
  /** Says who may share and download it: see `mayShare` and `mayDownload`. */
  broadcastType: number
  /** The stages of a lead for which it is recommended. */
  stages: number[]
  /**
   * In milliseconds.
   */
  publishedAt: number
  /** For a link: its path on this server. */
  path?: string
  /** For a customer's case: where the customer is. */
  cityCode?: string
}

/**
 * `more` holds the fields that just some materials have, such as `path` or `cityCode`.
 */
type Row = [
  code: string,
  title: string,
  description: string,
  subId: number,
  kind: keyof typeof materialKinds,
  broadcastType: number,
  more?: Partial<SalesMaterial>,
]

/**
 * By `subId`. The guides under 3 have no entry and are recommended at no stage.
 */
const stagesBySubMenu: Record<number, number[]> = {
  1: [stages.firstCall, stages.wechat, stages.product],
  2: [stages.proposal, stages.closing],
  [lineupId]: [stages.product],
  5: [stages.proposal],
}

/**
 * By city code. Being numbers, the keys come out in ascending order, so the case of 1302 is the
 * first in the collection and not that of 3301.
 */
const cases = {
  3301: '杭州港口短倒',
  3302: '宁波集卡换电',
  3303: '温州砂石运输',
  3201: '南京钢厂倒运',
  1302: '唐山矿区重载',
  4401: '广州城市渣土',
}

/**
 * The position sets the age, so a new row on top makes all others three days older. Codes from
 * T200 to T204 must match the ids of the truck models, which look up their material by them. The
 * paths lead to the models' pages that `config.ts` serves.
 */
const rows: Row[] = [
  ['M1', 'KT500 牵引车：一箱油跑得更远', '实测百公里油耗 28.6 升，适合干线物流客户。', 1, 'pictures', 1],
  ['M2', 'KT460 自卸车工况解析', '砂石料场三个月跟踪，出勤率 98%。', 1, 'video', 110],
  ['M3', '冬季用车指南', '低温启动、尿素防冻、轮胎检查，一图看懂。', 3, 'richText', 10],
  [
    'M4',
    'KT380 载货车城配方案',
    '一车多用，保险和上牌一站办齐。',
    1,
    'link',
    100,
    { path: 'truckModel/201' },
  ],
  ['M5', '金融方案对比', '全款、低息、免息，帮客户算清三年总成本。', 2, 'file', 110],
  ['M6', '本季度商务政策', '折扣权限与审批口径，仅限内部传阅。', 2, 'file', 0],
  ['M7', 'Korvel重卡产品手册', '全系车型的配置与参数。', lineupId, 'file', 1],
  ['T200', 'KT500 牵引车', '500 马力，AMT 变速箱。', lineupId, 'link', 1, { path: 'truckModel/200' }],
  ['T201', 'KT380 载货车', '9.6 米货厢，自重轻。', lineupId, 'richText', 1],
  ['T202', 'KT460 自卸车', '8×4 加强车架，重载爬坡。', lineupId, 'pictures', 1],
  ['T203', 'KT560 牵引车', '560 马力，平地板驾驶室。', lineupId, 'richText', 1],
  ['T204', 'KE420 纯电牵引车', '423 度电，充换一体。', lineupId, 'pictures', 1],
  ...Object.entries(cases).map(([cityCode, name]): Row => [
    `C${cityCode}`,
    `${name}案例`,
    '换用电动重卡一年，每公里成本下降三成。',
    5,
    'richText',
    1,
    { cityCode },
  ]),
]

/**
 * Each filling draws new keys, so file addresses from an earlier one no longer fit. The first row
 * was published yesterday and the third 7 days ago, from 1 + 2 * 3. `more` is spread last and can
 * replace any field before it.
 */
export const salesMaterials = collection<SalesMaterial>('salesMaterials', () =>
  rows.map(([code, title, description, subId, kind, broadcastType, more], index) => ({
    code,
    key: newSecret(),
    title,
    description,
    subId,
    materialType: materialKinds[kind],
    broadcastType,
    stages: stagesBySubMenu[subId] ?? [],
    publishedAt: dayjs(now())
      .subtract(1 + index * 3, 'day')
      .valueOf(),
    ...more,
  })),
)
