import { maxBy, uniq } from 'es-toolkit'
import { nextTick } from 'vue'
import { toast } from '@/runtime/feedback'
import { inSight, topPopup } from '@/runtime/popups'

/** Without signs and remarks: "请选择时间！" and "客户名称（必填）：" count as their words. */
const words = (text: string | null | undefined) => (text ?? '').replace(/[（(].*?[）)]|[^\p{L}\p{N}]/gu, '')

/**
 * Tells what keeps a form from being sent. It brings the row that this is about into sight, and marks it until the user
 * turns to it: the empty one with the same words as its placeholder, else the one with the longest label among the
 * words. Of several cards, the one that is named, or else the one where it is empty. What is said about a card as a
 * whole means what it needs first. Photos count as a row, and are meant by whatever speaks of pictures without their
 * title. What fits only the name of another tab is looked for there.
 */
export function complain(complaint = '', look?: Parameters<typeof toast>[1]) {
  if (!complaint) return
  toast(complaint, look)
  void nextTick(nextTick).then(() => pointOut(words(complaint))) // a check may just have opened the row's tab
}

const isEmptyGrid = (row: HTMLElement) =>
  row.matches('.photo-grid') && row.querySelectorAll('li').length === 1 && row.querySelector('.add') !== null

/** What an empty row asks for. */
function hintOf(row: HTMLElement) {
  if (isEmptyGrid(row)) return '照片'
  const choices = row.querySelector('[role=radiogroup]')
  if (choices)
    return choices.querySelector('[aria-checked=true]')
      ? ''
      : `请选择${choices.getAttribute('aria-label') ?? ''}`
  const input = row.querySelector<HTMLInputElement>('input, textarea')
  return input ? !input.value && input.placeholder : row.querySelector('.placeholder')?.textContent
}

/** Those of a form that aren't open. */
const tabs = () => (inSight('[role=tabpanel]').length ? inSight('[role=tab][aria-selected=false]') : [])

function pointOut(said: string, others = tabs()) {
  /** "请选择痛点堵点2分类" is about a "痛点堵点分类". */
  const unnumbered = said.replace(/\d+/, '')
  const saysWord = (word: string) => word.length > 1 && (said.includes(word) || unnumbered.includes(word))
  const isMalformed = /正确|格式/.test(said)
  function fit(row: HTMLElement) {
    const hint = hintOf(row)
    if (hint && [said, unnumbered].includes(words(hint))) return 100
    const label = words(row.querySelector('.label, h2')?.textContent)
    /** "电话" is enough for a "联系电话" that is empty or wrong. */
    const short = label.replace(isMalformed ? /联系|电子/ : '联系', '')
    const word = saysWord(label) ? label : (isMalformed || hint) && saysWord(short) ? short : ''
    return word ? word.length + (hint ? 0.5 : 0) : 0
  }
  const isNamed = (card: Element | null) => saysWord(words(card?.querySelector('h2')?.textContent))
  const isNeeded = (row: HTMLElement) =>
    row.querySelector('.required') && hintOf(row) && isNamed(row.closest('.card'))
  document.querySelector('[data-wrong]')?.removeAttribute('data-wrong')
  const rows = inSight('.row, .photo-grid', topPopup())
  const cards = uniq(rows.filter(fit).map(row => row.closest('.card')))
  const nth = Number(/\d+/.exec(said)?.[0])
  const named = cards[nth - 1] ?? cards.findLast(isNamed) // "联系人一" is also in "联系人十一"
  const meant = rows.some(fit)
    ? maxBy(rows, one => fit(one) + Number(named?.contains(one) ?? 0)) // a longer label says more
    : (rows.find(isNeeded) ?? (/照片|图片|附件|凭证/.test(said) ? rows.find(isEmptyGrid) : undefined))
  /** A choice has no length: the text below it is too short. */
  const row = said.includes('字数')
    ? rows.slice(rows.indexOf(meant!)).find(one => one.querySelector('textarea'))
    : meant
  if (!row) {
    const tab = others.find(one => saysWord(words(one.textContent)))
    tab?.click()
    return tab && void nextTick(() => pointOut(said, []))
  }
  row.dataset.wrong = ''
  for (const turn of ['click', 'input'])
    row.addEventListener(turn, () => delete row.dataset.wrong, { once: true })
  row.scrollIntoView?.({ block: 'center', behavior: 'smooth' })
}
