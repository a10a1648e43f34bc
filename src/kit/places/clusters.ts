interface Pixel {
  x: number
  y: number
}

const around = [-1, 0, 1].flatMap(x => [-1, 0, 1].map(y => ({ x, y })))

/** Groups things whose marks would overlap: each group lies within `reach` of its first thing. */
export function clustersOf<Thing>(things: readonly Thing[], pixelOf: (thing: Thing) => Pixel, reach: number) {
  // A grid of squares with side `reach`, so that each thing is compared with its neighbours only.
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
