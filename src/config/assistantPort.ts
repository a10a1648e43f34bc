/** The local back-end plays the sales assistant on a port of its own, which follows from the app's. */
export const assistantPort = (appPort: number) => 10_000 + ((appPort + 1) % 20_000)
