import { strToU8, zipSync } from 'fflate'
import { stream } from 'hono/streaming'
import type { UpgradeData } from '@/utils/upgrade'
import { collection } from '@server/core/database'
import { developmentRoute } from '@server/core/development'
import { html, htmlPage } from '@server/core/html'
import { signPackage } from '@server/core/keys'
import { callOf, route } from '@server/core/serve'

/** A version that the update server offers. A tampered package was changed on its way, to try the app's check. */
interface Release {
  version: string
  type: 'COMPLETE' | 'HOT'
  tampered: boolean
}

const releases = collection<Release>('releases')
const latest = () => releases.all().at(-1)

/** A package has the same bytes every time, so that its signature fits. */
const packageOf = (version: string) =>
  zipSync({ 'index.html': strToU8(`<h1>${version}</h1>`) }, { mtime: '2026-01-01' })

/**
 * Without a release, the caller's own version is the newest, and isn't signed: callers could otherwise have any version
 * signed.
 */
route('get', 'pkg/check', http => {
  const release = latest()
  const version = release?.version ?? http.req.query('version')!
  const data: UpgradeData = {
    version,
    type: release?.type ?? 'HOT',
    downloadURL: callOf(http).address(`pkg/download/${version}`),
    signature: release && signPackage(packageOf(version)),
    forceUpdate: false,
    updateDesc: '优化拜访打卡速度\n修复了一些已知的问题',
  }
  return http.json({ code: null, data })
})

const partCount = 10

/** The package arrives as slowly as on a phone, so that the app can show its progress. */
route('get', 'pkg/download/{version}', http => {
  const file = packageOf(http.req.param('version')!)
  if (latest()?.tampered) file[file.length >> 1] ^= 1
  http.header('Content-Type', 'application/zip')
  http.header('Content-Length', String(file.length))
  return stream(http, async body => {
    const size = Math.ceil(file.length / partCount)
    for (let start = 0; start < file.length; start += size) {
      await body.write(file.subarray(start, start + size))
      await body.sleep(150)
    }
  })
})

developmentRoute('release', http => {
  const { version, type = 'HOT', tampered } = http.req.query()
  if (version) {
    releases.insert({
      version,
      type: type as Release['type'],
      tampered: Boolean(tampered),
    })
  }
  const choices = {
    '发布 1.0.1': '?version=1.0.1',
    '发布 1.0.1，下载时被篡改': '?version=1.0.1&tampered=1',
    '发布 1.1.0，需重新安装': '?version=1.1.0&type=COMPLETE',
    '撤回，恢复 1.0.0': '?version=1.0.0',
  }
  const links = Object.entries(choices).map(([text, query]) => html`<p><a href="${query}">${text}</a></p>`)
  return http.html(htmlPage('应用更新', [html`<p>最新版本：${latest()?.version ?? '无'}</p>`, links]))
})
