/*
 * Holds back the answer with the file's address, to see one loading notice during the wait, and
 * none but an open preview afterwards.
 */
import { expect, test } from 'vitest'
import { shownLoadings, shownPreview } from '@/runtime/feedback'
import { cast } from '@server/core/cast'
import { demoPhoto } from '@server/core/files'
import { holdUp, signInAs } from '@server/testing'
import { previewAttachment } from './attachments'

test('a stored paper that is slow to come says so, and then shows', async () => {
  await signInAs(cast.salesperson)
  const answer = holdUp(/getAttachUrl/)
  // Not awaited yet: it can't finish before `answer()` is called.
  const shown = previewAttachment(demoPhoto('行驶证'))
  await expect.poll(() => shownLoadings).toHaveLength(1)
  answer()
  await shown
  expect([shownLoadings.length, shownPreview.value]).toEqual([0, expect.anything()])
})
