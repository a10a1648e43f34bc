/**
 * On an iPhone, the keyboard covers the lower part of the app, with a sheet's main button. This makes the app end above it,
 * as on other phones.
 */
export function endAboveKeyboard() {
  const { visualViewport: seen } = window
  if (!seen) return
  const { documentElement: root } = document
  function fit() {
    if (seen!.scale > 1) return // the user has zoomed in
    const covered = Math.max(0, root.clientHeight - seen!.offsetTop - seen!.height)
    root.style.setProperty('--keyboard', `${covered}px`)
  }
  seen.addEventListener('scroll', fit)
  seen.addEventListener('resize', () => {
    fit()
    if (document.activeElement?.matches('input, textarea'))
      document.activeElement.scrollIntoView({ block: 'nearest' })
  })
}
