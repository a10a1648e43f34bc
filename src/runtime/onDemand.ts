import { defineAsyncComponent, type Component } from 'vue'

/**
 * Loads a part of the app that few need. While the line is down, the user's next tap tries again. A part that the server
 * has replaced stays away: whoever has declined the new version, to save first, isn't asked at each tap.
 */
export const onDemand = <Part>(load: () => Promise<Part>): Promise<Part> =>
  load().catch(error => {
    console.error(error)
    return new Promise(resolve => {
      const tryAgain = async () => (await isReplaced()) || resolve(onDemand(load))
      addEventListener('click', tryAgain, { once: true, capture: true })
    })
  })

export const componentOnDemand = <Shown extends Component>(load: () => Promise<{ default: Shown }>) =>
  defineAsyncComponent<Shown>(() => onDemand(load))

/** Whether the server has a newer version of the app by now, and no longer the parts of this one. */
export async function isReplaced() {
  const start = document.querySelector('script[type=module]')?.getAttribute('src')
  if (!start) return false
  try {
    const page = await (await fetch(location.pathname, { cache: 'no-store' })).text()
    return page.includes('id="app"') && !page.includes(start)
  } catch {
    return false
  }
}
