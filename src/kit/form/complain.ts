import { orderBy } from 'es-toolkit'
import { nextTick } from 'vue'
import { toast } from '@/runtime/feedback'
import { inSight, topPopup } from '@/runtime/popups'
import { chineseNumeral } from '@/utils/format'

/**
 * Tells what keeps a form from being sent, and marks the row that it is about until the user turns to it: the one whose
 * label or hint stands among its words, first in the open tab, then in one that is named. Where these words name no
 * row, or the wrong one, `about` has others: the row's label, after the title of its card if several have such a row.
 */
export function complain(complaint = '', about = complaint, look?: Parameters<typeof toast>[1]) {
  if (!complaint) return
  toast(complaint, look)
  turnTo(about)
}

/** Only marks the row, for a page that tells in its own way what is wrong. */
export function turnTo(about: string) {
  void nextTick(nextTick).then(() => pointOut(about)) // a check may just have opened the row's tab
}

/** A text as it is compared: without signs, remarks and the verb before it, and with one name for photos and phones. */
const words = (text: string | null | undefined) =>
  (text ?? '')
    .replace(/[（(].*?[）)]|[^\p{L}\p{N}]|^请?先?(输入|填写|选择|上传|添加)/gu, '')
    .replace(/图片|附件|凭证/g, '照片')
    .replace('联系电话', '电话')
    .replace(/\d+/g, number => chineseNumeral(Number(number)))

/** Without the tags beside it. `WholeText` draws some parts as elements. */
const titleOf = (card: Element | null) =>
  [...(card?.querySelector('h2')?.childNodes ?? [])]
    .filter(one => one instanceof Text || (one as Element).matches?.('.whole'))
    .map(one => one.textContent)
    .join('')

/** A control that stands in no row is marked itself. */
const rowsIn = (within?: HTMLElement) =>
  inSight(`${rows}, .photo-grid, .text-input, .stepper, .van-field:not(.van-search__field)`, within).filter(
    one => !one.parentElement?.closest(rows),
  )
const rows = '.row, .check-item'

const namesOf = (row: HTMLElement) => [
  row.querySelector('.label, h2, .van-field__label')?.textContent,
  row.querySelector('.placeholder')?.textContent,
  row.querySelector('[placeholder]')?.getAttribute('placeholder'),
  row.querySelector('[role=radiogroup], .add, [aria-label]:is(input, textarea)')?.getAttribute('aria-label'),
]

/** Also a quantity of 0. */
function isEmpty(row: HTMLElement) {
  const question = row.querySelector<HTMLInputElement>(
    'input, textarea, .placeholder, [role=radiogroup], .add',
  )
  return Boolean(
    question && /^0?$/.test(question.value ?? '') && !row.querySelector('[aria-checked=true], li + li'),
  )
}

const closedTabs = () => (inSight('[role=tabpanel]').length ? inSight('[role=tab][aria-selected=false]') : [])

/** How many letters of what is said are a name, or 0. A name that says more than all of it comes second. */
function shareIn(about: string) {
  const said = words(about)
  return (text: string | null | undefined) => {
    const name = words(text)
    if (Math.min(name.length, said.length) < 2) return 0
    return said.includes(name) ? name.length : name.includes(said) ? said.length - 0.5 : 0
  }
}

/** The row in sight that a complaint is about. Of those that are called the same, one that `mostLikely` speaks for. */
function rowOf(about: string, mostLikely = isEmpty) {
  const share = shareIn(about)
  const fit = (row: HTMLElement) => Math.max(...namesOf(row).map(share))
  const fitOfCard = (row: HTMLElement) => share(titleOf(row.closest('.card')))
  const rows = rowsIn(topPopup()).filter(fit)
  return orderBy(rows, [fit, fitOfCard, mostLikely], ['desc', 'desc', 'desc']).at(0)
}

const awaitsFile = (row: HTMLElement) => Boolean(row.querySelector('.upload'))

/** Whether the row that this is about is in sight, and no file is on its way to it which may put it right. */
export function isSettled(about: string) {
  const row = rowOf(about, awaitsFile)
  return Boolean(row && !awaitsFile(row))
}

function pointOut(about: string, tabs = closedTabs()) {
  document.querySelector('[data-wrong]')?.removeAttribute('data-wrong')
  const row = rowOf(about)
  if (!row) {
    const tab = tabs.find(one => shareIn(about)(one.textContent))
    tab?.click()
    return tab && void nextTick(() => pointOut(about, []))
  }
  row.dataset.wrong = ''
  const settle = () => delete row.dataset.wrong
  for (const turn of ['click', 'input']) row.addEventListener(turn, settle, { once: true })
  // A map or another page may fill it in. A text box tells its text only so.
  const texts = { subtree: true, childList: true, characterData: true, attributeFilter: ['data-text'] }
  new MutationObserver(settle).observe(row, texts)
  row.scrollIntoView?.({ block: 'center', behavior: 'smooth' })
  // So does a screen reader. The text box itself would bring up the phone's keyboard, and who types on meanwhile keeps his.
  const { activeElement } = document
  if (row.contains(activeElement) || activeElement?.matches('input, textarea')) return
  if (!row.hasAttribute('tabindex')) row.tabIndex = -1
  row.focus({ preventScroll: true })
}
