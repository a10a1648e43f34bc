import { now } from '@server/core/clock'
import { route } from '@server/core/serve'

/** The public time service: the time in the UTC zone, without naming the zone. */
route('get', 'time', http => http.json({ dateTime: new Date(now()).toISOString().slice(0, -1) }))
