/*
 * Draws a simple truck from flat HTML elements with CSS 3D transforms and serves it under
 * `vr/{model}`. The faces are made once, when the module loads; a request only puts them into a
 * page. A moving pointer writes its x position into the CSS variable `--angle`, from which the
 * whole truck takes its turn.
 */
import { html, htmlPage } from '@server/core/html'
import { route } from '@server/core/serve'

/** A block of the truck, with its size, the place of its centre, and its colour. */
function block([length, height, width]: number[], [x, y, z]: number[], colour: string) {
  // The order of the transforms counts: a face moves to the block's centre, turns there, and is
  // then pushed outwards along its own turned axis. For a block 80 long, the end faces lie 40px
  // from the centre.
  const face = (wide: number, high: number, turn: string, away: number, light: number) =>
    html`<i
      style="width: ${wide}px; height: ${high}px; background: ${colour}; filter: brightness(${light});
      transform: translate(-50%, -50%) translate3d(${x}px, ${y}px, ${z}px) ${turn} translateZ(${away / 2}px)"
    ></i>`
  // Five faces are enough. The one turned by `rotateX(90deg)` is the top, and the page tilts the
  // truck so that its underside stays hidden.
  return [
    ...[0, 180].map(angle => face(length, height, `rotateY(${angle}deg)`, width, 1)),
    ...[90, 270].map(angle => face(width, height, `rotateY(${angle}deg)`, length, 0.85)),
    face(length, width, 'rotateX(90deg)', height, 1.15),
  ]
}

/**
 * y grows downwards: the frame reaches from 30 to 46, the wheels from 35 to 69.
 */
const truck = [
  block([80, 110, 90], [-80, -25, 0], '#2972ff'),
  block([50, 34, 92], [-96, -46, 0], '#cfe0ff'),
  block([36, 84, 84], [-16, -12, 0], '#8d97ab'),
  block([240, 16, 70], [0, 38, 0], '#3a4358'),
  ...[-80, 50, 96].flatMap(x => [-42, 42].map(z => block([34, 34, 12], [x, 52, z], '#111e36'))),
]

// Plays the maker's web site: a truck that turns under the finger.
route('get', 'vr/{model}', http =>
  http.html(
    htmlPage(
      http.req.param('model')!,
      html`<style>
          main {
            height: 60vh;
            perspective: 700px;
            touch-action: none;
          }
          div {
            position: relative;
            top: 50%;
            left: 50%;
            width: 0;
            transform-style: preserve-3d;
            transform: rotateX(-14deg) rotateY(var(--angle, 35deg));
          }
          i {
            position: absolute;
          }
        </style>
        <p><small>左右拖动，360°查看车辆</small></p>
        <main onpointermove="this.style.setProperty('--angle', event.clientX + 'deg')">
          <div>${truck.flat()}</div>
        </main>`,
    ),
  ),
)
