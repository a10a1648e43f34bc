import { del, get, ok200, post, put } from './operation'

/** Where somebody was, in WGS-84. */
export interface PositionReport {
  /** Whose position it is: the key that the server gave when reporting was switched on, or the user's id. */
  key: string
  longitude: number
  latitude: number
  /** Milliseconds. */
  time: number
}

/** The track of a sales visit. @open the parameters */
export const uploadVisitPosition = post<PositionReport>('api/customer/app/v1/position/upload/spot', {
  neverAsks: true,
})
/** Where the staff of a service station are at work. @open the parameters */
export const uploadLocation = post<PositionReport>('api/location/v1/tenant/location/spot/add', {
  neverAsks: true,
})

interface Device {
  mac: string
  deviceId: string
  deviceModel: string
  /** 1 on Android, otherwise 2. */
  osType: number
  osVersion: string
  appVersion: string
}

/** Answers with the key to report under. */
export const startLocationSwitch = put<{ type: 1; userId: string | number } & Device, string>(
  'api/location/v1/tenant/location/spot/loc-switch',
  { ...ok200, form: true },
)
/** `userId` is the key. */
export const stopLocationSwitch = del<{ type: 1; userId: string }>(
  'api/location/v1/tenant/location/spot/del-loc-switch',
  { form: true },
)
/** The user's own latest report, and his hours of reporting today. */
export const getRealTimePosition = get<
  { type: 1; userId: string | number },
  { time: string; openingDuration: number }
>('api/location/v1/tenant/location/spot/get-realtime-position', ok200)
