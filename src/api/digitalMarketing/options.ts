import { get, ok200 } from '@/api/operation'
import type { CodeOf } from '@/utils/codes'

/** A store. It holds the leads whose trucks are to be registered in one of its cities. */
export interface ServiceCenter {
  id: string
  name: string
  manageAreaList: { cityId: string }[]
}
export const getServiceCenterList = get<void, { serviceCenters: ServiceCenter[] }>(
  'api/dms/app/v1/service-center/list',
  { login: false },
)

export const centreServing = <Centre extends ServiceCenter>(centres: Centre[], city?: string) =>
  centres.findLast(({ manageAreaList }) => manageAreaList.some(({ cityId }) => cityId === city))

export interface Area {
  code: string
  name: string
}
/** The provinces with their cities. */
export const getQueryFullAreas = get<void, (Area & { children?: Area[] })[]>(
  'api/pub/v1/area/queryFullAreas',
  { ...ok200, login: false },
)

export interface Channel {
  id: string
  channelName: string
  /** Set while the channel is in use. */
  startStatus: number
  children?: Channel[]
}

/** Staff enter leads from some channels, the others bring theirs by themselves. */
export const channelKinds = { entered: 0, incoming: 1 } as const
/**
 * @open which `type` lists the channels whose leads are entered by staff, and the field with a channel's sub-channels
 */
export const getDropDownList = get<{ type: CodeOf<typeof channelKinds> }, Channel[]>(
  'api/dmcrm/mgmt/v1/channel-config/drop-down-list',
  ok200,
)
export const hotlineChannel = 'CLUE_14'

/** An entry of a list that the administrators of digital marketing keep. */
export interface ConfigOption {
  id: string
  desc?: string
  configName?: string
  attr1?: string
}

/** Type 2 holds truck models, 6 the intention levels, 15 the ways of delivery. */
export const getTypeList = get<{ typeId: number | string }, { data: ConfigOption[] }>(
  'api/dmcrm/v1/market-clue/config',
  { login: false },
)

/** The intention levels with rules of their own. */
export const levels = { none: 'LEVEL_4', bought: 'LEVEL_6', undecided: '566706586483949568' }
export const needsNextCall = (level?: string) => level !== levels.none && level !== levels.bought

/** The days between two calls, by intention level. */
export const getVisitCycleList = get<void, { id: string; returnVisitCycle: number }[]>(
  'api/dmcrm/mgmt/v1/intention/level/list',
)

/** Why leads have failed, for lists. Forms offer `getFailReasonList`. */
export const failReason: Record<string, string> = {
  FAIL_0: '未知',
  FAIL_1: '无意向',
  FAIL_2: '多次未接通',
  FAIL_3: '已购Korvel卡车',
  FAIL_4: '选择线下经销商',
  FAIL_5: '选择其它品牌',
  FAIL_6: '未生产车型',
  FAIL_7: '购车流程或地点抗拒',
  FAIL_8: '其他原因',
  FAIL_9: '已购车',
  FAIL_10: '动力不符合要求',
}
export const getFailReasonList = get<void, { id: string; failReason: string }[]>(
  'api/dmcrm/app/v1/list',
  ok200,
)

/** What matters to a buyer, such as the price. */
export const getFocusTagList = get<void, { id: string; focusTag: string }[]>('api/dmcrm/v1/focus/tag/list')
/** The work for which a buyer needs a truck. */
export const getConditionList = get<void, { id: string; tag: string }[]>(
  'api/dmcrm/app/v1/working/condition/list',
)

/** The category of the models that leads are offered. */
export const truckCategory = 'car_category_name_1'

export interface TruckModel {
  id: string
  carModel: string
  carType: string
  carDescribe: string
  /** `materialType` 3 is a link. */
  relatedMaterialsDTO?: {
    materialCode: string
    title: string
    materialType: number
    linkUrl?: string
    thumbnail?: string
  }
  vehicleConfigurationDTO?: { thumbnail: string }
}
export const getCarList = get<void, TruckModel[]>('api/dmcrm/app/v1/intention/car/list')
/** The models that suit some working conditions, whose ids are joined by ",". */
export const getConditionToCarData = get<{ ids: string }, TruckModel[]>(
  'api/dmcrm/app/v1/intention/car/by-working-condition',
)

/** An owner who tells buyers about his truck. */
export interface TasteOfficer {
  id: number
  name: string
  phone: string
  province: string
  city: string
  purchasedVehicle: string
}
export const getTasteOfficerList = get<void, TasteOfficer[]>(
  'api/dmcrm/app/v1/taste/shop/lock-taste-officer',
  ok200,
)

/** What staff note about a lead, by category. */
export interface Label {
  id: string
  name: string
}

/** How many of a category's labels can be chosen at once. */
export const chooseTypes = { one: '0', several: '1' }
export interface LabelCategory {
  categoryId: string
  categoryName: string
  chooseType: string
  labelList: Label[]
}
export const getLabelList = get<void, { categoryLabelList: LabelCategory[] }>('api/dmcrm/app/v1/tags/query')
