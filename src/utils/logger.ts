/** Logs a line during development. Never pass a secret. */
export function log(text: string) {
  if (import.meta.env.MODE === 'development') console.info(text)
}

export function warn(text: string) {
  if (import.meta.env.MODE === 'development') console.warn(text)
}

export { log as console_msg, log as console_tag }
