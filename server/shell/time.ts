import { now } from '@server/core/clock'
import { route } from '@server/core/serve'

/** Plays the public time service, by which the app notices a phone's wrong clock: the time in UTC, without its zone. */
route('get', 'time', http => http.json({ dateTime: new Date(now()).toISOString().slice(0, -1) }))
