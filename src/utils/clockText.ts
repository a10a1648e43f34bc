/** What the phone's clock reads then, "YYYY-MM-DD HH:mm:ss". For the start, which goes without dayjs. */
export const clockText = (time = Date.now()) =>
  new Date(time - new Date(time).getTimezoneOffset() * 60_000).toISOString().slice(0, 19).replace('T', ' ')
