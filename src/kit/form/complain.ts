import { orderBy } from 'es-toolkit'
import { nextTick } from 'vue'
import { toast } from '@/runtime/feedback'
import { inSight, topPopup } from '@/runtime/popups'
import { chineseNumeral } from '@/utils/format'

/**
 * Shows what is wrong in a form, and marks the row in question until the user turns to it: the row whose label or
 * placeholder occurs in the complaint, in the open tab or in one that the complaint names. Where the complaint doesn't lead
 * to the row, `about` does: it holds the row's label, after the card's title if several cards have such a row.
 */
export function complain(complaint = '', about = complaint, look?: Parameters<typeof toast>[1]) {
  if (!complaint) return
  toast(complaint, look)
  markRow(about)
}

/** Marks the row without a message. */
export function markRow(about: string) {
  void nextTick(nextTick).then(() => markVisibleRow(about)) // a check may have switched to the row's tab
}

/** A text for comparing: without signs, remarks and the leading verb. Words for photos and for phones count as the same. */
const words = (text: string | null | undefined) =>
  (text ?? '')
    .replace(/[（(].*?[）)]|[^\p{L}\p{N}]|^请?先?(输入|填写|选择|上传|添加)/gu, '')
    .replace(/图片|附件|凭证/g, '照片')
    .replace('联系电话', '电话')
    .replace(/\d+/g, number => chineseNumeral(Number(number)))

/** The card's title without the tags beside it. `WholeText` draws some of its parts as elements. */
const titleOf = (card: Element | null) =>
  [...(card?.querySelector('h2')?.childNodes ?? [])]
    .filter(one => one instanceof Text || (one as Element).matches?.('.whole'))
    .map(one => one.textContent)
    .join('')

/** All rows, and controls outside rows. */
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

/** Whether the row has no value yet. A quantity of 0 counts as none. */
function isEmpty(row: HTMLElement) {
  const question = row.querySelector<HTMLInputElement>(
    'input, textarea, .placeholder, [role=radiogroup], .add',
  )
  return Boolean(
    question && /^0?$/.test(question.value ?? '') && !row.querySelector('[aria-checked=true], li + li'),
  )
}

const closedTabs = () => (inSight('[role=tabpanel]').length ? inSight('[role=tab][aria-selected=false]') : [])

/** Returns a function that rates how well a name matches `about`, by the number of common characters. 0 is no match. */
function matchWith(about: string) {
  const said = words(about)
  return (text: string | null | undefined) => {
    const name = words(text)
    if (Math.min(name.length, said.length) < 2) return 0
    return said.includes(name) ? name.length : name.includes(said) ? said.length - 0.5 : 0
  }
}

/** The visible row that `about` names. Among rows of the same name, `mostLikely` decides. */
function rowOf(about: string, mostLikely = isEmpty) {
  const match = matchWith(about)
  const fit = (row: HTMLElement) => Math.max(...namesOf(row).map(match))
  const fitOfCard = (row: HTMLElement) => match(titleOf(row.closest('.card')))
  const rows = rowsIn(topPopup()).filter(fit)
  return orderBy(rows, [fit, fitOfCard, mostLikely], ['desc', 'desc', 'desc']).at(0)
}

const awaitsFile = (row: HTMLElement) => Boolean(row.querySelector('.upload'))

/** Whether a complaint about this row holds whatever the uploads bring: it is visible, and waits for none. */
export function awaitsNoUpload(about: string) {
  const row = rowOf(about, awaitsFile)
  return Boolean(row && !awaitsFile(row))
}

function markVisibleRow(about: string, tabs = closedTabs()) {
  document.querySelector('[data-wrong]')?.removeAttribute('data-wrong')
  const row = rowOf(about)
  if (!row) {
    const tab = tabs.find(one => matchWith(about)(one.textContent))
    tab?.click()
    return tab && void nextTick(() => markVisibleRow(about, []))
  }
  row.dataset.wrong = ''
  const settle = () => delete row.dataset.wrong
  for (const turn of ['click', 'input']) row.addEventListener(turn, settle, { once: true })
  // A map or another page may fill the row in. A text box shows its text in `data-text`.
  const texts = { subtree: true, childList: true, characterData: true, attributeFilter: ['data-text'] }
  new MutationObserver(settle).observe(row, texts)
  row.scrollIntoView?.({ block: 'center', behavior: 'smooth' })
  // Screen readers follow the focus. The row gets it, since a text box would open the keyboard, and a user who types keeps
  // it.
  const { activeElement } = document
  if (row.contains(activeElement) || activeElement?.matches('input, textarea')) return
  if (!row.hasAttribute('tabindex')) row.tabIndex = -1
  row.focus({ preventScroll: true })
}
