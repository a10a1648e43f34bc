/*
 * Lets a user who is signed in on the phone sign in on another screen by scanning its code.
 * Scanning, cancelling and consenting all pass through one function, which checks the code's state
 * in a short-lived store before it writes the next. The screen's page reads the same store to show
 * how far the code has come.
 */
import { signedIn } from '@/api/audience'
import { empowerQrCode, loseEfficacyQrCode, scanResults } from '@/api/login'
import { developmentRoute } from '@server/core/development'
import { html, htmlPage } from '@server/core/html'
import { users } from '@server/core/people'
import { refuseUnless } from '@server/core/refusal'
import { codePicture, demoCodes } from '@server/core/samples'
import { serve } from '@server/core/serve'
import { shortLived } from '@server/core/shortLived'

/** A code on another screen, on which the user who scans it is signed in. */
interface Code {
  state: 'waiting' | 'scanned' | 'confirmed' | 'cancelled'
  userId?: number
}

const codes = shortLived<Code>('signInCodes', 5)

function decide(qrId: string, userId: number, state: Code['state']) {
  const code = codes.get(qrId)
  // Tested before the general check, so that a user who consents twice learns that the device is
  // signed in already, not that the code has expired.
  const hasAllowed = code?.state === 'confirmed' && code.userId === userId
  refuseUnless(!hasAllowed, '您已授权该设备登录')
  // A waiting code is open to whoever comes first, then belongs to that user: once 104 has scanned
  // it, 101 is refused, while 104 may still confirm or cancel.
  const isFree = code?.state === 'waiting' || (code?.state === 'scanned' && code.userId === userId)
  refuseUnless(isFree, '二维码已失效，请刷新后重试')
  codes.put(qrId, { state, userId })
}

serve(loseEfficacyQrCode, signedIn, ({ qrId, status }, { user }) =>
  decide(qrId, user.id, status === scanResults.cancelled ? 'cancelled' : 'scanned'),
)
serve(empowerQrCode, signedIn, ({ qrId }, { user }) => decide(qrId, user.id, 'confirmed'))

demoCodes('扫码登录', () => ({ 五分钟内有效: codes.issue({ state: 'waiting' }) }))

const states = { waiting: '等待扫码', scanned: '已扫码，等待确认', confirmed: '已登录', cancelled: '已取消' }

/** Plays the other screen. */
developmentRoute('screen', async http => {
  const { qrId } = http.req.query()
  if (!qrId) return http.redirect(`?qrId=${codes.issue({ state: 'waiting' })}`)
  const { state, userId } = codes.get(qrId) ?? { state: 'cancelled' as const }
  const name = users.get(userId)?.name
  return http.html(
    htmlPage(
      '扫码登录',
      html`<p>${states[state]} ${name}</p>
        ${await codePicture('扫码登录', qrId)}`,
      2,
    ),
  )
})
