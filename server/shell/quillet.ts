import { strToU8, zipSync } from 'fflate'
import { signedIn } from '@/api/audience'
import { generateSsoCode, getLatestH5Info } from '@/api/quillet'
import { html, htmlPage } from '@server/core/html'
import { signPackage } from '@server/core/keys'
import { route, serve } from '@server/core/serve'
import { shortLived } from '@server/core/shortLived'

/** Stands in for the knowledge app, which another company makes. */
const content = htmlPage('知识库', html`<p>维修手册、故障码和技术通报。</p>`)
const file = zipSync({ 'web/index.html': strToU8(String(content)) }, { mtime: '2026-01-01' })

serve(getLatestH5Info, signedIn, (_, { address }) => ({
  data: { version: '1.0.0', url: address('quillet.zip'), signature: signPackage(file) },
}))

route('get', 'quillet.zip', http => http.body(file, 200, { 'Content-Type': 'application/zip' }))

/** Signs a member in to one of the company's web applications. */
export const ssoCodes = shortLived<number>('ssoCodes', 5)

serve(generateSsoCode, signedIn, (_, { member }) => ({ ssoCode: ssoCodes.issue(member.id) }))
