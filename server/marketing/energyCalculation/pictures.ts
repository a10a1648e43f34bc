// Plays the static file host. Its pictures are drawings, whatever their names end in.
import type { Context } from 'hono'
import { html } from '@server/core/html'
import { refuseUnless } from '@server/core/refusal'
import { route } from '@server/core/serve'

/** Each step of the guide in Chinese and in English. Numbers 2 and 4 to 9 make the guide to tracks. */
const guide = [
  ['先录入工况，再选择车型测算', 'Record a route, then calculate for a truck'],
  ['去程和返程各需要一个 GPX 文件', 'Each trip needs a GPX file'],
  ['工况名称：客户-出发地-目的地', 'Name it customer-from-to'],
  ['在轨迹记录应用中开始记录', 'Start recording in a tracking app'],
  ['按实际运输路线行驶', 'Drive the route as the trucks will'],
  ['到达目的地后结束记录', 'Stop recording at the destination'],
  ['导出带海拔和时间的 GPX 文件', 'Export GPX with altitudes and times'],
  ['点击“路线文件”上传', 'Upload it as the route file'],
  ['查看路谱，核对车速和海拔', 'Check speed and altitude in the spectrum'],
  ['填写货重、气温和风', 'Enter load, temperature and wind'],
  ['选择路况，或分段填写混合路况', 'Choose a road type, or several by km'],
  ['上传公司标志并保存', 'Add the company logo and save'],
  ['能耗预测：选择工况和车型', 'Prediction: choose route and truck'],
  ['开始预测后可以先离开', 'You may leave while it calculates'],
  ['查看能耗和三张图表', 'Read the consumption and the charts'],
  ['补能规划：填写极端低温', 'Charging: enter the lowest temperature'],
  ['按需指定补能点', 'Designate charging points if you like'],
  ['查看往返的补能点和 SOC', 'Read the stops of both trips'],
  ['TCO：填写油车和电车的价格', 'TCO: enter the prices of both trucks'],
  ['查看差价回收期和碳收益', 'Read break-even and carbon revenue'],
  ['投资回收期：填写投资和运营参数', 'Payback: enter investment and costs'],
  ['下载 PDF 或 PPT 方案', 'Download a report as PDF or slides'],
  ['在历史工况中继续测算', 'Go on from the history at any time'],
]

/** By road type: the colour of the ground, and how coarse it is. */
const surfaces = [
  ['#4a4f59', 0],
  ['#70757e', 1],
  ['#9a968c', 3],
  ['#8d8577', 7],
  ['#b08d5e', 2],
  ['#6e5136', 9],
] as const

/** Three stripes in the colours of each flag. */
const flags: Record<string, string[]> = {
  CN: ['#de2910', '#de2910', '#de2910'],
  ID: ['#e70011', '#e70011', '#fff'],
  TH: ['#a51931', '#2d2a4a', '#a51931'],
  BR: ['#009c3b', '#ffdf00', '#009c3b'],
  FR: ['#0055a4', '#fff', '#ef4135'],
  DE: ['#000', '#d00', '#ffce00'],
  US: ['#3c3b6e', '#fff', '#b22234'],
}

/**
 * Wraps the content in an SVG of the given size. Both routes pass undefined or false for a name
 * they don't know, so the refusal with 404 stands here once for steps, roads and flags.
 */
function drawing(http: Context, width: number, height: number, content: unknown) {
  refuseUnless(content, '文件不存在', 404)
  const svg = html`<svg
    xmlns="http://www.w3.org/2000/svg"
    width="${width}"
    height="${height}"
    viewBox="0 0 ${width} ${height}"
    font-family="sans-serif"
    text-anchor="middle"
  >
    ${content}
  </svg>`
  // The body is sent as text and the names of steps and roads end in .png, so the header has to
  // say that it is SVG, or a browser would not draw it.
  return http.body(svg.toString(), 200, { 'Content-Type': 'image/svg+xml' })
}

/** The picture of a step. It has no number, since the two guides count their steps differently. */
const helpPicture = (text: string) =>
  html`<rect width="720" height="405" fill="#e9f0ff" /><circle cx="360" cy="140" r="56" fill="#1c62ec" />
    <path d="M334 140l18 18 34-36" fill="none" stroke="#fff" stroke-width="9" stroke-linecap="round" />
    <text x="360" y="280" font-size="32" fill="#111e36">${text}</text>`

/**
 * Paints back to front: sky, ground, the road in its flat colour, then the same road shape again,
 * filled with a pattern of dots. The grain is the radius of those dots, so 0 leaves the surface
 * smooth. Just the grains 0 and 1 get a centre line; from 2 upwards its stroke has no width.
 */
const roadPicture = ([colour, grain]: (typeof surfaces)[number]) =>
  html`<pattern id="grain" width="26" height="20" patternUnits="userSpaceOnUse"
      ><circle cx="12" cy="10" r="${grain}" opacity="0.25"
    /></pattern>
    <rect width="656" height="440" fill="#dcecff" /><rect y="150" width="656" height="290" fill="#b9d8a5" />
    <path d="M300 150h56l260 290H40z" fill="${colour}" /><path
      d="M300 150h56l260 290H40z"
      fill="url(#grain)"
    />
    <path d="M328 160v280" stroke="#fff" stroke-width="${grain < 2 ? 6 : 0}" stroke-dasharray="30 24" />`

route('get', 'fileHost/shop_app/static/energyCalculation/{name}', http => {
  // Splits a name into its kind and its number, which counts from 1: help3.png gives "help" and
  // "3", and so the entry with index 2. A name that doesn't match leaves both undefined; the index
  // is then NaN, the lookups find nothing, and the answer is 404. So is it for a number past the
  // end of the list.
  const [, kind, number] = /^(\D+)(\d+)\.png$/.exec(http.req.param('name')!) ?? []
  const surface = surfaces[+number - 1]
  const step = guide[+number - 1]
  if (kind === 'road_condition') return drawing(http, 656, 440, surface && roadPicture(surface))
  // The kind "help" gets the Chinese text. A name with another kind that isn't a road gets the
  // English one, so an unknown kind with a valid number still has a picture.
  return drawing(http, 720, 405, step && helpPicture(step[kind === 'help' ? 0 : 1]))
})

route('get', 'fileHost/flags/{code}', http => {
  const code = http.req.param('code')!
  // Looks at the record's own keys only. An inherited name such as "constructor" would otherwise
  // yield a function, and calling map on it would throw instead of answering 404. The code has to
  // match exactly, in capitals. Three rows at 0, 10 and 20 fill the height of 30.
  const stripes =
    Object.hasOwn(flags, code) &&
    flags[code].map((colour, row) => html`<rect y="${row * 10}" width="40" height="10" fill="${colour}" />`)
  return drawing(
    http,
    40,
    30,
    stripes &&
      html`${stripes}<text
          x="20"
          y="20"
          font-size="13"
          font-weight="bold"
          fill="#fff"
          stroke="#0006"
          paint-order="stroke"
          >${code}</text
        >`,
  )
})
