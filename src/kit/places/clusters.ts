interface Pixel {
  x: number
  y: number
}

const around = [-1, 0, 1].flatMap(x => [-1, 0, 1].map(y => ({ x, y })))

/** Gathers things around the first of each group. Those firsts lie at least `reach` apart, so their marks never overlap. */
export function clustersOf<Thing>(things: readonly Thing[], pixelOf: (thing: Thing) => Pixel, reach: number) {
  // Kept by squares of the reach's size, so that thousands of things each look at a few neighbours only.
  const squares = new Map<string, (Pixel & { members: Thing[] })[]>()
  for (const thing of things) {
    const { x, y } = pixelOf(thing)
    const square = (step: Pixel) => `${Math.floor(x / reach) + step.x} ${Math.floor(y / reach) + step.y}`
    const near = around
      .flatMap(step => squares.get(square(step)) ?? [])
      .find(first => Math.hypot(first.x - x, first.y - y) < reach)
    const own = square({ x: 0, y: 0 })
    if (near) near.members.push(thing)
    else squares.set(own, [...(squares.get(own) ?? []), { x, y, members: [thing] }])
  }
  return [...squares.values()].flat().map(({ members }) => members)
}
