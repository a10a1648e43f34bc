/*
 * Serves a fixed set of materials as a searchable, paged list, and draws the cover for each. The
 * list and the cover route share `titles` and are tied by position: entry 0 has the code `M1` and
 * the cover `materialCover/0`.
 */
import { signedIn } from '@/api/audience'
import { postPublishedMaterialList } from '@/api/material'
import { pageOf } from '@server/core/lists'
import { route, serve } from '@server/core/serve'

/**
 * Reordering or inserting entries changes the codes and cover addresses of those that follow.
 */
const titles: [title: string, description: string, colours: [string, string]][] = [
  ['KT500 牵引车：一箱油跑得更远', '实测百公里油耗 28.6 升，适合干线物流客户。', ['#7aa8ff', '#1b56d6']],
  ['KT460 自卸车工况解析', '砂石料场三个月跟踪，出勤率 98%。', ['#f3c98b', '#b8651b']],
  ['冬季用车指南', '低温启动、尿素防冻、轮胎检查，一图看懂。', ['#9fd8dd', '#0f7a86']],
  ['KT380 载货车城配方案', '一车多用，保险和上牌一站办齐。', ['#b7e3c6', '#1c8a4a']],
  ['金融方案对比', '全款、低息、免息，帮客户算清三年总成本。', ['#c8b6f4', '#6437cf']],
]

// Codes and covers are assigned before the search, so a match keeps its own cover whatever else is
// filtered out. Without a name the empty text matches every title.
serve(postPublishedMaterialList, signedIn, ({ name = '', ...page }, { address }) => {
  const all = titles.map(([title, description], index) => ({
    code: `M${index + 1}`,
    title,
    description,
    thumbnail: address(`materialCover/${index}`),
    showNew: index ? 0 : 1,
  }))
  return {
    data: pageOf(
      all.filter(({ title }) => title.includes(name)),
      page,
    ),
  }
})

route('get', 'materialCover/{index}', http => {
  // An index that is no number or out of range falls back to the first entry.
  const [title, , [light, dark]] = titles[Number(http.req.param('index'))] ?? titles[0]
  // The heading ends at the full-width colon, giving `KT500 牵引车` for the first entry. A title
  // without one is used whole.
  const [heading] = title.split('：')
  const picture = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 600 300" font-family="sans-serif">
  <linearGradient id="ground" x2="1" y2="1"><stop stop-color="${light}"/><stop offset="1" stop-color="${dark}"/></linearGradient>
  <rect width="600" height="300" fill="url(#ground)"/>
  <circle cx="520" cy="40" r="140" fill="#fff" opacity=".12"/>
  <g transform="translate(330 120) scale(9)" fill="none" stroke="#fff" stroke-width="1.3" stroke-linejoin="round">
    <path d="M2 4h13v11H2zM15 8h4l3 4v3h-7zM9 15h6M2 15h1"/><circle cx="6" cy="16" r="2"/><circle cx="18" cy="16" r="2"/>
  </g>
  <text x="40" y="90" font-size="34" font-weight="700" fill="#fff">${heading}</text>
  <text x="40" y="130" font-size="18" fill="#fff" opacity=".85">Korvel卡车</text>
</svg>`
  return http.body(picture, 200, { 'Content-Type': 'image/svg+xml' })
})
