/*
 * Holds the fixed choices of digital marketing and serves them to the app's forms. Most are maps
 * from id to name, which `entriesOf` turns into lists for the handlers and `namesOf` into text for
 * display. Leads store the ids, so changing an id here cuts off the records that use it. Truck
 * models are also joined with their sales material, and each has a small page of its own.
 */
import { mapValues } from 'es-toolkit'
import { anybody, signedIn, storeStaff } from '@/api/audience'
import { valuesOf } from '@/api/digitalMarketing/leads'
import * as api from '@/api/digitalMarketing/options'
import { campaignChannel, recommendChannel } from '@/api/digitalMarketing/recommend'
import { flowChannelName } from '@/api/marketing/regionalLeadPool'
import { dmsDictionaries } from '@server/core/dictionaries'
import { demoPhoto } from '@server/core/files'
import { html, htmlPage } from '@server/core/html'
import { route, serve, type Call } from '@server/core/serve'
import { salesMaterials } from './demoMaterials'
import { materialRecordOf } from './material'

// The settings that the administrators of digital marketing keep.

type Names = Record<string, string>

/** Turns ids into names, both joined by ",". */
export const namesOf = (names: Names, ids?: string) =>
  valuesOf(ids)
    .map(id => names[id])
    .join()

/**
 * Keys that are whole numbers come out in ascending order, others in the order written. So the
 * levels of intention are listed as they stand above, and models by their number.
 */
const entriesOf = <Key extends string>(names: Names, key: Key) =>
  Object.entries(names).map(([id, name]) => ({ id, [key]: name }) as Record<'id' | Key, string>)

/** The levels of a customer's intention. */
export const leavl: Names = {
  LEVEL_5: '高',
  LEVEL_1: '较高',
  LEVEL_2: '中等',
  LEVEL_3: '低',
  [api.levels.undecided]: '待定',
  LEVEL_0: '未知',
  LEVEL_4: '无意向',
  LEVEL_6: '已购车',
}
/** After how many days a customer is called again, by the level of his intention. */
export const visitCycles: Record<string, number> = {
  LEVEL_5: 2,
  LEVEL_1: 3,
  LEVEL_2: 7,
  LEVEL_3: 30,
  [api.levels.undecided]: 1,
  LEVEL_0: 7,
}

/**
 * A lead keeps the chosen ids joined by commas: "1,3" stands for 干线物流 and 砂石渣土. The same ids
 * appear in `suits` of the models.
 */
export const conditions: Names = { 1: '干线物流', 2: '煤炭运输', 3: '砂石渣土', 4: '城际配送', 5: '冷链运输' }
export const focusTags: Names = { 1: '价格', 2: '油耗', 3: '动力', 4: '售后服务', 5: '金融方案', 6: '舒适性' }

/**
 * The keys are used elsewhere, too: `materialAbout` looks for a material with the code "T" and the
 * model's id, so a new model needs such a row in `demoMaterials.ts`. `suits` lists ids of
 * `conditions`.
 */
const models: Record<string, { name: string; suits: string[]; text: string }> = {
  200: { name: 'KT500 牵引车', suits: ['1', '2', '5'], text: '500 马力，AMT 变速箱，百公里油耗 28.6 升。' },
  201: { name: 'KT380 载货车', suits: ['4', '5'], text: '9.6 米货厢，自重轻，城际配送一车多用。' },
  202: { name: 'KT460 自卸车', suits: ['2', '3'], text: '8×4 加强车架，重载爬坡，出勤率 98%。' },
  203: { name: 'KT560 牵引车', suits: ['1', '2'], text: '560 马力，平地板驾驶室，适合山区干线。' },
  204: { name: 'KE420 纯电牵引车', suits: ['2', '3', '4'], text: '423 度电，充换一体，适合短途倒运。' },
}
export const modelNames = mapValues(models, one => one.name)

/**
 * Ids of children come from their position: the three names under CLUE_2 become CLUE_2_1 to
 * CLUE_2_3. New names belong at the end, or the ids of existing ones shift to other names.
 */
const channel = (id: string, channelName: string, children: string[] = []): api.Channel => ({
  id,
  channelName,
  startStatus: 1,
  children: children.map((name, index) => channel(`${id}_${index + 1}`, name)),
})
export const referralChannel = 'CLUE_3'
/** The channels that staff can enter, and those of leads that come in by themselves. */
export const channels = [
  [
    channel('CLUE_1', '自然到店'),
    channel('CLUE_2', '线下活动', ['车展', '试驾会', '物流园推广']),
    channel(referralChannel, '老客户转介绍'),
    channel('CLUE_4', '新媒体', ['直播', '短视频']),
  ],
  [
    channel(api.hotlineChannel, '400热线'),
    channel('CLUE_5', '官网留资'),
    channel(recommendChannel, '购车推荐'),
    channel(campaignChannel, '活动留资'),
    channel('CLUE_7', flowChannelName),
  ],
]

/**
 * Searches the top level alone, so the id of a child such as CLUE_2_1 gives undefined.
 */
export const channelNameOf = (id: string) => channels.flat().find(one => one.id === id)?.channelName

/**
 * The first value of each row says whether one or several labels may be chosen, and the rest are
 * the labels. A label's id is the category's number followed by its own: 微信, the second label of
 * the third category, is "32". Reordering rows or labels would change what stored ids mean.
 */
export const labelCategories = Object.entries({
  客户身份: [api.chooseTypes.one, '个体司机', '车队老板', '物流公司'],
  购车计划: [api.chooseTypes.one, '首次购车', '置换', '增购'],
  沟通偏好: [api.chooseTypes.several, '电话', '微信', '到店面谈', '晚间联系'],
}).map(([categoryName, [chooseType, ...names]], index) => ({
  categoryId: `${index + 1}`,
  categoryName,
  chooseType,
  labelList: names.map((name, place) => ({ id: `${index + 1}${place + 1}`, name })),
}))

/**
 * The position gives each one an id, a phone and a model: the third has id 3 and model 202.
 */
export const tasteOfficers: api.TasteOfficer[] = [
  ['石大勇', '浙江省', '杭州市'],
  ['柳长河', '浙江省', '宁波市'],
  ['金守业', '江苏省', '南京市'],
].map(([name, province, city], index) => ({
  id: index + 1,
  name,
  phone: `1350024000${index}`,
  province,
  city,
  purchasedVehicle: modelNames[200 + index],
}))

dmsDictionaries.add({ busi_order_status: { 10: '已付定金', 20: '生产中', 30: '待提车', 40: '已交付' } })

const options: Record<string, api.ConfigOption[]> = {
  2: entriesOf(modelNames, 'configName').map(model => ({ ...model, attr1: api.truckCategory })),
  6: entriesOf(leavl, 'desc'),
  15: entriesOf({ 1500: '到店自提', 1501: '送车上门' }, 'configName'),
}
/** The list of models, which the public forms offer, too. */
const publicType = '2'
// A caller without a token gets type 2 and an empty list for the rest, not a refusal.
// `Object.hasOwn` keeps a `typeId` such as "constructor" from finding something that every object
// inherits.
serve(api.getTypeList, anybody, ({ typeId }, call) => ({
  data:
    Object.hasOwn(options, typeId) && (String(typeId) === publicType || call.token) ? options[typeId] : [],
}))

// `type` is the index in `channels`: 0 for those that staff enter, 1 for those of leads that come
// in by themselves.
serve(api.getDropDownList, signedIn, ({ type }) => channels[type])
serve(api.getFailReasonList, storeStaff, () => entriesOf(api.failReason, 'failReason'))
serve(api.getFocusTagList, storeStaff, () => entriesOf(focusTags, 'focusTag'))
serve(api.getConditionList, storeStaff, () => entriesOf(conditions, 'tag'))
serve(api.getLabelList, storeStaff, () => ({ categoryLabelList: labelCategories }))
serve(api.getTasteOfficerList, storeStaff, () => tasteOfficers)
// LEVEL_4 and LEVEL_6 have no cycle and are missing from this list.
serve(api.getVisitCycleList, storeStaff, () =>
  Object.entries(visitCycles).map(([id, returnVisitCycle]) => ({ id, returnVisitCycle })),
)

function materialAbout(modelId: string, call: Call) {
  const { code, title, materialType, linkUrl, thumbnail } = materialRecordOf(
    salesMaterials.only({ code: `T${modelId}` }),
    call,
  )
  return { materialCode: code, title, materialType, linkUrl, thumbnail }
}

/**
 * Built anew for each request, because the material's record depends on the caller.
 */
const trucksFor = (call: Call): api.TruckModel[] =>
  Object.entries(models).map(([id, { name, text }]) => ({
    id,
    carModel: name,
    carType: api.truckCategory,
    carDescribe: text,
    relatedMaterialsDTO: materialAbout(id, call),
    vehicleConfigurationDTO: { thumbnail: demoPhoto(`${name} 配置单`) },
  }))

serve(api.getCarList, storeStaff, (_, call) => trucksFor(call))
// One matching condition is enough: for "1,4" every model but 202 is returned, since that one
// suits 2 and 3.
serve(api.getConditionToCarData, storeStaff, ({ ids }, call) =>
  trucksFor(call).filter(({ id }) => valuesOf(ids).some(one => models[id].suits.includes(one))),
)

// The address that link materials such as T200 point to. Text that is no number becomes NaN, finds
// no model and ends as not found.
route('get', 'truckModel/{id}', http => {
  const model = models[Number(http.req.param('id'))]
  return model ? http.html(htmlPage(model.name, html`<p>${model.text}</p>`)) : http.notFound()
})
