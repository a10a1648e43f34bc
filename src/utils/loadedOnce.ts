/** Loads something once, for all who ask. A failure isn't kept: whoever asks next tries again. */
export function loadedOnce<Loaded>(load: () => Promise<Loaded>) {
  let loaded: Promise<Loaded> | undefined
  return () =>
    (loaded ??= load().catch(error => {
      loaded = undefined
      throw error
    }))
}
