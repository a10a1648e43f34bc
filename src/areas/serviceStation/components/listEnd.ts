/** The line below the last row of a list of parts or their orders. */
export const listEnd = '——— 坚守品质底线 ———'
