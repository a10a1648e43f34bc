/** What the phone's clock reads now, or has read then: "YYYY-MM-DD HH:mm:ss". The start needs it too, and goes without dayjs. */
export const getCommonTime = (time = Date.now()) =>
  new Date(time - new Date(time).getTimezoneOffset() * 60_000).toISOString().slice(0, 19).replace('T', ' ')
