/** Loads something only once. After a failure, the next call tries again. */
export function loadedOnce<Loaded>(load: () => Promise<Loaded>) {
  let loaded: Promise<Loaded> | undefined
  return () =>
    (loaded ??= load().catch(error => {
      loaded = undefined
      throw error
    }))
}
