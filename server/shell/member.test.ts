/*
 * Checks the sign-in and session calls against the demo back-end, acting as members of the cast.
 * The tests depend on the order of their calls, since reading a notice, scanning a code or
 * registering a phone changes what the next call finds. Refusals are compared by their text.
 */
import { describe, expect, it } from 'vitest'
import {
  authPushCid,
  empowerQrCode,
  getListByDictCode,
  getNoticeList,
  getRoles,
  loseEfficacyQrCode,
} from '@/api/login'
import { at, cast, orgs } from '@server/core/cast'
import { pushDevices } from '@server/core/push'
import { memberOfSession } from '@server/core/session'
import { backend, person, refused } from '@server/testing'

describe('must-read notices', () => {
  it('come one after the other, each once, to members of the organisation', async () => {
    const ask = { mustRead: 1, readed: 0 } as const
    const wu = person(at(cast.stationManager, orgs.socialStation))
    // This call marks only the middle notice as read. The one after it is just announced.
    const [previous, notice, next] = await wu(getNoticeList, ask)
    expect([previous, notice!.title, next!.title]).toEqual([null, '冬季服务保障安排', '外出救援安全须知'])
    const { id: targetId, catId } = next!
    const second = await wu(getNoticeList, { ...ask, targetId, catId })
    // The first notice is read by now and has left the list, so nothing stands before or after the
    // second.
    expect(second).toMatchObject([null, { id: targetId }, null])
    expect(await wu(getNoticeList, ask)).toEqual([])
    // The same person without that organisation gets no notices, since they belong to an
    // organisation.
    expect(await person(cast.stationManager)(getNoticeList, ask)).toEqual([])
  })
})

describe('sign-in on another screen', () => {
  it('is decided by the user who scanned the code', async () => {
    const [lin, chen] = [person(cast.serviceAdvisor), person(cast.salesperson)]
    const screen = await backend.request('/development/screen')
    const query = screen.headers.get('Location')!
    const qrId = query.replace('?qrId=', '')
    const shown = async () => (await backend.request(`/development/screen${query}`)).text()
    const reason = '二维码已失效，请刷新后重试'

    // Scanning ties the code to this user, which is why the other user's consent is refused below.
    await lin(loseEfficacyQrCode, { qrId, status: 1 })
    expect(await shown()).toContain('已扫码，等待确认 林晓航')
    await refused(chen(empowerQrCode, { qrId }), reason)
    await lin(empowerQrCode, { qrId })
    expect(await shown()).toContain('已登录 林晓航')
    await refused(lin(loseEfficacyQrCode, { qrId, status: 3 }), '您已授权该设备登录')
    await refused(lin(empowerQrCode, { qrId: 'unknown' }), reason)
  })
})

describe('what a session needs', () => {
  it('is the role and the push address of the member', async () => {
    const [lin, chen] = [person(cast.serviceAdvisor), person(cast.salesperson)]
    expect(await chen(getRoles)).toEqual({ roles: ['销售代表'], digitalMarketingRole: 'SALER' })

    for (const who of [lin, chen]) await who(authPushCid, { cid: 'phone-1', platform: 'android' })
    // Both members register the same phone, and only the later one keeps it. Otherwise the phone
    // would still get the first member's messages.
    expect(pushDevices.all().map(one => memberOfSession(one.sessionId)?.id)).toEqual([chen.member.id])
  })

  it('needs country codes before it', async () => {
    // Called without a person, because the country codes are needed before anybody has signed in.
    const { data } = await getListByDictCode()
    expect(data[0]).toEqual({ dictValue: '+86', dictLabel: '中国' })
    expect(
      data.every(
        ({ dictValue, dictLabel }) => /^\+\d+$/.test(dictValue) && /\p{Script=Han}/u.test(dictLabel),
      ),
    ).toBe(true)
  })
})
