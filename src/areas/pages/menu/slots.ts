/** The grid in which menus are arranged, in px. */
export const columns = 5
const height = 63
const gap = 20

export interface Place {
  left: number
  top: number
}

const rowOf = (index: number) => Math.floor(index / columns)

/** The place of the menu at this index. `width` is that of a cell. */
export const slotOf = (index: number, width: number): Place => ({
  left: (index % columns) * width,
  top: rowOf(index) * (height + gap) + gap,
})

/** The index that the dragged menu gets at its present place, if that isn't `cur`. `count` is the number of menus. */
export function swapTarget(cur: number, { left, top }: Place, count: number, width: number) {
  const home = slotOf(cur, width)
  const column = cur % columns
  const last = count - 1
  const isInRow = Math.abs(top - home.top) < height / 3 + gap
  if (cur < last && column < columns - 1 && left >= home.left + width / 2) return cur + 1
  if (column > 0 && left <= home.left - width / 2 && isInRow) return cur - 1
  if (rowOf(cur) < rowOf(last) && top > home.top + gap + height / 2) return Math.min(cur + columns, last)
  if (rowOf(cur) > 0 && top < home.top - gap - (2 * height) / 3) return cur - columns
}
