/*
 * Serves short notices from a table, a customer service page that can greet by name, and a
 * business licence as an SVG picture.
 */
import { html, htmlPage } from '@server/core/html'
import { route } from '@server/core/serve'

/** The maker's pages outside the app, to which the app leads. */
const pages: Record<string, [title: string, text: string]> = {
  telecom: ['增值电信业务经营许可证', '许可证编号：沪B2-20260118。本页为演示内容。'],
  filing: ['备案信息查询', '网站及APP备案信息以主管部门的公示为准。本页为演示内容。'],
  website: ['Korvel卡车', '欢迎访问Korvel卡车官网。本页为演示内容。'],
}

// Keys become paths, telecom for instance share/web/company/telecom; none may be called service,
// which has its own route below.
for (const [name, [title, text]] of Object.entries(pages)) {
  route('get', `share/web/company/${name}`, http => http.html(htmlPage(title, html`<p>${text}</p>`)))
}

route('get', 'share/web/company/service', http => {
  // Without a username, or with an empty one, the greeting is just 您好。
  const { username } = http.req.query()
  const greeting = username ? `您好，${username}。` : '您好。'
  return http.html(htmlPage('在线客服', html`<p>${greeting}请描述您遇到的问题。本页为演示内容。</p>`))
})

const licence = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 600 420" font-family="sans-serif" text-anchor="middle">
  <rect width="600" height="420" fill="#fffaf0" />
  <rect x="14" y="14" width="572" height="392" fill="none" stroke="#c9a25a" stroke-width="6" />
  <text x="300" y="120" font-size="48" fill="#8a2b1d">营业执照</text>
  <text x="300" y="200" font-size="22">统一社会信用代码 91310000MA1KRV2X6T</text>
  <text x="300" y="250" font-size="22">Korvel卡车</text>
  <text x="300" y="340" font-size="18" fill="#888">演示内容</text>
</svg>`
// The picture is held as a string, so its content type must be named for a browser to draw it.
route('get', 'share/web/company/licence.svg', http =>
  http.body(licence, 200, { 'Content-Type': 'image/svg+xml' }),
)
