// What can be tapped, and what a tap has done. These functions run in the browser, each by itself.

export const tappable = 'button, article, [role=button], [role=tab], [role=combobox]'

export interface Control {
  /** The control's position among all `tappable` elements. */
  index: number
  role: string
  name: string
  /** Controls that are built alike have the same shape. */
  shape: string
  /** Finds the control again after a reload. The same button in each card of a list has the same key. */
  key: string
  isChosen: boolean
}

/** The enabled controls, but for the way back. */
export function controls(selector: string): Control[] {
  const idle = ':disabled, [aria-disabled=true]'
  const outside = '[inert], .van-overlay, .van-picker, .pavik-nav > .left'
  const build = (part: Element) =>
    `${part.tagName}.${[...part.classList].find(one => !/chosen|active|current/.test(one))}`
  return [...document.querySelectorAll<HTMLElement>(selector)].flatMap((part, index) => {
    if (part.matches(idle) || part.closest(outside) || !part.checkVisibility({ visibilityProperty: true }))
      return []
    const role = part.role ?? part.localName
    const name = (part.ariaLabel ?? part.innerText).replace(/\s+/g, ' ').trim().slice(0, 24)
    const shape = `${role} ${build(part.parentElement!)} ${build(part)}`
    const key = role === 'article' ? shape : `${shape} ${name.replace(/\d+/g, '0')}`
    return {
      index,
      role,
      name,
      shape,
      key,
      isChosen: part.matches('[aria-selected=true], [aria-pressed=true]'),
    }
  })
}

/** Brings a control into sight and answers with its middle, unless something lies over it. */
export function aim([selector, index]: readonly [string, number]) {
  const part = document.querySelectorAll(selector)[index]
  part?.scrollIntoView({ block: 'center', inline: 'nearest' })
  const box = part?.getBoundingClientRect()
  const point = box && { x: box.x + box.width / 2, y: box.y + box.height / 2 }
  if (!point || !part.contains(document.elementFromPoint(point.x, point.y))) return

  // From the tap on, whatever happens in the document counts as its effect.
  const effect = new Promise<true>(resolve => {
    const happened = () => resolve(true)
    const begin = () => {
      const observer = new MutationObserver(() => (observer.disconnect(), happened()))
      observer.observe(document, { subtree: true, childList: true, attributes: true, characterData: true })
      addEventListener('scroll', happened, { capture: true, once: true })
      addEventListener('play', happened, { capture: true, once: true })
      ;(window as unknown as { navigation: EventTarget }).navigation.addEventListener('navigate', happened)
    }
    addEventListener('click', begin, { capture: true, once: true })
  })
  Object.assign(window, { effect })
  return point
}

/** Whether the tap had an effect. Some come late, such as a search that waits for more letters. */
export const hadEffect = () =>
  Promise.race([
    (window as { effect?: Promise<true> }).effect ?? true, // missing once the tap has led to another document
    new Promise<false>(resolve => setTimeout(resolve, 600, false)),
  ])

/** What lies over the page. Wheels and lists of options are of one `kind`, whatever they offer. */
export function overlay() {
  const shown = (selector: string) =>
    [...document.querySelectorAll<HTMLElement>(selector)].filter(
      part => part.checkVisibility() && !part.closest('[inert]'),
    )
  const popups = shown('.van-popup, [role=dialog]')
  const top = popups.at(-1)
  const parts = [...(top?.querySelectorAll('*') ?? [])]
  const classes = [...new Set(parts.flatMap(part => part.classList[0] ?? []))].sort()
  const text = top?.innerText.replace(/\d+/g, '0') ?? ''
  const offers = top?.querySelector('.van-picker, [role=option]')
  const wheels = top?.querySelectorAll('.van-picker-column').length
  return {
    popups: popups.length,
    panels: shown('[aria-expanded=true], .van-overlay').length,
    kind: top && `${classes} ${offers ? [wheels, /\p{Script=Han}/u.test(text)] : text}`,
  }
}
