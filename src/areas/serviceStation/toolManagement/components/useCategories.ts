import { getToolCategories } from '@/api/toolManagement/configs'
import { useRecord } from '@/kit/page/useRecord'
import type { Tone } from '@/runtime/pages'

const tones: Tone[] = ['blue', 'amber', 'violet', 'teal', 'red', 'violet']

/** The categories of tools. Records have their code or their name. An unknown category shows as it is, in grey. */
export function useCategories() {
  const categories = useRecord(getToolCategories, { failed: console.error })
  const placeOf = (category?: string) =>
    categories.data?.findIndex(one => one.categoryCode === category || one.categoryName === category) ?? -1
  return {
    categories,
    nameOf: (category = '') => categories.data?.[placeOf(category)]?.categoryName ?? category,
    toneOf: (category?: string): Tone => tones[placeOf(category) % tones.length] ?? 'grey',
  }
}
