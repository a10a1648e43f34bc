import { computed, nextTick, onScopeDispose, ref, type Ref } from 'vue'
import { messageOf, type ServerError } from '@/api/operation'
import type { LoadedRecord } from '@/kit/page/useRecord'
import { t } from '@/locale'
import { sendTogether } from '@/request/repeats'
import { shownToast, toast, type Modal } from '@/runtime/feedback'
import { closePopups, topPopup } from '@/runtime/popups'
import { untilShown } from '@/runtime/reloads'
import { arrival, refreshPage, useStackPage } from '@/runtime/stack'
import { isBusy, submissionsOf, type SubmissionState } from '@/runtime/submissions'
import { openerOfSheet } from '@/runtime/taps'
import { noteSent } from '@/runtime/typing'
import { usePage } from '@/runtime/usePage'
import { presentMember } from '@/store/stored'
import type { Check } from '@/utils/checks'
import { complain, awaitsNoUpload } from './complain'
import { passes } from './passes'
import { useSearches } from './useSearches'
import { useUploads } from './useUploads'

/** The steps of sending, in their order. `checks`, `confirm` and `send` get the record that `useSubmit` was given. */
export interface Submission<Answer, Data = unknown> {
  /**
   * What has to hold before sending. The first check that fails shows its message and marks its row. A function can also
   * check by itself, and return whether all is well.
   */
  checks?: (data: Data) => Check[] | boolean | Promise<boolean>
  /**
   * Says that this is a form, where neither `checks` nor a sheet nor leaving the page does. Only in a form is the user asked
   * before something else is sent in place of a lost write.
   */
  staysOpen?: true
  /** A question that the user must confirm. A function asks in its own way. */
  confirm?: Modal | false | ((data: Data) => boolean | Promise<boolean>)
  /**
   * The title of an indicator that covers the page until `next` has ended. A form that stays open and loads again needs it,
   * or what the user types meanwhile is lost. A page that leaves is always covered.
   */
  loading?: string
  send: (data: Data) => Promise<Answer>
  /** The part of the page that is sent, such as a day or a card. What was typed elsewhere on the page is kept. */
  about?: number | string
  /** The message of a failure, where the server gives none. A function decides alone, and returns the message, if any. */
  failed?: string | ((error: any) => string | void | Promise<unknown>)
  /** The message of a success. */
  done?: string | ((answer: Answer) => string)
  /** The sheet to close after a success. */
  closes?: Ref<boolean>
  /** Follows a success, such as `record.refresh`. The buttons stay locked until the page shows the result. */
  next?: (answer: Answer) => unknown
  /** The page goes back after so many milliseconds, and its buttons stay locked. 0: at once. */
  leaveAfter?: number
  /** Leaves in another way than back: `id => redirect(…)`, `() => backTo(…)`. */
  leave?: (answer: Answer) => unknown
}

const leaves = ({ leave, leaveAfter }: Submission<any, any>) =>
  leave !== undefined || leaveAfter !== undefined

const isForm = ({ checks, staysOpen }: Submission<any, any>) => Boolean(checks || staysOpen)

/**
 * Sends to the server what a tap asks for. All buttons with the same `submit` are locked from the first tap until the
 * answer, or for good if the page leaves. With a `record`, nothing is sent before it has loaded. `submit` returns whether it
 * has succeeded.
 */
export function useSubmit<Data = undefined>(record?: Pick<LoadedRecord<Data>, 'status' | 'data'>) {
  const page = usePage()
  const stackPage = useStackPage()
  const { waitForUploads } = useUploads()
  const { waitForSearches } = useSearches()
  const state = ref<SubmissionState>('free')
  const submissions = submissionsOf(stackPage)
  submissions.add(state)
  onScopeDispose(() => submissions.delete(state))

  const data = () => record?.data as Data

  /** Shows the first failed check. Those for which `counts` returns false are skipped. */
  async function passesChecks(
    submission: Submission<any, Data>,
    counts: (check: Check) => unknown = () => true,
  ) {
    if (isForm(submission)) await waitForSearches()
    if (page.hasGone()) return false
    const { checks } = submission
    const checked = checks ? await checks(data()) : true
    return Array.isArray(checked) ? passes(checked.filter(counts)) : checked
  }
  /** Whether a check fails whatever the uploads bring, so that the user needn't wait for them. */
  const failsAnyway = ([isWrong, message, about = message]: Check) => isWrong && awaitsNoUpload(about)

  async function isConfirmed({ confirm }: Submission<any, Data>) {
    if (!confirm) return true
    const asksItself = typeof confirm === 'function'
    state.value = asksItself ? 'confirming' : 'asking'
    return asksItself ? confirm(data()) : page.modal(confirm)
  }

  /** Runs the steps before sending, and returns whether to send. Meanwhile the user may have left, or switched his organisation. */
  async function mayBeSent(submission: Submission<any, Data>) {
    const sender = presentMember()
    return (
      (await waitForUploads(() => passesChecks(submission, failsAnyway))) &&
      (await passesChecks(submission)) &&
      (await isConfirmed(submission)) &&
      !page.hasGone() &&
      sender === presentMember()
    )
  }

  /** Shows the failure. Returns whether it is a refusal that the user sees on the page. */
  async function showFailure(submission: Submission<any, Data>, error: unknown) {
    const { failed = t('record.actionFailed') } = submission
    const message = typeof failed === 'string' ? messageOf(error, failed) : await failed(error)
    const isRefused = messageOf(error) && page.isOnTop()
    if (typeof message === 'string') (isRefused && isForm(submission) ? complain : toast)(message)
    return isRefused
  }

  /**
   * What the page loads `onShow` loads again, since a colleague may have changed the record. Forms don't, and keep what was
   * typed. If the page no longer has the button that has opened the sheet, the sheet closes.
   */
  async function showStored(opener?: Element) {
    await refreshPage(stackPage)
    await nextTick()
    if (opener && !opener.isConnected) await closePopups()
  }

  /** Checks, asks and sends. Returns the answer in an object, or undefined if there is none. */
  async function request<Answer>(submission: Submission<Answer, Data>) {
    const { send, about } = submission
    // A page that leaves takes along what the user types now, so it is covered.
    const { loading = leaves(submission) ? '' : undefined } = submission
    const sheet = topPopup()
    const opener = sheet && openerOfSheet()
    const sendsInput = Boolean(sheet) || isForm(submission) || leaves(submission)
    try {
      if (!(await mayBeSent(submission))) return
      state.value = 'sending'
      const go = () => send(data())
      const goCovered = () => (loading === undefined ? go() : page.loading(loading, go))
      const answer = await sendTogether(stackPage, goCovered, { sendsInput })
      if (sendsInput && !sheet && about === undefined) noteSent(stackPage)
      return { answer }
    } catch (error) {
      const { hasSignedOut, isCancelled } = (error ?? {}) as ServerError
      if (hasSignedOut) return
      if (isCancelled || (await showFailure(submission, error))) void showStored(opener)
    }
  }

  /** Shows the success message, and waits until the page shows the result. */
  async function finish<Answer>(submission: Submission<Answer, Data>, answer: Answer) {
    const { loading, done = '', closes, next, leave = () => page.back(), leaveAfter = 0 } = submission
    toast(typeof done === 'string' ? done : done(answer), { icon: 'success' })
    async function follow() {
      if (closes) closes.value = false
      return next?.(answer)
    }
    const end = () => (leaves(submission) ? follow() : untilShown(stackPage, follow))
    await (loading ? page.loading(loading, end) : end())
    if (leaves(submission)) page.after(leaveAfter, () => leave(answer))
    await arrival()
  }

  /** The toast of the last failure. */
  let failure: typeof shownToast.value

  async function submit<Answer>(submission: Submission<Answer, Data>) {
    if (state.value !== 'free') return false
    if (record && record.status !== 'ready') {
      toast(t(`record.${record.status}`))
      return false
    }
    state.value = 'sending'
    if (shownToast.value === failure) shownToast.value = undefined // else the old failure would pass for the new result
    let sent: { answer: Answer } | undefined
    try {
      sent = await request(submission)
      failure = sent ? undefined : shownToast.value
      if (sent) await finish(submission, sent.answer)
      return Boolean(sent)
    } finally {
      state.value = sent && leaves(submission) ? 'leaving' : 'free'
    }
  }

  return { submit, busy: computed(() => isBusy(state.value)) }
}
