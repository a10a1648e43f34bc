/** A time on the phone's clock: "YYYY-MM-DD HH:mm:ss". Works without dayjs, which isn't loaded at the start. */
export const getCommonTime = (time = Date.now()) =>
  new Date(time - new Date(time).getTimezoneOffset() * 60_000).toISOString().slice(0, 19).replace('T', ' ')
