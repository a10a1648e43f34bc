// The sales assistant's web pages: its questions and answers, and the user's device.
import { raw } from 'hono/html'
import { html, htmlPage } from '@server/core/html'
import { route } from '@server/core/serve'
import { questions } from '@server/shell/assistant'
import { pageScript, type Action } from './pageScript'
import { assistantUser, signInByCode } from './service'

const buttons = (actions: Partial<Record<Action, string>>) =>
  Object.entries(actions).map(([action, text]) => html`<button data-action="${action}">${text}</button>`)

const device = html`
  <article>
    <h2>录音卡</h2>
    <p id="link">未连接</p>
    ${buttons({ scan: '扫描', stopScan: '停止扫描', disconnect: '断开', unbind: '解绑' })}
    <div id="cards"></div>
  </article>
  <article>
    <h2>录音与同步</h2>
    <p id="recording"></p>
    <p id="sync"></p>
    ${buttons({ start: '开始录音', pause: '暂停', resume: '继续', stop: '停止录音', files: '卡内文件', sync: '同步' })}
    <div id="files"></div>
  </article>
  <article>
    <h2>云端录音</h2>
    <div id="recordings"></div>
  </article>
`

const tools = html`
  <article>
    <h2>图片、文件与语音</h2>
    ${buttons({ pick: '选择图片', camera: '拍照', read: '读取图片', release: '释放图片', save: '保存文件' })}
    ${buttons({ listen: '手机录音', stopListening: '结束录音', cancelListening: '放弃录音' })}
    <div id="media"></div>
  </article>
  <article>
    <h2>设备信息</h2>
    ${buttons({ status: '状态', settings: '设置' })}
    <p id="facts"></p>
  </article>
`

const styles = `<style>
  h1 { position: sticky; top: 0; z-index: 1; margin: -20px -14px 0; padding: 16px 14px 12px; background: inherit }
  [data-action=close] { position: fixed; z-index: 1; top: 10px; right: 10px; background: #e9f0ff; color: #1c62ec }
  article button { padding: 0 16px }
  :is(#cards, #files) button { width: 100%; border-radius: 8px; background: #e9f0ff; color: #1c62ec; text-align: left }
  article p { margin: 6px 0; white-space: pre-line }
  p:empty { display: none }
  audio { display: block; width: 100%; margin: 4px 0 }
  #media img { width: 72px; height: 72px; margin: 8px 8px 0 0; border-radius: 8px; object-fit: cover }
  #said { position: fixed; inset: auto 14px 0; padding: 10px 14px; border-radius: 12px; background: #111e36; color: #fff; pointer-events: none }
</style>`

route('get', 'm/', http => {
  const { ssoCode, jumpUrl } = http.req.query()
  const user = ssoCode ? signInByCode(http, ssoCode) : assistantUser(http)
  const isDevice = jumpUrl === '/visit/device'
  const body = [
    raw(styles),
    buttons({ close: '关闭' }),
    user
      ? [html`<p>${user.name}，您好。</p>`, isDevice ? device : questions, tools]
      : html`<p>登录已失效，请重新打开</p>`,
    html`<p id="said" role="status"></p>`,
    raw(`<script>(${pageScript})()</script>`),
  ]
  return http.html(htmlPage(isDevice ? '我的设备' : 'Ferroai助手', body), user ? 200 : 401)
})

/** The file that the page's button 保存文件 saves. */
route('get', 'm/guide.txt', http => http.text('按一下录音卡的按键开始录音，再按一下结束。录音会自动上传。'))
