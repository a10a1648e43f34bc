/** One line for whoever develops the app; nothing in a build. Never give it a secret. */
export function log(text: string) {
  if (import.meta.env.MODE === 'development') console.info(text)
}

/** The same, for what has gone wrong. */
export function warn(text: string) {
  if (import.meta.env.MODE === 'development') console.warn(text)
}

export { log as console_msg, log as console_tag }
