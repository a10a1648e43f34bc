import { maxBy } from 'es-toolkit'
import { inSight, topPopup } from '@/runtime/popups'

/** Without signs and remarks: "请选择时间！" and "客户名称（必填）：" count as their words. */
const words = (text: string | null | undefined) => (text ?? '').replace(/[（(].*?[）)]|[^\p{L}\p{N}]/gu, '')

const unmark = () => document.querySelector('.row[data-wrong]')?.removeAttribute('data-wrong')

/**
 * Brings the form row that a complaint is about into sight, and marks it until the user turns to it. That is the empty
 * one with the same words as its placeholder, else the one with the longest label among the words.
 */
export function pointOut(complaint: string) {
  const said = words(complaint)
  function fit(row: HTMLElement) {
    const input = row.querySelector<HTMLInputElement>('input, textarea')
    const hint = input ? !input.value && input.placeholder : row.querySelector('.placeholder')?.textContent
    if (hint && words(hint) === said) return Infinity
    const label = words(row.querySelector('.label')?.textContent)
    return label.length > 1 && said.includes(label) ? label.length : 0
  }
  unmark()
  const row = maxBy(inSight('.row', topPopup()), fit)
  if (!row || !fit(row)) return
  row.dataset.wrong = ''
  row.addEventListener('click', unmark, { once: true })
  row.scrollIntoView?.({ block: 'center', behavior: 'smooth' })
}
