import type { Backend } from '@e2e/support/backend'

/** The query of the nth link to a page that the fleets' server has sent. */
export async function linkTo(backend: Backend, page: string, nth = 0) {
  const links = await (await backend.open('fleetLinks')).text()
  const query = [...links.matchAll(new RegExp(`${page}\\?([^"]+)`, 'g'))][nth][1]
  return Object.fromEntries(new URLSearchParams(query.replaceAll('&amp;', '&')))
}
