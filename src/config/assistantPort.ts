/**
 * The local back-end plays the sales assistant on a port of its own, which follows from the app's. Browsers refuse some
 * ports, such as 10080, but none of these.
 */
export const assistantPort = (appPort: number) => 11_000 + ((appPort + 1) % 20_000)
