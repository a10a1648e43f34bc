import { sum } from 'es-toolkit'
import { computed, ref } from 'vue'
import { toast } from '@/runtime/feedback'
import type { Check } from '@/utils/checks'

const mostByHand = 99
const tell = (text: string) => toast(text, { duration: 1300 })

/** Shares leads out among people, by their ids. */
export function useDistribution(leadIds: () => string[], people: () => number[]) {
  /** The number of leads for each ticked person. */
  const counts = ref(new Map<number, number>())
  const isSplit = ref(false)

  const countOf = (person: number) => counts.value.get(person) ?? 0
  const ticked = computed(() => people().filter(person => counts.value.has(person)))
  const remaining = computed(() => leadIds().length - sum(ticked.value.map(countOf)))

  function clear() {
    counts.value.clear()
    isSplit.value = false
  }

  return {
    countOf,
    remaining,
    ticked,
    isSplit,
    clear,

    add(person: number) {
      if (remaining.value <= 0) tell('已无更多线索分配')
      else if (countOf(person) >= mostByHand) tell(`最多分配${mostByHand}条`)
      else counts.value.set(person, countOf(person) + 1)
    },
    sub(person: number) {
      if (countOf(person)) counts.value.set(person, countOf(person) - 1)
      else tell('已经为0条')
    },
    /** Ticks a person, who gets the lead if there is only one. */
    selectRadio(person: number, on: boolean) {
      if (on) counts.value.set(person, leadIds().length === 1 ? remaining.value : 0)
      else counts.value.delete(person)
    },
    selectAll(on: boolean) {
      if (on) people().forEach(person => counts.value.set(person, countOf(person)))
      else clear()
    },
    average() {
      const leads = leadIds().length
      const heads = ticked.value.length
      if (!heads) return tell('请选择分配人员')
      ticked.value.forEach((person, place) =>
        counts.value.set(person, Math.floor(leads / heads) + Number(place < leads % heads)),
      )
      isSplit.value = true
    },
    resetting() {
      ticked.value.forEach(person => counts.value.set(person, 0))
      isSplit.value = false
    },

    checks: (): Check[] => [
      [remaining.value === leadIds().length, '请合理分配好线索'],
      [remaining.value < 0, '线索不够分配，请合理分配线索'],
      [remaining.value > 0, '线索还未分配完，请分配完线索'],
    ],
    /** Deals the leads out in the order of both lists. */
    shares() {
      const left = [...leadIds()]
      return ticked.value
        .filter(countOf)
        .map(salesmanId => ({ salesmanId, ids: left.splice(0, countOf(salesmanId)) }))
    },
  }
}
