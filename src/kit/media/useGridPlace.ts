import { inject, shallowRef, type ShallowRef } from 'vue'
import { openForm } from '@/kit/form/useUnsaved'
import { useStackPage } from '@/runtime/stack'

const titleOf = (grid?: Element | null) => grid?.getAttribute('aria-label')

/**
 * A name for the grid, by which its files are found after a restart: its form, its title, and its position among grids with
 * the same title.
 */
export function useGridPlace(grid: Readonly<ShallowRef<HTMLElement | null>>) {
  const { route } = useStackPage()
  const form = inject(openForm, () => shallowRef(route.fullPath), true)

  function place() {
    const around = grid.value?.closest('.van-popup, .page')
    if (!form.value || !around) return
    const title = titleOf(grid.value)
    const alike = [...around.querySelectorAll('.photo-grid')].filter(one => titleOf(one) === title)
    return [form.value, title, alike.indexOf(grid.value!) + 1, alike.length].join('/')
  }
  return { form, place }
}
