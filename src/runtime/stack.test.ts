import { delay } from 'es-toolkit'
import { expect, it, onTestFinished } from 'vitest'
import { createRouter, createWebHashHistory } from 'vue-router'
import { lossesOf } from './losses'
import { link } from './pages'
import {
  installPageStack,
  isInFront,
  navigation,
  pressBack,
  stackPages,
  topPage,
  waitingPages,
} from './stack'

const signIn = '/pages/login/index'

/** Follows a link as a browser does for a bookmark. */
function follow(path: string) {
  history.pushState(null, '', `#${path}`)
  dispatchEvent(new PopStateEvent('popstate'))
}

/** Opens a form from a list, types, and ends the session. The sign-in page loads slowly. */
async function endSession() {
  const session = { isOver: false, line: delay }
  const router = createRouter({
    history: createWebHashHistory(),
    routes: [{ path: '/:path(.*)', component: {} }],
  })
  router.beforeEach(async ({ path, meta }) => {
    meta.whiteAuto = path === signIn || path.startsWith('/public')
    if (path === signIn) await session.line(20)
    else if (session.isOver && !meta.whiteAuto) return signIn
  })
  onTestFinished(() => router.options.history.destroy())
  installPageStack(router, () => true)
  await router.push('/list')
  await router.push('/form')
  session.isOver = true
  return { session, router }
}
type Ended = Awaited<ReturnType<typeof endSession>>

it.each<[string, (ended: Ended) => unknown]>([
  ['taps nothing', () => {}],
  ['opens other pages', () => ['/other', '/more'].forEach(path => navigation.open(link(path)))],
  ['goes back', pressBack],
  ['goes back by the browser', () => history.back()],
  ['goes home', () => navigation.back()],
  ['follows a bookmark', () => follow('/other')],
  ['hears of it again', () => navigation.suspend(signIn)],
  [
    'has no line, and tries again',
    async ({ session, router }) => {
      session.line = () => Promise.reject(new Error('no line'))
      await delay(50)
      session.line = delay
      await router.push(signIn)
    },
  ],
])(
  'pages whose session has ended wait for their user, who %s while the sign-in page loads',
  async (_, act) => {
    const ended = await endSession()
    const pages = [...stackPages]
    const covering = navigation.suspend(signIn)
    await Promise.all([covering, act(ended)])
    await expect.poll(() => topPage.value?.route.path).toBe(signIn)
    expect(waitingPages).toEqual(pages)
    ended.session.isOver = false
    await navigation.resume()
    expect(stackPages).toEqual(pages)
  },
)

it.each<[string, () => unknown]>([
  ['opens it', () => navigation.open('/pages/index')],
  ['leaves the first page of a task', () => navigation.relaunch('/pages/index')],
  ['is led there in place of a form', () => navigation.redirect('/pages/index')],
])('the home page is found as it was left by a user who %s', async (_, leave) => {
  const router = createRouter({
    history: createWebHashHistory(),
    routes: [{ path: '/:path(.*)', component: {} }],
  })
  onTestFinished(() => router.options.history.destroy())
  installPageStack(router, () => true)
  await router.push('/other')
  await navigation.relaunch('/pages/index')
  const home = topPage.value
  await router.push('/list')
  await router.push('/form')
  leave()
  await expect.poll(() => stackPages).toEqual([home])
})

it.each([
  ['another page', '/other', ['/list']],
  ['the home page with something else to show', '/pages/index?category=1', ['/list']],
  ['a page that there is none of', '/gone', ['/list']],
  ['the home page that is in sight', '/pages/index', []],
])('whoever is led twice at once to %s finds it alone, and can go on', async (_, path, opened) => {
  const router = createRouter({
    history: createWebHashHistory(),
    routes: [{ path: '/:path(.*)', component: {} }],
  })
  onTestFinished(() => router.options.history.destroy())
  installPageStack(router, path => path !== '/gone')
  await router.push('/first')
  await navigation.relaunch('/pages/index')
  for (const page of opened) await router.push(page)
  await Promise.all([1, 2].map(() => navigation.relaunch(link(path))))
  const shown = path === '/gone' ? '/pages/index' : path
  expect(stackPages.map(({ route }) => route.fullPath)).toEqual([shown])
  expect([topPage.value && isInFront(topPage.value), pressBack()]).toEqual([true, false])
})

it.each([
  ['holds something, to that', () => 'unsaved', '/form'],
  ['holds nothing, to the list', () => undefined, '/pages/task/index'],
])('a notification over a form leads back, where that %s', async (_, loss, end) => {
  const router = createRouter({
    history: createWebHashHistory(),
    routes: [{ path: '/:path(.*)', component: {} }],
  })
  onTestFinished(() => router.options.history.destroy())
  installPageStack(router, () => true)
  await router.push('/pages/task/index')
  await router.push('/form')
  lossesOf(topPage.value!).add(loss)
  await router.push('/news')
  await navigation.backTo('/pages/task/index')
  expect(topPage.value?.route.path).toBe(end)
})

it('somebody else who signs in finds none of the pages that wait, nor a way back to them', async () => {
  const { session } = await endSession()
  await navigation.suspend(signIn)
  waitingPages.splice(0)
  session.isOver = false
  expect([waitingPages.length, await navigation.resume()]).toEqual([0, false])
  await navigation.relaunch('/pages/index')
  expect(stackPages).toMatchObject([{ route: { path: '/pages/index' } }])
  expect(pressBack()).toBe(false)
})

it.each<[string, () => unknown]>([
  ['goes back again', () => history.back()],
  ['is led there by a form that was sent', () => navigation.redirect(link('/list'))],
])(
  'a browser that goes back asks the page as the back key does, which its user leaves when he %s',
  async (_, leave) => {
    const { session } = await endSession()
    session.isOver = false
    const [, form] = stackPages
    let isHeld = true
    form.backHandlers.add(() => isHeld)
    history.back()
    await delay(50)
    expect([topPage.value === form, location.hash]).toEqual([true, '#/form'])
    isHeld = false
    leave()
    await expect.poll(() => topPage.value?.route.path).toBe('/list')
    expect(location.hash).toBe('#/list')
  },
)

it('bookmarks lie over each other and over a form, and on the sign-in page hide no way back to those that wait', async () => {
  const { session } = await endSession()
  session.isOver = false
  const pages = [...stackPages]
  for (const path of ['/other', '/more']) {
    follow(path)
    await expect.poll(() => topPage.value?.route.path).toBe(path)
  }
  await navigation.back()
  await navigation.back()
  expect(stackPages).toEqual(pages)
  session.isOver = true
  await navigation.suspend(signIn)
  follow('/other')
  await expect.poll(() => stackPages.length).toBe(2)
  session.isOver = false
  await navigation.resume()
  expect(stackPages).toEqual(pages)
})

it('a form that leads on to the list below it leaves one list, which is new', async () => {
  const { session } = await endSession()
  session.isOver = false
  const [list] = stackPages
  await navigation.redirect(link('/list'))
  expect(stackPages.map(({ route }) => route.path)).toEqual(['/list'])
  expect(stackPages).not.toContain(list)
  await navigation.redirect(link('/other'))
  expect(stackPages.map(({ route }) => route.path)).toEqual(['/other'])
})

it('also after a restart, which leaves only the form', async () => {
  const { session } = await endSession()
  session.isOver = false
  stackPages.splice(0, 1)
  await navigation.redirect(link('/list'))
  expect(stackPages.map(({ route }) => route.path)).toEqual(['/list'])
  expect(pressBack()).toBe(false)
})
