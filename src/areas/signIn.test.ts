import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import Home from '@/areas/pages/index.vue'
import Login from '@/areas/pages/login/login.vue'
import { mountPage, testRouter } from '@/testing/page'
import { useUserStore } from '@/store/modules/user'
import { cast } from '@server/core/cast'
import { http, intercept, lastPin, puzzleAnswer } from '@server/testing'

const user =
  'userId accountId accountName accountAvator username name phone orgId orgName orgExtType orgExtId'
/** The fields that every server answers at a sign-in, by how the addresses end. */
const known = {
  'verify/picture': 'sliderVerifyDto parentImage subImage y',
  'app-send-pin': '',
  'phone-pin-login': 'userId orgs id name icon valid workStatus orgExtType orgCategoryId',
  chooseOrg: `access_token additional_user ${user} categorys orgCategoryId`,
  'employee/info': 'name domainAccount workNo',
  'common/resource': 'list name code routeUrl icon isShow seq orgCategoryId children',
}

test('a sign-in needs nothing that only our own back-end answers', async () => {
  const { phone, userId } = cast.stationManager
  let ticket = ''
  const choose = vi.fn()
  intercept(async (url, call) => {
    const [address, query] = url.split('?')
    const [end, fields] = Object.entries(known).find(([end]) => address.endsWith(end)) ?? []
    if (fields === undefined) return new Response('', { status: 404 })
    if (end === 'chooseOrg') choose(Object.fromEntries(new URLSearchParams(query)))
    const answer = await http(end === 'chooseOrg' ? `${url}&ticket=${ticket}` : url, call)
    const body = JSON.parse((await answer.text()) || '{}')
    ticket ||= body.ticket
    return new Response(JSON.stringify(body, fields.split(' ')), answer)
  })

  const page = await mountPage(Login, { loginType: 'verification' })
  await page.get('input[type=tel]').setValue(phone)
  await page.get('[role=checkbox]').trigger('click')
  await page.get('.get-pin').trigger('click')
  await flushPromises()
  page.findComponent({ name: 'slideVerification' }).vm.$emit('success', await puzzleAnswer(phone))
  await page.shows('验证码已发送')
  await page.get('[placeholder=请输入验证码]').setValue(await lastPin(phone))
  await page.get('form').trigger('submit')
  await expect.poll(() => testRouter.currentRoute.value.path).toBe('/pages/index')
  expect(choose.mock.calls).toEqual([[{ orgId: '11', userId: String(userId), bundleId: expect.any(String) }]])

  const home = await mountPage(Home)
  await home.shows('岚川销售服务中心')
  expect(home.texts('button')).toContain('服务工单')
  expect(useUserStore().employeeInfo?.name).toBe('吴志强')
  await vi.dynamicImportSettled()
})
