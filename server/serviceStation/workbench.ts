/*
 * Answers the accessories query with the address of a web page and serves that page, which lists
 * the name and number of all catalogue materials.
 */
import { signedIn } from '@/api/audience'
import { queryAccessories } from '@/api/serviceStation/workbench'
import { html, htmlPage } from '@server/core/html'
import { route, serve } from '@server/core/serve'
import { materials } from './catalogue'

serve(queryAccessories, signedIn, (_, { address }) => address('share/web/parts'))

route('get', 'share/web/parts', http => {
  const rows = materials
    .all()
    .map(({ materialNo, materialName }) => html`<p>${materialName} <small>${materialNo}</small></p>`)
  return http.html(htmlPage('配件图册', rows))
})
