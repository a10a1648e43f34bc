/*
 * Serves sales materials: menus, searchable lists, single records, and the pictures, PDFs and
 * previews that the records point to. Lists and details both turn a `SalesMaterial` into the app's
 * format with `materialRecordOf`, which writes addresses containing the material's `key`. The
 * routes further down take that key out of the address again and draw or build the content on
 * request, so the address formats and the routes must change together.
 */
import dayjs from 'dayjs'
import { range } from 'es-toolkit'
import type { Context } from 'hono'
import { anybody, signedIn } from '@/api/audience'
import {
  getMaterialDetailByCode,
  getMaterialList,
  getMaterialScreenListByStage,
  getStageRecommendMaterialList,
  materialKinds,
  mayShare,
  postMaterialScreenList,
  postPublishedMaterialList,
  postUserAction,
  type MaterialRecord,
} from '@/api/digitalMarketing/material'
import type { Paging } from '@/api/operation'
import { now } from '@server/core/clock'
import { pdf, video } from '@server/core/documents'
import { demoFile } from '@server/core/files'
import { html, htmlPage } from '@server/core/html'
import { finds, pageOf } from '@server/core/lists'
import { refuseUnless } from '@server/core/refusal'
import { route, serve, type Call } from '@server/core/serve'
import { materialMenus, salesMaterials, type SalesMaterial } from './demoMaterials'
import { actionAt } from './scriptLibrary'

const film = demoFile('工况实拍.mp4', video)
/**
 * `diff` drops part days, so a material of 7 days and 23 hours still counts as new and one of 8
 * days doesn't.
 */
const newForDays = 7

/**
 * The rich text, the PDF and the preview all start from these paragraphs, which keeps their
 * wording the same.
 */
const paragraphsOf = ({ description }: SalesMaterial) => [
  description,
  '全国直服站 24 小时响应，核心部件质保五年。',
  '欢迎联系您的销售顾问，预约试驾。',
]

export function materialRecordOf(material: SalesMaterial, call: Call): MaterialRecord {
  const { code, key, title, description, subId, materialType, broadcastType, publishedAt, path } = material
  // Each material's `subId` must occur in one of the menus. Otherwise `menu` is undefined and
  // building the record throws.
  const menu = materialMenus.find(({ subList }) => subList.some(one => one.subId === subId))!
  const picture = (nth: number) => call.address(`materialPicture/${key}/${nth}.svg`)
  // The title is encoded because it becomes part of the path, where a slash or question mark would
  // change the route. Only the key is used to find the file.
  const file = call.address(`materialFile/${key}/${encodeURIComponent(title)}.pdf`)
  const paragraphs = [
    ...paragraphsOf(material),
    `<img src="${picture(1)}" alt="${title}">`,
    `<a href="${call.address('truckModel/200')}">查看车型介绍</a>`,
  ]
  // The content for every kind is built first, then the one for `materialType` is spread into the
  // record. That is why `path` needs a fallback even though it only matters for links.
  const contentByKind: Record<number, Partial<MaterialRecord>> = {
    [materialKinds.pictures]: { pictureUrl: JSON.stringify(range(3).map(picture)) },
    [materialKinds.video]: { videoUrl: film },
    [materialKinds.richText]: {
      pictureUrl: picture(0),
      richText: paragraphs.map(one => `<p>${one}</p>`).join(''),
    },
    [materialKinds.link]: { linkUrl: call.address(path ?? '') },
    [materialKinds.file]: { fileUrl: file, fileUrlNew: file },
  }
  return {
    code,
    title,
    description,
    materialType,
    broadcastType,
    menuName: menu.majorName,
    subName: menu.subList.find(one => one.subId === subId)!.subName,
    thumbnail: picture(0),
    showNew: dayjs(now()).diff(publishedAt, 'day') <= newForDays ? 1 : 0,
    ...contentByKind[materialType],
  }
}

/**
 * The stage may come as text from a query, hence `Number`. Without a stage this is NaN, which
 * matches no ordinary stage number, so the result is empty.
 */
export const materialsForStage = (stage?: string | number) =>
  salesMaterials.all(one => one.stages.includes(Number(stage)))

/** The materials that the caller may read. Guests only get those that may be shared. */
const materialsOpenTo = (call: Call) => salesMaterials.all(one => mayShare(one) || Boolean(call.token))

/**
 * A `subId` of 0 or none means all submenus. Filtering comes before paging, and only the rows of
 * the page become records.
 */
const listOf = (
  all: SalesMaterial[],
  { name, subId, ...page }: Paging & { name?: string; subId?: number },
  call: Call,
) =>
  pageOf(
    all.filter(one => finds(name, one.title) && (!subId || one.subId === subId)),
    page,
    one => materialRecordOf(one, call),
  )

serve(postMaterialScreenList, signedIn, () => materialMenus)
// Keeps only submenus that have material for the stage, then drops menus left with none. The menus
// are copied, since `materialMenus` is shared by all requests.
serve(getMaterialScreenListByStage, signedIn, ({ stage }) => {
  const filled = materialsForStage(stage).map(one => one.subId)
  return materialMenus
    .map(menu => ({ ...menu, subList: menu.subList.filter(one => filled.includes(one.subId)) }))
    .filter(menu => menu.subList.length)
})
// The text may match the title or an action of one of the material's stages. `name` is held back
// from `listOf`, which would search titles again and lose the matches found by action.
serve(postPublishedMaterialList, signedIn, ({ name, ...page }, call) => {
  const found = materialsOpenTo(call).filter(one => finds(name, one.title, ...one.stages.map(actionAt)))
  return { data: listOf(found, page, call) }
})
serve(getStageRecommendMaterialList, signedIn, (search, call) => ({
  data: listOf(materialsForStage(search.stage), search, call),
}))
serve(getMaterialList, anybody, (search, call) => listOf(salesMaterials.all(mayShare), search, call))
// A guest who asks for a material that may not be shared gets the same 404 as for an unknown code.
serve(getMaterialDetailByCode, anybody, ({ materialCode }, call) => {
  const material = materialsOpenTo(call).find(one => one.code === materialCode)
  refuseUnless(material, '素材不存在', 404)
  return materialRecordOf(material, call)
})
/** Usage statistics aren't kept here. */
serve(postUserAction, signedIn, () => {})

/**
 * The routes below find their material here, so a missing or unknown key ends in a 404 for each of
 * them.
 */
function materialWithKey(key?: string) {
  const material = salesMaterials.find(one => one.key === key)
  refuseUnless(material, '文件不存在', 404)
  return material
}

const sendPreview = (http: Context, material: SalesMaterial) =>
  http.html(
    htmlPage(
      material.title,
      html`<article>${paragraphsOf(material).map(text => html`<p>${text}</p>`)}</article>`,
    ),
  )

// One address serves two forms: a web page if the query asks for `doc-preview`, otherwise the PDF.
// Both have the same paragraphs.
route('get', 'materialFile/{key}/{name}', async http => {
  const material = materialWithKey(http.req.param('key'))
  if (http.req.query('ci-process') === 'doc-preview') return sendPreview(http, material)
  return http.body(new Uint8Array(await pdf(material.title, paragraphsOf(material))), 200, {
    'Content-Type': 'application/pdf',
  })
})

// Shows a preview. The address is never fetched, but only names one of this server's own files.
route('get', 'preview/onlinePreview', http => {
  // The address arrives in base64. From `materialFile/abc-1/x.pdf` the pattern takes `abc-1`;
  // without a match, or without `url`, the key is undefined and the answer is a 404.
  const address = Buffer.from(http.req.query('url') ?? '', 'base64').toString()
  return sendPreview(http, materialWithKey(/materialFile\/([\w-]+)\//.exec(address)?.[1]))
})

const colours = [
  ['#7aa8ff', '#1b56d6'],
  ['#f3c98b', '#b8651b'],
  ['#9fd8dd', '#0f7a86'],
  ['#b7e3c6', '#1c8a4a'],
  ['#c8b6f4', '#6437cf'],
]

// The app asks for a smaller picture by "!30.PNG" after the name. A drawing needs none.
route('get', 'materialPicture/{key}/{name}', http => {
  const { id, title } = materialWithKey(http.req.param('key'))
  // `parseInt` stops at the first character that isn't a digit, so `2.svg!30.PNG` gives 2. With id
  // 3 that makes 5 % 5 = 0, the first pair of colours, and the next picture of that material gets
  // the second pair.
  const [light, dark] = colours[(id + parseInt(http.req.param('name')!)) % colours.length]
  const picture = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 600 300" font-family="sans-serif">
  <linearGradient id="ground" x2="1" y2="1"><stop stop-color="${light}"/><stop offset="1" stop-color="${dark}"/></linearGradient>
  <rect width="600" height="300" fill="url(#ground)"/>
  <circle cx="520" cy="40" r="140" fill="#fff" opacity=".12"/>
  <g transform="translate(330 120) scale(9)" fill="none" stroke="#fff" stroke-width="1.3" stroke-linejoin="round">
    <path d="M2 4h13v11H2zM15 8h4l3 4v3h-7zM9 15h6M2 15h1"/><circle cx="6" cy="16" r="2"/><circle cx="18" cy="16" r="2"/>
  </g>
  <text x="40" y="90" font-size="34" font-weight="700" fill="#fff">${title.split('：')[0]}</text>
  <text x="40" y="130" font-size="18" fill="#fff" opacity=".85">Korvel卡车</text>
</svg>`
  return http.body(picture, 200, { 'Content-Type': 'image/svg+xml' })
})
